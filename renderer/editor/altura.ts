// How high the person wants the structure below the editor's fields.
export const ALTURA_MIN = 120
export const ALTURA_MAX = 620
const ALTURA_PADRAO = 208
const ONDE = 'mivo.estrutura.altura'

export const alturaPossivel = (pedida: number) =>
  Math.min(Math.max(Math.round(pedida), ALTURA_MIN), ALTURA_MAX)

export function lerAltura(): number {
  const guardada = Number(localStorage.getItem(ONDE))
  return guardada >= ALTURA_MIN ? alturaPossivel(guardada) : ALTURA_PADRAO
}

export const guardarAltura = (altura: number): void => localStorage.setItem(ONDE, `${altura}`)
