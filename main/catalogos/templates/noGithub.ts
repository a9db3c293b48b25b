// GitHub's search, asked for one topic after the other. It answers strangers ten times a minute, and a pause keeps us below that.
import { setTimeout as descansar } from 'node:timers/promises'
import type { ProgressoDeModelos } from '../../../shared/registros/mercado'
import { ensaio } from '../../aplicativo/ensaio'
import { ENDERECOS } from '../../base/rede/enderecos'
import { pausaPedida } from '../../base/rede/github'
import { baixar } from '../../base/rede/rede'

const TOPICOS = [
  ...['website-template', 'html-template', 'portfolio-template', 'bootstrap-template'],
  ...['landing-page-template', 'astro-theme', 'tailwind-template', 'html5-template'],
]
const PAGINAS_POR_TOPICO = 4
export const TOTAL_DE_BUSCAS = TOPICOS.length * PAGINAS_POR_TOPICO

const TETO_RESPOSTA = 4 * 1024 * 1024
const PAUSA_MS = 6_500

const urlDaBusca = (topico: string, pagina: number) =>
  `${ENDERECOS.githubApi}/search/repositories?${new URLSearchParams({
    q: `topic:${topico}`,
    sort: 'stars',
    order: 'desc',
    per_page: '100',
    page: String(pagina),
  })}`

interface Percurso {
  /** Templates kept so far. */
  achados: number
  falhas: number
  /** GitHub wanted to be left alone. */
  pausa: boolean
  /** The first search without an answer; null when all have one. */
  faltaDesde: number | null
}

type Julgar = (pagina: Uint8Array) => Promise<{ vistos: number; achados: number }>

/** Makes every search from the given one on, until GitHub refuses. */
export async function percorrer(
  inicio: number,
  avisar: (progresso: ProgressoDeModelos) => void,
  julgar: Julgar,
): Promise<Percurso> {
  const percurso: Percurso = { achados: 0, falhas: 0, pausa: false, faltaDesde: null }
  let respondeu = false
  for (let feitos = inicio; feitos < TOTAL_DE_BUSCAS; ) {
    // Whoever couldn't be reached needs no rest, nor does a stand-in.
    if (respondeu && !ensaio.hosts) await descansar(PAUSA_MS)
    const topico = TOPICOS[Math.floor(feitos / PAGINAS_POR_TOPICO)]!
    const pagina = feitos % PAGINAS_POR_TOPICO
    respondeu = false
    try {
      const { bytes } = await baixar(urlDaBusca(topico, pagina + 1), { tetoBytes: TETO_RESPOSTA })
      respondeu = true
      const { vistos, achados } = await julgar(bytes)
      percurso.achados = achados
      // Nor do the topic's further pages have any.
      if (!vistos) feitos += PAGINAS_POR_TOPICO - 1 - pagina
    } catch (erro) {
      const { cause } = erro as Error
      respondeu ||= cause instanceof Response
      percurso.faltaDesde ??= feitos
      percurso.pausa = cause instanceof Response && pausaPedida(cause) !== undefined
      if (percurso.pausa) return percurso
      percurso.falhas += 1
    }
    feitos += 1
    avisar({ topico, feitos, total: TOTAL_DE_BUSCAS, achados: percurso.achados })
  }
  return percurso
}
