// How a piece sits in its box: whether it brings the ground that it stands on, and how much smaller it must be to fit.

type Tamanho = { width: number; height: number }

/** In a narrower piece, a coloured layer is the piece's own shape and not a ground. */
const LARGURA_COM_FUNDO = 120
const CONTROLES = 'button, a, label, input'
const MIN_COBERTO = 0.9
const MIN_OPACO = 0.05

/** Whether anything of a computed background can be seen. */
export function pinta(cor: string, imagem: string): boolean {
  if (imagem !== 'none') return true
  const canais = /^rgba?\((.+)\)$/.exec(cor)?.[1]
  if (!canais) return cor !== '' && cor !== 'transparent'
  const opaco = canais.split('/')[1] ?? canais.split(',')[3] ?? '1'
  return Number.parseFloat(opaco) > MIN_OPACO
}

export const cobre = (dentro: Tamanho, fora: Tamanho): boolean =>
  fora.width > 0 &&
  fora.height > 0 &&
  dentro.width >= MIN_COBERTO * fora.width &&
  dentro.height >= MIN_COBERTO * fora.height

/**
 * Whether a piece is nothing but a ground, such as a pattern. It is then as large as the room that it's
 * given.
 */
export function ehSoFundo(peca: Element): boolean {
  // These sizes ignore transforms: a piece that comes in growing begins with none to be seen.
  if (!(peca instanceof HTMLElement) || (peca.offsetWidth && peca.offsetHeight)) return false
  return [null, '::before', '::after'].some(parte => pintado(getComputedStyle(peca, parte)))
}

/**
 * Whether a piece lies on a layer as large as itself, and so needs no other ground around it. In a button,
 * such a layer is the button.
 */
export function trazOProprioFundo(peca: Element): boolean {
  const tamanho = peca.getBoundingClientRect()
  if (tamanho.width < LARGURA_COM_FUNDO || peca.matches(CONTROLES)) return false
  return [...peca.querySelectorAll(':scope > *, :scope > * > *')].some(camada => {
    const estilo = getComputedStyle(camada)
    const solta = estilo.position === 'absolute' || estilo.position === 'fixed'
    return solta && pintado(estilo) && cobre(camada.getBoundingClientRect(), tamanho)
  })
}

const pintado = ({ backgroundColor, backgroundImage }: CSSStyleDeclaration) =>
  pinta(backgroundColor, backgroundImage)

/**
 * How much smaller what stands on the stage must be to fit into the box, never larger than it is. Everything is measured from
 * the middle, so that what sticks out at one side counts at both.
 */
export function fatorPara(caixa: Tamanho, palco: DOMRect, partes: readonly DOMRect[]): number {
  const x = (palco.left + palco.right) / 2
  const y = (palco.top + palco.bottom) / 2
  const visiveis = partes.filter(({ width, height }) => width && height)
  const largura = 2 * Math.max(1, ...visiveis.flatMap(({ left, right }) => [x - left, right - x]))
  const altura = 2 * Math.max(1, ...visiveis.flatMap(({ top, bottom }) => [y - top, bottom - y]))
  return Math.min(1, caixa.width / largura, caixa.height / altura)
}
