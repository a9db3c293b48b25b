/** Red, green and blue from 0 to 255, and how opaque. */
export type Cor = readonly [number, number, number, number]
export type Cores = ReturnType<typeof cores>

/** Colours as computed styles write them, and the contrast of two of them as WCAG 2 counts it. */
export function cores() {
  const lidas = new Map<string, Cor>()
  const tela = new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true })!

  /** Newer kinds (oklch, color-mix) keep their own form; drawing a point with one tells what it looks like. */
  const pintada = (valor: string): Cor => {
    tela.clearRect(0, 0, 1, 1)
    tela.fillStyle = 'transparent'
    tela.fillStyle = valor
    tela.fillRect(0, 0, 1, 1)
    const [r = 0, g = 0, b = 0, a = 0] = tela.getImageData(0, 0, 1, 1).data
    return [r, g, b, a / 255]
  }

  const ler = (valor: string): Cor => {
    let cor = lidas.get(valor)
    if (!cor) {
      const [r, g, b, a = 1] = /^rgba?\(/.test(valor) ? (valor.match(/[\d.]+/g) ?? []).map(Number) : []
      cor = r === undefined || g === undefined || b === undefined ? pintada(valor) : [r, g, b, a]
      lidas.set(valor, cor)
    }
    return cor
  }

  const luminancia = (cor: Cor) => {
    const [r, g, b] = cor.map(canal => {
      const c = canal / 255
      return c <= 0.03928 ? c / 12.92 : ((c + 0.055) / 1.055) ** 2.4
    }) as [number, number, number, number]
    return 0.2126 * r + 0.7152 * g + 0.0722 * b
  }

  return {
    ler,
    hex: (cor: Cor) =>
      `#${cor
        .slice(0, 3)
        .map(canal => Math.round(canal).toString(16).padStart(2, '0'))
        .join('')}`,
    sobre: ([r, g, b, a]: Cor, [fr, fg, fb, fa]: Cor): Cor => {
      const alfa = a + fa * (1 - a)
      const canal = (c: number, f: number) => (alfa ? (c * a + f * fa * (1 - a)) / alfa : 0)
      return [canal(r, fr), canal(g, fg), canal(b, fb), alfa]
    },
    contraste: (uma: Cor, outra: Cor) => {
      const [escura, clara] = [luminancia(uma), luminancia(outra)].sort((a, b) => a - b) as [number, number]
      return (clara + 0.05) / (escura + 0.05)
    },
  }
}
