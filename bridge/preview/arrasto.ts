// The handle by which the person drags a section to another place. It moves among the sections beside it.
import { lugarEm, vizinhasDe } from './enderecos'
import { folha, IDS, marca, retanguloDe } from './marcas'
import { enviar, enviarTextos } from './mensagens'

const LINHA = 3
/** So near to the edge of the view the page scrolls along. */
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

/** Answers where it stands. */
export function porAlca(secao: number): { left: number; top: number } | null {
  const elemento = lugarEm({ secao, caminho: [] })?.elemento
  if (!elemento) {
    tirarAlca()
    return null
  }
  sob = { secao, elemento }
  const { left, top } = retanguloDe(elemento)
  const lugar = { left: Math.max(4, left + 6), top: Math.max(4, top + 6) }
  alca.por(lugar, '⠿')
  return lugar
}

export function tirarAlca(): void {
  if (arrasto) return
  sob = null
  alca.tirar()
}

export const arrastando = (): boolean => arrasto !== null

/** Answers whether the press was on the handle. */
export function pegar({ target, clientY: altura }: PointerEvent): boolean {
  if (!sob || (target as Element).id !== IDS.alca) return false
  // An animation leaves the site's own styles as they are.
  const palidez = sob.elemento.animate({ opacity: 0.45 }, { duration: 1, fill: 'forwards' })
  arrasto = { levada: sob, destino: sob.secao, altura, palidez }
  vestir(true)
  requestAnimationFrame(rolar)
  return true
}

export function levar({ clientX, clientY }: PointerEvent): void {
  if (clientX < 0 || clientY < 0 || clientX > innerWidth || clientY > innerHeight) largar()
  if (!arrasto) return
  arrasto.altura = clientY
  mirar()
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
  linha.por({ left, width, top: vao ? top + height - LINHA : top })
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
  // Their addresses are those of before.
  enviarTextos()
  enviar({ acao: 'mover', secao: levada.secao, indice: destino, tag: 'section' })
}

export function largar(): void {
  arrasto?.palidez.cancel()
  arrasto = null
  linha.tirar()
  vestir(false)
}
