/** An answer that would hold everybody up if it came as one: each part tells the key of the next. */
export interface Parte {
  resto?: string
}

export async function todasAsPartes<P extends Parte>(pedir: (resto?: string) => Promise<P>): Promise<P[]> {
  const partes: P[] = []
  let resto: string | undefined
  do {
    const parte = await pedir(resto)
    partes.push(parte)
    resto = parte.resto
  } while (resto)
  return partes
}
