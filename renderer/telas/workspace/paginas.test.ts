/*
 * Checks the letters and the long label that stand for a page.
 */
import { expect, test } from 'vitest'
import { rotuloLongo, sigla } from './paginas'

// Words after the second are dropped; a single word goes whole to iniciais, and blanks alone leave
// the question mark.
test.each([
  ['  sobre  nós ', 'SN'],
  ['página de contato', 'PD'],
  ['blog', 'BL'],
  ['é', 'É'],
  ['   ', '?'],
])('%j on a button is %s', (nome, letras) => {
  expect(sigla(nome)).toBe(letras)
})

// nome wins over titulo, and with neither of them rel stands alone without brackets.
test.each([
  [
    { numero: 1, rel: 'index.html', entrada: true, nome: 'Início', titulo: 'Padaria' },
    'página 1 — Início (index.html) · abre o site',
  ],
  [{ numero: 2, rel: 'loja.html', entrada: false, titulo: 'Loja' }, 'página 2 — Loja (loja.html)'],
  [{ numero: 4, rel: 'blog/post.html', entrada: false }, 'página 4 — blog/post.html'],
])('%j is called %s', (pagina, rotulo) => {
  expect(rotuloLongo(pagina)).toBe(rotulo)
})
