/*
 * Draws the first screen, where the theme and the zoom of the window are chosen. Both are read
 * once through `mivo` when the screen mounts, and each choice is sent back there to be kept. The
 * theme shows the new choice at once, while the zoom shows only what `mivo` reports back. Failures
 * to read and to keep share one message, which the next choice clears.
 */
import { useEffect, useState } from 'react'
import { ZOOM_MAX, ZOOM_MIN, ZOOM_PADRAO } from '../../shared/ajustes'
import casario from '../desenhos/casario.svg?raw'
import marca from '../desenhos/marca.svg?raw'
import { Botao } from '../pecas/Botao'
import { Segmentado } from '../pecas/Segmentado'
import { useRegistro } from '../registro'
import './inicio.css'

const TEMAS = [
  { valor: 'system', texto: 'do sistema' },
  { valor: 'dark', texto: 'escuro' },
  { valor: 'light', texto: 'claro' },
] as const
/**
 * Derived from the list above, so a new option there widens the type by itself.
 */
type Tema = (typeof TEMAS)[number]['valor']

/**
 * In percentage points: from 100, one press asks for 110 or 90, as far as the limits allow.
 */
const PASSO_DO_ZOOM = 10

/** The first screen: who we are, and how the window shows itself on this machine. */
export function Inicio() {
  // Undefined until the preference has been read. The same goes for the zoom, whose buttons stay
  // disabled that long.
  const [tema, setTema] = useState<Tema>()
  const [zoom, setZoom] = useState<number>()
  const [erro, setErro] = useState('')
  // Only the warnings of the register get a line on the screen; other severities are dropped here.
  const faltas = useRegistro().filter(linha => linha.severity === 'warn')

  useEffect(() => {
    mivo.theme.get().then(t => setTema(t.preference), avisar)
    mivo.ajustes.ler().then(a => setZoom(a.zoom), avisar)
    // What this returns becomes the clean-up of the effect, so it has to be the function that ends
    // the subscription. The listener also brings in zoom changes that didn't begin with the
    // buttons here.
    return mivo.ajustes.onMudou(a => setZoom(a.zoom))

    // Stands below the return and still works, as function declarations are hoisted.
    function avisar() {
      setErro('não deu para ler suas preferências. feche o Mivo e abra de novo.')
    }
  }, [])

  function escolherTema(novo: Tema) {
    setTema(novo)
    setErro('')
    mivo.theme.set(novo).catch(naoGuardou)
  }

  // Doesn't touch the `zoom` state: the number on the screen moves when `onMudou` reports the
  // change.
  function mudarZoom(novo: number) {
    setErro('')
    mivo.ajustes.set({ zoom: novo }).catch(naoGuardou)
  }

  function naoGuardou() {
    setErro('a mudança vale agora, mas não deu para guardar. confira o espaço em disco.')
  }

  return (
    <div className="inicio">
      <main>
        <Desenho svg={marca} className="inicio-marca" />
        <h1 className="titulo inicio-titulo">Mivo</h1>
        <p className="inicio-resumo">
          Sites pequenos, feitos em conversa com o Claude, na sua pasta, com o seu código. Por enquanto só a
          casa está de pé: criar e abrir sites ainda não funciona.
        </p>

        <section aria-label="como a janela se mostra" className="inicio-linhas">
          <div>
            <h2>tema</h2>
            <p>vale para a janela toda, nesta máquina.</p>
            <Segmentado nome="tema" opcoes={TEMAS} valor={tema} onEscolher={escolherTema} />
          </div>
          <div>
            <h2>tamanho</h2>
            <p>aumenta ou diminui tudo que está na janela.</p>
            <Zoom valor={zoom} onMudar={mudarZoom} />
          </div>
        </section>
        {faltas.map(linha => (
          <p key={linha.id} className="inicio-falta">
            ▲ {linha.target}
          </p>
        ))}
        <p role="alert" className="inicio-erro">
          {erro}
        </p>
      </main>
      <Desenho svg={casario} className="inicio-rua" />
    </div>
  )
}

/**
 * Steps are clamped to the limits: from 5 above `ZOOM_MIN`, "diminuir" asks for `ZOOM_MIN` and not
 * for 5 below it. At a limit the button that leads beyond it is disabled.
 */
function Zoom({ valor, onMudar }: { valor: number | undefined; onMudar: (valor: number) => void }) {
  // Stands in while the value is unknown. It also disables the reset button then, since the value
  // equals the default; the other two check for undefined themselves.
  const atual = valor ?? ZOOM_PADRAO
  return (
    <div className="inicio-zoom">
      <Botao
        aria-label="diminuir"
        disabled={valor === undefined || atual <= ZOOM_MIN}
        onClick={() => onMudar(Math.max(ZOOM_MIN, atual - PASSO_DO_ZOOM))}
      >
        −
      </Botao>
      <output>{valor === undefined ? '' : `${valor}%`}</output>
      <Botao
        aria-label="aumentar"
        disabled={valor === undefined || atual >= ZOOM_MAX}
        onClick={() => onMudar(Math.min(ZOOM_MAX, atual + PASSO_DO_ZOOM))}
      >
        +
      </Botao>
      <Botao tom="quieto" disabled={atual === ZOOM_PADRAO} onClick={() => onMudar(ZOOM_PADRAO)}>
        voltar a {ZOOM_PADRAO}%
      </Botao>
    </div>
  )
}

/** One of our own drawings, inline so that it takes the colours of the theme. */
function Desenho({ svg, className }: { svg: string; className: string }) {
  // biome-ignore lint/security/noDangerouslySetInnerHtml: a drawing that ships with the page
  return <div className={className} aria-hidden="true" dangerouslySetInnerHTML={{ __html: svg }} />
}
