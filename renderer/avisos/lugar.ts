// Where notices lie: in the window's lower right corner or, where people read or press something there, in the next free
// place, upwards first and then to the left.

/** From the edges of the window and of its parts. */
const MARGEM = 18
/** To what lies around. */
const FOLGA = 9
const PASSO = 12

export interface Caixa {
  left: number
  top: number
  right: number
  bottom: number
}

export interface Tamanho {
  largura: number
  altura: number
}

export const caixaEm = (left: number, top: number, { largura, altura }: Tamanho): Caixa => ({
  left,
  top,
  right: left + largura,
  bottom: top + altura,
})

/** Or nearly. */
export const seTocam = (uma: Caixa, outra: Caixa): boolean =>
  uma.left < outra.right + FOLGA &&
  uma.right > outra.left - FOLGA &&
  uma.top < outra.bottom + FOLGA &&
  uma.bottom > outra.top - FOLGA

export interface Janela extends Tamanho {
  /** Where its parts end at the right: notices line up there rather than anywhere. */
  bordas: readonly number[]
}

function* colunas({ largura, bordas }: Janela): Generator<number> {
  yield largura - MARGEM
  for (const borda of bordas) yield borda - MARGEM
  for (let direita = largura - MARGEM; direita > 0; direita -= PASSO) yield direita
}

/** `deCima` begins at the top: where text has to be covered, the newest stands at the lower end. */
export function acharLugar(
  tamanho: Tamanho,
  janela: Janela,
  ocupados: readonly Caixa[],
  deCima = false,
): Caixa | null {
  const fundo = janela.altura - MARGEM - tamanho.altura
  for (const direita of colunas(janela)) {
    const x = direita - tamanho.largura
    let y = deCima ? FOLGA : fundo
    while (x >= FOLGA && y >= FOLGA && y <= fundo) {
      const lugar = caixaEm(x, y, tamanho)
      const nele = ocupados.filter(ocupado => seTocam(lugar, ocupado))
      if (!nele.length) return lugar
      // Past all that is there: nowhere in between would it be free.
      y = deCima
        ? Math.max(...nele.map(({ bottom }) => bottom)) + FOLGA
        : Math.min(...nele.map(({ top }) => top)) - FOLGA - tamanho.altura
    }
  }
  return null
}
