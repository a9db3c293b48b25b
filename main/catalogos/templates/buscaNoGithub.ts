// GitHub's search, asked for one topic after the other. It answers strangers ten times a minute, and a pause keeps us below that.
import { setTimeout as esperar } from 'node:timers/promises'
import type { ProgressoDosTemplates } from '../../../shared/registros/templates'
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

/** GitHub never has as many answers left for a stranger as all our searches take: whoever says so needs no rest. */
const pausaApos = ({ headers }: { headers: Headers }): number =>
  Number(headers.get('x-ratelimit-remaining')) >= TOTAL_DE_BUSCAS ? 0 : PAUSA_MS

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

/** Makes every search from number `inicio` on, until GitHub refuses. */
export async function buscarNoGithub(
  inicio: number,
  avisar: (progresso: ProgressoDosTemplates) => void,
  julgar: Julgar,
  descansar: (ms: number) => Promise<void> = esperar,
): Promise<Percurso> {
  const percurso: Percurso = { achados: 0, falhas: 0, pausa: false, faltaDesde: null }
  let pausaMs = 0
  for (let feitos = inicio; feitos < TOTAL_DE_BUSCAS; ) {
    if (pausaMs) await descansar(pausaMs)
    const topico = TOPICOS[Math.floor(feitos / PAGINAS_POR_TOPICO)]!
    const pagina = feitos % PAGINAS_POR_TOPICO
    // When GitHub can't be reached, it needs no rest.
    pausaMs = 0
    try {
      const resposta = await baixar(urlDaBusca(topico, pagina + 1), { tetoBytes: TETO_RESPOSTA })
      pausaMs = pausaApos(resposta)
      const { vistos, achados } = await julgar(resposta.bytes)
      percurso.achados = achados
      // After an empty page, the topic's further pages are empty too.
      if (!vistos) feitos += PAGINAS_POR_TOPICO - 1 - pagina
    } catch (erro) {
      const { cause } = erro as Error
      percurso.faltaDesde ??= feitos
      if (cause instanceof Response) {
        pausaMs = pausaApos(cause)
        percurso.pausa = pausaPedida(cause) !== undefined
        if (percurso.pausa) return percurso
      }
      percurso.falhas += 1
    }
    feitos += 1
    avisar({ topico, feitos, total: TOTAL_DE_BUSCAS, achados: percurso.achados })
  }
  return percurso
}
