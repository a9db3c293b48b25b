type Lado = { left: number; top: number; right: number; bottom: number }

const VAO = 6

const entre = (minimo: number, valor: number, maximo: number) => Math.max(minimo, Math.min(valor, maximo))

/** Where the balloon stands: below its control or, where there is no room, above it; never outside the area. */
export function lugarDaDica(
  alvo: Lado,
  dica: { largura: number; altura: number },
  area: Lado,
  aoLado: boolean,
): { x: number; y: number } {
  const centrado = (inicio: number, fim: number, tamanho: number) => Math.round((inicio + fim - tamanho) / 2)
  const abaixo = alvo.bottom + VAO
  const [x, y] = aoLado
    ? [alvo.right + VAO, centrado(alvo.top, alvo.bottom, dica.altura)]
    : [
        centrado(alvo.left, alvo.right, dica.largura),
        abaixo + dica.altura > area.bottom - VAO ? alvo.top - VAO - dica.altura : abaixo,
      ]
  return {
    x: entre(area.left + VAO, x, area.right - VAO - dica.largura),
    y: entre(area.top + VAO, y, area.bottom - VAO - dica.altura),
  }
}
