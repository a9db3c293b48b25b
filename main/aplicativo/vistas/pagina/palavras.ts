import { areaDoConteudo, LETRAS, textoProprio, todos, visivel } from './leitura'

/** How many words are enough to tell how the first screen looks. */
const BASTAM = 80

export interface Palavra {
  elemento: Element
  /** The middle of the word. */
  x: number
  y: number
}

/** What can be read without scrolling, or could if nothing lay over it. */
export function palavrasNaJanela(): Palavra[] {
  const achadas: Palavra[] = []
  for (const elemento of todos('body *')) {
    if (!LETRAS.test(textoProprio(elemento)) || !visivel(elemento)) continue
    const { left, top, width, height } = areaDoConteudo(elemento)
    const [x, y] = [left + width / 2, top + height / 2]
    if (x > 0 && y > 0 && x < innerWidth && y < innerHeight) achadas.push({ elemento, x, y })
    if (achadas.length === BASTAM) break
  }
  return achadas
}
