/*
 * Checks that an element's address is carried over from one state of a page to the next, or given
 * up as null when its place is in doubt. Pages are written as indented outlines, which a small
 * parser turns into section trees. Each case edits the same outline and compares the address
 * before with the one expected after.
 */
import { expect, test } from 'vitest'
import { reencontrar } from './reencontrar'
import type { NoDoArquivo, SecaoDaArvore } from './registros/editor'

/** Each line an element, as deep as it's indented. The sections stand at the margin. */
function ler(pagina: string): SecaoDaArvore[] {
  const secoes: SecaoDaArvore[] = []
  // Address of the latest line: section index first, then one index per level.
  let ultimo: number[] = []
  for (const linha of pagina.trim().split('\n')) {
    const [, recuo, tag, texto] = /^( *)(\w+) ?(.*)$/.exec(linha)!
    const nivel = recuo!.length
    // Deeper indices are dropped, so children count from 0 again: after Broa at [1, 1, 0, 0], the
    // next li at depth 2 gets [1, 1, 1].
    ultimo = [...ultimo.slice(0, nivel), (ultimo[nivel] ?? -1) + 1]
    const [secao, ...caminho] = ultimo
    // Nodes of all depths go into one flat list in page order, with paths that leave out the
    // section.
    if (nivel) secoes[secao!]!.nos.push({ caminho, tag, texto, atributos: {} } as unknown as NoDoArquivo)
    else secoes.push({ secao: secao!, tag: tag!, rotulo: texto!, nos: [] })
  }
  return secoes
}

const PAGINA = `
header
 a Início
section Pães
 h2 Pães
 ul
  li
   b Broa
  li
   b Sonho
section Onde
 p Largo, 12`

const trocar = (de: string, para: string) => {
  // A replacement that finds nothing would leave the page as it was, and the case would prove
  // nothing.
  expect(PAGINA).toContain(de)
  return PAGINA.replace(de, para)
}

// Columns: what changed, old address, new page, expected address. In [1, 0, 2] the h2 lists no
// children on either side, so the 2 is kept.
test.each([
  ['another section before its own', [1, 1, 0], trocar('section Pães', 'nav\nsection Pães'), [2, 1, 0]],
  ['another element before it', [1, 0], trocar(' h2', ' img\n h2'), [1, 1]],
  ['something new inside it', [1], trocar('\nsection Onde', '\n p Novo\nsection Onde'), [1]],
  ['another text, also in its section’s name', [1, 0], PAGINA.replaceAll('Pães', 'Bolos'), [1, 0]],
  [
    'another text, and something new beside it',
    [1, 0],
    trocar(' h2 Pães\n', ' img\n h2 Bolos\n p Novo\n'),
    [1, 1],
  ],
  ['its section at the end', [0, 0], `${trocar('header\n a Início\n', '')}\nheader\n a Início`, [2, 0]],
  ['nothing of it left, but its like', [1, 1, 0], trocar('  li\n   b Broa\n', ''), null],
  ['another element in its place', [2, 0], trocar(' p Largo, 12', ' a Mapa'), null],
  [
    'its place taken by the next one, which has changed places with it and it has changed',
    [1, 1, 0],
    trocar('Broa\n  li\n   b Sonho', 'Sonho\n  li\n   b Pudim'),
    null,
  ],
  [
    'another section before what is too deep to be listed',
    [1, 0, 2],
    trocar('header', 'nav\nheader'),
    [2, 0, 2],
  ],
  ['nothing at all', [0], 'p', null],
])('a page with %s', (_nome, [secao = 0, ...caminho], depois, esperado) => {
  const achado = reencontrar({ secao, caminho }, ler(PAGINA), ler(depois))
  expect(achado && [achado.secao, ...achado.caminho]).toEqual(esperado)
})
