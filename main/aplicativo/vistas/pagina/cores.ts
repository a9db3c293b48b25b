// Colours as computed styles write them, and the contrast of two of them as WCAG 2 counts it.

/** Red, green and blue from 0 to 255, and how opaque. */
export type Cor = readonly [number, number, number, number]

const lidas = new Map<string, Cor>()
const tela = new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true })!

/** Newer kinds (oklch, color-mix) keep their own form; drawing a point with one tells what it looks like. */
function pintada(valor: string): Cor {
  tela.clearRect(0, 0, 1, 1)
  tela.fillStyle = 'transparent'
  tela.fillStyle = valor
  tela.fillRect(0, 0, 1, 1)
  const [r = 0, g = 0, b = 0, a = 0] = tela.getImageData(0, 0, 1, 1).data
  return [r, g, b, a / 255]
}

export function lerCor(valor: string): Cor {
  let cor = lidas.get(valor)
  if (!cor) {
    const [r, g, b, a = 1] = /^rgba?\(/.test(valor) ? (valor.match(/[\d.]+/g) ?? []).map(Number) : []
    cor = r === undefined || g === undefined || b === undefined ? pintada(valor) : [r, g, b, a]
    lidas.set(valor, cor)
  }
  return cor
}

/** The colours in a longer value, such as a gradient or a shadow. */
export const coresEm = (valor: string): string[] => valor.match(/[a-z]+\([^()]*\)/g) ?? []

export function hex(cor: Cor): string {
  const canais = cor.slice(0, 3).map(canal => Math.round(canal).toString(16).padStart(2, '0'))
  return `#${canais.join('')}`
}

/** What a colour looks like over another one. */
export function sobre([r, g, b, a]: Cor, [fr, fg, fb, fa]: Cor): Cor {
  const alfa = a + fa * (1 - a)
  const canal = (c: number, f: number) => (alfa ? (c * a + f * fa * (1 - a)) / alfa : 0)
  return [canal(r, fr), canal(g, fg), canal(b, fb), alfa]
}

function luminancia([r, g, b]: Cor): number {
  const linear = (canal: number) => {
    const c = canal / 255
    return c <= 0.03928 ? c / 12.92 : ((c + 0.055) / 1.055) ** 2.4
  }
  return 0.2126 * linear(r) + 0.7152 * linear(g) + 0.0722 * linear(b)
}

export function contraste(uma: Cor, outra: Cor): number {
  const luzes = [luminancia(uma), luminancia(outra)]
  return (Math.max(...luzes) + 0.05) / (Math.min(...luzes) + 0.05)
}

/** Half way between two colours. */
function meio([r, g, b, a]: Cor, [r2, g2, b2, a2]: Cor): Cor {
  const canal = (c: number, c2: number) => (a + a2 ? (c * a + c2 * a2) / (a + a2) : 0)
  return [canal(r, r2), canal(g, g2), canal(b, b2), (a + a2) / 2]
}

/** The images of a background, from the top down. */
export const imagensDe = (fundo: string): string[] =>
  fundo.match(/[a-z-]+\((?:[^()"]|"[^"]*"|\([^()]*\))*\)/g) ?? []

/** The colours of a gradient, with those half way, as between two light ones there may be a dark one. */
export function coresDoDegrade(imagem: string): Cor[] | undefined {
  if (!imagem.includes('-gradient(')) return undefined
  const paradas = coresEm(imagem).map(lerCor)
  return paradas.flatMap((cor, i) => (i ? [meio(paradas[i - 1]!, cor), cor] : [cor]))
}
