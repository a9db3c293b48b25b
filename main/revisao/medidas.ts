// The review of a running site measures only what a number proves. The page belongs to the person and was written by
// the agent, so it's measured from a script world of its own, and nothing it sends back is taken unread.
import {
  inteiroExato,
  lerCaixa,
  lerCss,
  lerEstrutura,
  lerGrade,
  lerImagem,
  lerLarguraJanela,
  lerMovel,
  lerProfundidade,
  lerTexto,
  limpar,
  lista,
  objeto,
} from './leitores'
import * as pagina from './pagina'
import type { MedidasDaPagina } from './tipos'

export type { MedidasDaPagina } from './tipos'

/** How many of each the page may send; it's walked whole all the same. */
const TETOS = { secoes: 20, midias: 24, textos: 120, paleta: 40, trecho: 60, culpados: 8, alvos: 24 }

const TETO_BLOCOS = 60
const TETO_AMOSTRA = 200

const partes = Object.entries(pagina).map(([nome, funcao]) => `${nome}: ${funcao}`)

/** Evaluates to what the page gives at the window's present size. */
export const SCRIPT_QUALIDADE = `(${pagina.medir})({ ${partes.join(',\n')} }, ${JSON.stringify(TETOS)})`

/** The desktop run's record, with the phone run's in `movel`; nothing when a part is missing. */
export function normalizar(cru: unknown): MedidasDaPagina | undefined {
  const lido = objeto(cru)
  if (!lido) return undefined
  const larguraJanela = lerLarguraJanela(lido.larguraJanela)
  const estrutura = lerEstrutura(lido.estrutura)
  const grades = lista(lido.grades, TETO_BLOCOS, lerGrade)
  const caixas = lista(lido.caixas, TETO_BLOCOS, lerCaixa)
  const imagens = lista(lido.imagens, TETO_AMOSTRA, lerImagem)
  const textos = lista(lido.textos, TETO_AMOSTRA, lerTexto)
  const css = lerCss(lido.css)
  const movel = lerMovel(lido.movel)
  const emojisComoIcone = inteiroExato(lido.emojisComoIcone, 5_000)
  if (!larguraJanela || !estrutura || !css || !movel || emojisComoIcone === undefined) return undefined
  if (!grades || !caixas || !imagens || !textos) return undefined
  return {
    url: limpar(lido.url, 200),
    larguraJanela,
    estrutura,
    grades,
    caixas,
    imagens,
    textos,
    css,
    emojisComoIcone,
    profundidade: lerProfundidade(lido.profundidade),
    movel,
  }
}
