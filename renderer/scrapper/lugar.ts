// Where the person is in the Scrapper. Whoever opens a site from there comes back to the same place; from any other screen, and from
// one tab to the next, everything begins anew.
import { siteAberto } from '../aplicativo/estado'
import { Observavel } from '../base/observavel'
import { FAIXAS } from './leads/faixas'

export type Aba = 'buscar' | 'leads' | 'campanha' | 'whatsapp'

interface Lugar {
  aba: Aba
  /** What the board of leads is narrowed to. */
  digitado: string
  soSemSite: boolean
}

const INICIO: Lugar = { aba: 'buscar', digitado: '', soSemSite: false }

export const lugar = new Observavel(INICIO)

export const irPara = (aba: Aba): void => lugar.mudar({ ...INICIO, aba })

export const estreitar = (mudou: Partial<Lugar>): void => lugar.mudar({ ...lugar.valor, ...mudou })

/** To be called when the Scrapper's screen goes. */
export function sair(): void {
  if (!siteAberto.valor) lugar.mudar(INICIO)
}

/** What scrolls around the board and on it. */
const ROLOS = ['.palco', '.leads-quadro', ...FAIXAS.map(({ id }) => `[data-faixa="${id}"] .rolo`)]

/** How the board was left for a site, and the lead that the site was begun for. */
let deixado: { rolagens: (ScrollToOptions | undefined)[]; lead: string | null } | undefined

/** To be called while the board is still there. */
export function deixarQuadro(lead: string | null): void {
  if (!siteAberto.valor) return
  const rolagens = ROLOS.map(onde => {
    const rolo = document.querySelector(onde)
    return rolo ? { left: rolo.scrollLeft, top: rolo.scrollTop } : undefined
  })
  deixado = { rolagens, lead }
}

/** Scrolls the board to where it was left, and gives the focus back to the card of that lead. */
export function voltarAoQuadro(): void {
  if (!deixado) return
  const { rolagens, lead } = deixado
  deixado = undefined
  for (const [i, rolagem] of rolagens.entries())
    if (rolagem) document.querySelector(ROLOS[i]!)?.scrollTo(rolagem)
  // The cards that show now are drawn right before the next frame.
  requestAnimationFrame(() => {
    const card = document.querySelector<HTMLElement>(`[data-lead="${CSS.escape(lead ?? '')}"]`)
    if (document.activeElement?.matches('body, h1')) card?.focus({ preventScroll: true })
  })
}
