import { areaDe, lembrar } from '../../../aplicativo/vistas/pagina/leitura'

/** Where an element is on the page, however far that is scrolled. */
export const caixa = lembrar(elemento => {
  const { left, right, top, bottom, width, height } = areaDe(elemento)
  return { left, right, top: top + scrollY, bottom: bottom + scrollY, width, height }
})

export type Caixa = ReturnType<typeof caixa>
