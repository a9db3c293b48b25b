/*
 * Checks the signs by which features are recognised, each against a text that has the feature and
 * a near miss that doesn't. A second set of tests feeds long repetitive texts to the same
 * detection and to `lerPagina`, to keep their patterns from becoming slow.
 */
import { expect, test } from 'vitest'
import { custoDe } from '../../../test/apoio/custo'
import { lerPagina } from './lerSite'
import { detectarRecursos, type Recurso } from './recursos'

function features(texto: string): string[] {
  const achadas = new Set<Recurso>()
  detectarRecursos(texto, achadas)
  return [...achadas].map(({ id }) => id)
}

// Columns are the id, a text that shows it and one that must not. "Deixe um depoimento" has the
// word but no markup around it that confirms it.
test.each<[string, string, string]>([
  ['multipagina', '<a class="b" href="sobre.html">', '<a href="https://a.com/b.html"><a href="#c.html">'],
  ['depoimentos', '<div class="lista depoimentos">', '<p>Deixe um depoimento'],
  ['precos', 'Preços a partir de R$ 90', 'Pergunte os preços'],
  ['portfolio', '<h2>Cases</h2>', 'a{text-transform:uppercase}switch(b){case 1:}'],
  ['numeros', '<b>+ 1.200</b>, + 1.200 obras', '<a href="tel:+5511999990000">sites'],
  ['cabecalho-fixo', 'header { position: sticky }', '.aviso { position: fixed }'],
  ['mapa', 'https://www.google.com.br/maps/embed?pb=1', 'https://www.google.com/search?q=maps/embed'],
  ['variaveis-css', ':root{--cor:#fff;}', '.botao--grande:hover{color:red;}'],
])('%s shows in one text and not in the other', (id, com, sem) => {
  expect(features(com)).toContain(id)
  expect(features(sem)).not.toContain(id)
})

// A pattern that tries again from every character would take minutes on these.
test.each([
  ...['-', '--a:', '<a ', '<a href="', '<a href="b.htm', 'class="depoiment', '+1', 'mais de 1 ', 'google.'],
  ...['R$ ', 'position: ', '<h1', '<h1>', '<title>', '<h1></h1>', '<', ' '],
])('a large file full of %j is read at once', pedaco => {
  // Every text comes to about 400,000 characters; `repeat` rounds a fractional count down, so a
  // piece of 9 is repeated 44,444 times.
  const texto = pedaco.repeat(400_000 / pedaco.length)
  // The name has to end in ".html", or `lerPagina` would return before reading anything.
  const ler = () => [features(texto), lerPagina({ rel: 'index.html', texto })]
  expect(custoDe(ler)).toBeLessThan(5_000)
})
