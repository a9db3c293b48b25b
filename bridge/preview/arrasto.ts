// The handle by which the person drags a section to another place. It moves among the sections beside it.
import { secoesDaPagina } from './enderecos'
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

/** The section that the handle lies on. */
let sob: Element | null = null
let arrasto: { secao: Element; destino: Element; altura: number; palidez: Animation } | null = null

/** Answers where it stands. */
export function porAlca(secao: Element): { left: number; top: number } {
  sob = secao
  const { left, top } = retanguloDe(secao)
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
  const palidez = sob.animate({ opacity: 0.45 }, { duration: 1, fill: 'forwards' })
  arrasto = { secao: sob, destino: sob, altura, palidez }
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
  const { secao, altura } = arrasto
  const vizinhas = secoesDaPagina().filter(({ parentElement }) => parentElement === secao.parentElement)
  const retangulos = vizinhas.map(retanguloDe)
  const vao = retangulos.filter(({ top, height }) => top + height / 2 < altura).length
  arrasto.destino = vizinhas[vao > vizinhas.indexOf(secao) ? vao - 1 : vao] ?? secao
  const { left, top, width, height } = retangulos[Math.max(0, vao - 1)]!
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
  const { secao, destino } = arrasto
  largar()
  if (destino === secao) return
  const secoes = secoesDaPagina()
  // Their addresses are those of before.
  enviarTextos()
  enviar({ acao: 'mover', secao: secoes.indexOf(secao), indice: secoes.indexOf(destino), tag: 'section' })
}

export function largar(): void {
  arrasto?.palidez.cancel()
  arrasto = null
  linha.tirar()
  vestir(false)
}
