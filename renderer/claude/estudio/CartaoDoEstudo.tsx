/*
 * Shows one study with its frame and the buttons for what can be done with it. What concerns
 * several cards, such as which one is enlarged, refined or being made into a site, comes in from
 * the parent and is changed through callbacks; the card itself keeps just its own running action
 * and the open question about discarding. The actions go through `mivo.estudio`, and then tell the
 * parent what has to be read again.
 */
import { useId, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import type { Estudo } from '../../../shared/registros/estudio'
import { recarregar as recarregarSites, siteAberto } from '../../aplicativo/estado'
import { Botao } from '../../base/controles/Botao'
import { Confirmar } from '../../base/controles/Confirmar'
import { contar, pedir, tirar } from './pedir'
import { Quadro } from './Quadro'

/** What every card of a study has to know. */
export type DeUmEstudo = {
  projectId: string
  /** The port of the server that the frames come from; null without one. */
  porta: number | null
  /**
   * Called after keeping or discarding, whether or not that worked.
   */
  recarregar: () => Promise<void>
  /** The site's files have changed. */
  onMudouSite: () => void
}

/**
 * The pairs `refinado` and `outroRefinado`, `virando` and `outroVirando` tell this card's state
 * from that of its neighbours.
 */
type Props = DeUmEstudo & {
  estudo: Estudo
  ampliado: boolean
  onAmpliar: (ampliar: boolean) => void
  /** The next studies start from it. */
  refinado: boolean
  /**
   * Another study is chosen already, so the tip on the button speaks of joining with Shift.
   */
  outroRefinado: boolean
  /**
   * `juntar` is whether Shift was held: then this study joins the chosen ones, and otherwise it
   * replaces them.
   */
  onRefinar: (juntar: boolean) => void
  /** A site is being made of it. */
  virando: boolean
  /**
   * Blocks this card's button, so that two cards don't make sites at the same time.
   */
  outroVirando: boolean
  onVirando: (virando: boolean) => void
}

/**
 * In UTF-16 units, as `slice` counts. The cut name goes to the new site or the template, while the
 * card and its messages keep the whole title.
 */
const MAX_NOME = 120

/** One of the pages to choose from, and what can become of it. */
export function CartaoDoEstudo(props: Props) {
  const { projectId, porta, recarregar, onMudouSite, estudo, ampliado, onAmpliar } = props
  const { refinado, outroRefinado, onRefinar, virando, outroVirando, onVirando } = props
  const { id, titulo } = estudo
  const nome = titulo.slice(0, MAX_NOME)
  const idDoTitulo = useId()
  // Serves for scrolling, and also tells whether the card is still there: React sets it to null
  // when the card goes away.
  const cartao = useRef<HTMLLIElement>(null)
  // One value for both actions: it decides which of the two buttons looks busy.
  const [fazendo, setFazendo] = useState<'usando' | 'guardando' | null>(null)
  const [descartando, setDescartando] = useState(false)

  // `flushSync` puts the new size on the page before the scrolling; without it the old layout
  // would be measured. `ampliado` still has the value from before the click, so a card that has
  // just shrunk gets 'nearest' and one that has just grown gets 'start'.
  function ampliar() {
    flushSync(() => onAmpliar(!ampliado))
    cartao.current?.scrollIntoView({ block: ampliado ? 'nearest' : 'start' })
  }

  // The parent hears of the start and of the end, and `onVirando(false)` comes before the check,
  // so that a failed request frees the other cards too. The list of sites is read again before the
  // new one is opened.
  async function virarSite() {
    onVirando(true)
    const feito = await pedir(mivo.estudio.virarSite(projectId, id, nome))
    onVirando(false)
    if (!feito) return
    contar(`"${feito.projeto.name}" criado a partir desta variação`)
    await recarregarSites()
    // A person who has gone elsewhere meanwhile isn't brought to the new site.
    if (cartao.current) siteAberto.mudar(feito.projeto)
  }

  // `onMudouSite` is called only once the page has been replaced; after a failure the function
  // ends before it.
  async function usarNesteSite() {
    setFazendo('usando')
    const posto = await pedir(mivo.estudio.aplicar(projectId, id))
    setFazendo(null)
    if (!posto) return
    contar(`${posto.pagina} agora é esta variação`)
    onMudouSite()
  }

  // The message depends on success, but the lists are read again in any case.
  async function guardar() {
    setFazendo('guardando')
    const salvo = await pedir(mivo.estudio.salvarModelo(projectId, id, nome))
    setFazendo(null)
    if (salvo) contar(`guardado como modelo: ${titulo}`)
    await recarregar()
  }

  // Runs after the person has confirmed. Reading the lists again is what takes the card off the
  // screen, since it doesn't remove itself.
  async function descartar() {
    await tirar(mivo.estudio.descartar(projectId, id))
    await recarregar()
  }

  // `|| undefined` leaves the data attributes out when they are off, where React would write
  // "false" and a selector for the bare attribute would still match. The key on `Quadro` mounts a
  // new frame whenever `estudo.em` changes; without a port there is no frame, but the buttons
  // stay.
  return (
    <li
      ref={cartao}
      className="estudo"
      aria-labelledby={idDoTitulo}
      tabIndex={-1}
      data-ampliado={ampliado || undefined}
      data-refinado={refinado || undefined}
    >
      <header>
        <h2 id={idDoTitulo} className="uma-linha">
          {titulo}
        </h2>
        <Botao tom="elo" sobre={idDoTitulo} onClick={ampliar}>
          {ampliado ? 'diminuir' : 'ampliar'}
        </Botao>
      </header>
      {porta !== null && <Quadro key={estudo.em} estudo={estudo} porta={porta} />}
      <footer>
        <Botao
          tom={ampliado ? 'principal' : 'simples'}
          sobre={idDoTitulo}
          disabled={outroVirando}
          ocupado={virando}
          dica="cria um site novo a partir desta variação. este fica como está"
          onClick={virarSite}
        >
          usar referência
        </Botao>
        <Botao
          tom="quieto"
          sobre={idDoTitulo}
          data-dica={
            outroRefinado && !refinado
              ? 'com Shift, junta esta à que já está escolhida'
              : 'desenha outras a partir desta, com o que você pedir'
          }
          onClick={({ shiftKey }) => onRefinar(shiftKey)}
        >
          refinar
        </Botao>
        <Botao
          tom="quieto"
          sobre={idDoTitulo}
          data-dica="substitui a página aberta do site que está aberto agora"
          ocupado={fazendo === 'usando'}
          onClick={usarNesteSite}
        >
          usar neste site
        </Botao>
        <Botao
          tom="quieto"
          sobre={idDoTitulo}
          data-dica="guardar nesta máquina para usar em outros sites"
          ocupado={fazendo === 'guardando'}
          onClick={guardar}
        >
          guardar
        </Botao>
        <Botao tom="quieto" sobre={idDoTitulo} onClick={() => setDescartando(true)}>
          descartar
        </Botao>
      </footer>
      {descartando && (
        <Confirmar
          titulo={`Descartar “${titulo}”?`}
          texto="A variação é apagada, e desenhar outra custa de novo."
          acao="descartar a variação"
          onConfirmar={descartar}
          onFechar={() => setDescartando(false)}
        />
      )}
    </li>
  )
}
