/*
 * Shows one model large, with its badges, its licence and a button that copies the credit. The two
 * collections take different paths: a Sketchfab model is opened by `mivo.tresd.abrir` at the place
 * of the stage, while one of Poly Haven is drawn by `ObjetoGirando` inside it. For Sketchfab the
 * status text under the stage follows `aberto`: waiting while there is no answer, then the reason
 * if it was refused.
 */
import { useEffect, useRef, useState } from 'react'
import { formatarNumero } from '../../../shared/formatos'
import type { Objeto3D } from '../../../shared/registros/tresd'
import { avisar } from '../../base/avisos/avisos'
import { Previa } from '../../base/catalogo/Previa'
import { usePrevia } from '../../base/catalogo/usePrevia'
import { Botao } from '../../base/controles/Botao'
import { Selo } from '../../base/controles/Sinais'
import { ObjetoGirando } from './girar/ObjetoGirando'
import { SemObjeto } from './SemObjeto'

/**
 * Besides the link and the failure text, the credit line uses these names when an author has no
 * address.
 */
const COLECOES: Readonly<Record<Objeto3D['fonte'], string>> = {
  sketchfab: 'Sketchfab',
  polyhaven: 'Poly Haven',
}

/**
 * How long the button says that the credit was copied, in milliseconds.
 */
const COPIADO_MS = 2_000

/** A model turning, and the line that its licence may ask for. Sketchfab has a viewer of its own, which lies over the stage. */
export function Visualizador3D({ objeto, onFechar }: { objeto: Objeto3D; onFechar: () => void }) {
  const palco = useRef<HTMLDivElement>(null)
  const { fonte, uid, nome, autor, licenca, exigeCredito, destaque, animado, faces, pagina } = objeto
  const colecao = COLECOES[fonte]
  const noSketchfab = fonte === 'sketchfab'
  // A hook must run on every render, so the choice is made in its argument: null for Poly Haven,
  // which has nothing to open this way.
  const aberto = usePrevia(palco, noSketchfab ? uid : null, lugar => mivo.tresd.abrir(uid, lugar))
  return (
    <Previa
      titulo={nome}
      ficha={
        <>
          <p className="miudo uma-linha">por {autor}</p>
          <div className="ilustrado-selos">
            {destaque && <Selo tom="ok">★ destaque</Selo>}
            {animado && <Selo>animado</Selo>}
            <Selo tom={exigeCredito ? 'ambar' : 'ok'}>{licenca}</Selo>
          </div>
        </>
      }
      botoes={
        <>
          <CopiarOCredito linha={linhaDeCredito(objeto)} />
          <a className="botao botao-simples botao-medio" href={pagina} target="_blank" rel="noreferrer">
            abrir no {colecao}
          </a>
        </>
      }
      palco={palco}
      texto={
        exigeCredito
          ? 'esta licença EXIGE crédito ao autor no site publicado — copie a linha acima e ponha no rodapé.'
          : 'domínio público: pode usar sem creditar. creditar mesmo assim é gentileza que custa uma linha.'
      }
      pe={<p className="miudo">{formatarNumero(faces)} faces</p>}
      onFechar={onFechar}
    >
      {noSketchfab ? (
        <div role="status">
          {!aberto && <p>abrindo o modelo…</p>}
          {aberto?.ok === false && <SemObjeto motivo={aberto.motivo} colecao={colecao} />}
        </div>
      ) : (
        <ObjetoGirando uid={uid} nome={nome} />
      )}
    </Previa>
  )
}

/** The line of credit, to be pasted into the site. */
const linhaDeCredito = ({ fonte, nome, autor, autorUrl, licenca, pagina }: Objeto3D): string =>
  `"${nome}" por ${autor} (${autorUrl || COLECOES[fonte]}), licença ${licenca}. Modelo em ${pagina}`

function CopiarOCredito({ linha }: { linha: string }) {
  const [copiado, setCopiado] = useState(false)
  useEffect(() => {
    if (!copiado) return
    const relogio = setTimeout(() => setCopiado(false), COPIADO_MS)
    // Stops the clock when the viewer closes before the two seconds are over.
    return () => clearTimeout(relogio)
  }, [copiado])

  // The label changes only once the clipboard has taken the text; a refusal leaves it as it was
  // and gives a notice instead.
  const copiar = () =>
    navigator.clipboard.writeText(linha).then(
      () => setCopiado(true),
      () => avisar('não deu para copiar o crédito', 'erro'),
    )
  return (
    <Botao tom="principal" tamanho="medio" onClick={copiar}>
      {copiado ? 'crédito copiado' : 'copiar o crédito'}
    </Botao>
  )
}
