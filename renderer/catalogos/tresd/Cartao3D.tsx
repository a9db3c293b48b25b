/*
 * Draws the card of one 3D model, with its picture, its counts, its licence seals and the buttons
 * to view and to download it. The picture is fetched by useCapa once the card comes near the
 * visible area, so a long list doesn't ask for every picture at once. The parent owns the
 * download's progress and passes it as vindo; a click on the download button goes straight to
 * baixarObjeto, while viewing goes back through onVer.
 */
import { memo, type RefObject, useEffect, useId, useRef, useState } from 'react'
import { enxuto, formatarNumero, peso } from '../../../shared/formatos'
import type { Objeto3D } from '../../../shared/registros/tresd'
import { mostrarInteiro } from '../../base/catalogo/Catalogo'
import { vigiarPerto } from '../../base/catalogo/vista'
import { Botao } from '../../base/controles/Botao'
import { Selo } from '../../base/controles/Sinais'
import { baixarObjeto } from './baixados'
import '../../base/catalogo/ilustrado.css'

type Props = {
  objeto: Objeto3D
  /** The model has been downloaded. */
  baixado: boolean
  /** While it's being downloaded, how much has arrived, in percent. */
  vindo: number | undefined
  /** Its collection gives nothing without a token, and the person hasn't stored one. */
  semToken: boolean
  /**
   * memo compares props by identity, so this function and objeto must stay the same between
   * renders, or each card is drawn again.
   */
  onVer: (objeto: Objeto3D) => void
}

const ESCOLHIDO = 'escolhido pela equipe do Sketchfab'
/** What the number on a card counts in each collection, in singular and plural. */
const GOSTARAM = {
  sketchfab: ['curtida no Sketchfab', 'curtidas no Sketchfab'],
  polyhaven: ['download no Poly Haven', 'downloads no Poly Haven'],
} as const

/** Drawn once, whatever is typed in the search. Its picture comes late, and moves nothing. */
export const Cartao3D = memo(({ objeto, baixado, vindo, semToken, onVer }: Props) => {
  // Ties the card and its buttons to the model's name, so that "ver girando" can be told apart
  // from the same button on another card.
  const id = useId()
  const lugar = useRef<HTMLElement>(null)
  const { fonte, nome, autor, faces, curtidas, animado, destaque, exigeCredito } = objeto
  const capa = useCapa(lugar, objeto.thumb)
  // Index 0 holds the singular. One like in 'polyhaven' reads "1 download no Poly Haven"; 0 or 2
  // take the plural.
  const gostaram = `${formatarNumero(curtidas)} ${GOSTARAM[fonte][curtidas === 1 ? 0 : 1]}`
  // filter drops the flags that are false. With neither flag the text is empty, and the button
  // then gets no aria-description.
  const marcas = [destaque && ESCOLHIDO, animado && 'animado'].filter(Boolean).join(', ')
  const ver = `ver ${nome} girando`
  return (
    <article
      ref={lugar}
      className="ilustrado objeto-3d"
      data-minha={baixado}
      aria-labelledby={id}
      tabIndex={-1}
    >
      <button
        type="button"
        className="ilustrado-capa"
        data-fonte={fonte}
        data-dica={ver}
        aria-label={ver}
        aria-description={marcas || undefined}
        onClick={() => onVer(objeto)}
      >
        {capa && <img src={capa} alt={nome} />}
        <span className="objeto-marcas">
          {destaque && <span data-dica={ESCOLHIDO}>★</span>}
          {animado && <span>animado</span>}
        </span>
      </button>
      <h2>
        <span id={id} className="uma-linha" onPointerEnter={mostrarInteiro}>
          {nome}
        </span>
        {baixado && <span className="so-leitor">já baixado</span>}
        <small role="img" aria-label={gostaram} data-dica={gostaram}>
          {enxuto(curtidas)} ♥
        </small>
      </h2>
      <p className="objeto-autor">
        <span className="uma-linha" onPointerEnter={mostrarInteiro}>
          {autor}
        </span>
        <span>{enxuto(faces)} faces</span>
      </p>
      <div className="ilustrado-selos">
        {exigeCredito ? (
          <span data-dica="a licença exige crédito ao autor no site publicado">
            <Selo>creditar</Selo>
          </span>
        ) : (
          <span data-dica="domínio público — pode usar sem creditar">
            <Selo tom="ok">livre</Selo>
          </span>
        )}
        {semToken && (
          <span data-dica="baixar deste acervo exige o token do Sketchfab — cole em Configurações › Conta, onde há um passo a passo">
            <Selo>necessário token</Selo>
          </span>
        )}
      </div>
      <div className="ilustrado-pe">
        <Botao tom="quieto" sobre={id} onClick={() => onVer(objeto)}>
          ver girando
        </Botao>
        <BotaoBaixar objeto={objeto} vindo={vindo} sobre={id} />
      </div>
    </article>
  )
})

/**
 * vindo has three cases: undefined is no download, 0 is one that has begun and shows no number,
 * and 40 shows "baixando 40%". That is why the button compares with undefined instead of testing
 * for truth.
 */
type PropsDoBotao = Pick<Props, 'objeto' | 'vindo'> & { sobre: string }

function BotaoBaixar({ objeto, vindo, sobre }: PropsDoBotao) {
  // The first format gives the button its size and its tip, so the order of formatos counts; the
  // others are just named in the tip. With no format there is no button.
  const [formato, ...outros] = objeto.formatos
  if (!formato) return null
  // Empty when there is a single format, which leaves the second sentence out of the tip.
  const tambem = outros.map(({ id }) => id).join(', ')
  return (
    <Botao
      data-pct={vindo || undefined}
      ocupado={vindo !== undefined && `baixando${vindo ? ` ${vindo}%` : ''}`}
      sobre={sobre}
      dica={`baixa o ${formato.id}${tambem && `. este modelo também tem ${tambem}`}`}
      onClick={() => baixarObjeto(objeto)}
    >
      {`baixar ${peso(formato.bytes)}`.trim()}
    </Botao>
  )
}

/** The picture of a card. It's asked for when the card comes near, and again the next time if nothing came. */
function useCapa(lugar: RefObject<HTMLElement | null>, url: string): string | null {
  const [capa, setCapa] = useState<string | null>(null)
  // The article's ref is filled before effects run, so lugar.current is there to be watched. A new
  // url stops the old watch and starts another.
  useEffect(() => {
    // A request under way can't be called back. This flag makes its answer be ignored once the
    // card is gone or the url has changed.
    let atual = true
    const parar = vigiarPerto(lugar.current!, async perto => {
      // False when the card isn't near, in which case nothing is asked for, and null when the
      // request fails. Either way the watch goes on, which gives the next approach another try.
      const lida = perto && (await mivo.tresd.thumb(url).catch(() => null))
      if (!lida || !atual) return
      // With the picture in hand the watch has no more use, and stopping it keeps the card from
      // asking again.
      parar()
      setCapa(lida)
    })
    return () => {
      atual = false
      parar()
    }
  }, [lugar, url])
  return capa
}
