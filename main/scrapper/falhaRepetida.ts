/**
 * Remembers the last failure and tells whether the next one is the same; an empty text is none. What fails twice in a row for
 * the same reason would do so for hours, and cost money each time.
 */
export function falhaRepetida(): (falha: string) => boolean {
  let anterior = ''
  return falha => {
    const mesma = falha !== '' && falha === anterior
    anterior = falha
    return mesma
  }
}
