// The handle by which the person drags a section to another place. It moves among the sections beside it.
import { semNomes } from '../../shared/semNomes'
import { fechar, lugarDigitado } from './digitacao'
import { lugarEm, vizinhasDe } from './enderecos'
import { folha, IDS, marca, retanguloDe, TAMANHO_DA_ALCA } from './marcas'
import { enviar } from './mensagens'

const LINHA = 3
/** How near to the edge of the view a drag scrolls the page, in pixels. */
const BEIRA = 56
const PASSO = 10

const alca = marca(IDS.alca, 'arraste para mover a seção')
const linha = marca(IDS.alvo)
const vestir = folha(`
  *, #${IDS.alca} {
    cursor: grabbing !important;
    user-select: none !important;
  }
`)

interface Secao {
  secao: number
  elemento: Element
}
/** The section that the handle lies on. */
let sob: Secao | null = null
let arrasto: { levada: Secao; destino: number; altura: number; palidez: Animation } | null = null
/** The latest press, with the section if it was on its handle: a drag begins once the pointer moves away. */
let aperto: { x: number; y: number; pegada: Secao | null; levou: boolean } | null = null
const FOLGA = 4

/** Which section the person may drag from here on. */
export function oferecer(secao: number | undefined): void {
  if (arrasto) return
  const elemento = secao === undefined ? null : lugarEm({ secao, caminho: [] })?.elemento
  sob = elemento ? { secao: secao!, elemento } : null
  if (!sob) alca.tirar()
}

/** Keeps the handle on its section. Answers where it stands. */
export function porAlca(): { left: number; top: number } | null {
  if (!sob) return null
  const { left, top } = retanguloDe(sob.elemento)
  const lugar = { left: Math.max(4, left + 6), top: Math.max(4, top + 6) }
  // A logo often stands in the very corner of its section. While the person types there, the handle lies below it.
  const texto = lugarDigitado()
  if (texto && encostam(texto, lugar)) lugar.top = texto.top + texto.height + 4
  alca.por(lugar, '⠿')
  return lugar
}

const encostam = (texto: ReturnType<typeof retanguloDe>, { left, top }: { left: number; top: number }) =>
  left < texto.left + texto.width &&
  texto.left < left + TAMANHO_DA_ALCA &&
  top < texto.top + texto.height &&
  texto.top < top + TAMANHO_DA_ALCA

export const arrastando = (): boolean => arrasto !== null

/** Whether the latest press became a drag. */
export const levou = (): boolean => aperto?.levou ?? false

export function apertar({ target, clientX: x, clientY: y }: PointerEvent): void {
  aperto = { x, y, pegada: semNomes(target as Element).id === IDS.alca ? sob : null, levou: false }
}

export function levar({ clientX: x, clientY: y, buttons }: PointerEvent): void {
  if (x < 0 || y < 0 || x > innerWidth || y > innerHeight) largar()
  if (aperto?.pegada && !aperto.levou && buttons && Math.hypot(x - aperto.x, y - aperto.y) > FOLGA) {
    aperto.levou = true
    comecar(aperto.pegada, y)
  }
  if (!arrasto) return
  arrasto.altura = y
  // The section itself may have been scrolled out of sight.
  alca.por({ left: x - TAMANHO_DA_ALCA / 2, top: y - TAMANHO_DA_ALCA / 2 }, '⠿')
  mirar()
}

function comecar(levada: Secao, altura: number): void {
  if (!fechar()) return
  // An animation leaves the site's own styles as they are.
  const palidez = semNomes(levada.elemento).animate({ opacity: 0.45 }, { duration: 1, fill: 'forwards' })
  arrasto = { levada, destino: levada.secao, altura, palidez }
  vestir(true)
  requestAnimationFrame(rolar)
}

/** Finds the gap that the pointer is at, and with it the place that the section would take. */
export function mirar(): void {
  if (!arrasto) return
  const { levada, altura } = arrasto
  const vizinhas = vizinhasDe(levada.secao)
    .map(({ secao, elemento }) => ({ secao, ...retanguloDe(elemento) }))
    // Dialogues and menus that are closed lie nowhere.
    .filter(({ height }) => height)
  const vao = vizinhas.filter(({ top, height }) => top + height / 2 < altura).length
  const daqui = vizinhas.findIndex(({ secao }) => secao === levada.secao)
  arrasto.destino = vizinhas[vao > daqui ? vao - 1 : vao]?.secao ?? levada.secao
  const { left, top, width, height } = vizinhas[Math.max(0, vao - 1)]!
  const lugar = vao ? top + height - LINHA : top
  // Where sections are taller than the view, a line at its edge tells that the place lies beyond.
  linha.por({ left, width, top: Math.min(Math.max(0, lugar), innerHeight - LINHA) })
}

function rolar(): void {
  if (!arrasto) return
  const { altura } = arrasto
  const top = altura < BEIRA ? -PASSO : altura > innerHeight - BEIRA ? PASSO : 0
  if (top) scrollBy({ top, behavior: 'instant' })
  requestAnimationFrame(rolar)
}

export function soltar(): void {
  if (!arrasto) return
  const { levada, destino } = arrasto
  largar()
  if (destino === levada.secao) return
  enviar({ acao: 'mover', secao: levada.secao, indice: destino, tag: 'section' })
}

export function largar(): void {
  if (arrasto) porAlca()
  arrasto?.palidez.cancel()
  arrasto = null
  linha.tirar()
  vestir(false)
}
