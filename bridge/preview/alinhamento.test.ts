/*
 * Runs `alinhar` on small pages, each written once as the file has it and once as scripts might
 * leave it on the screen, and checks who is paired with whom. `ler` turns each HTML string into
 * the outline that `alinhar` takes, and keeps the `n` labels in a map beside it, so the pairing
 * can't lean on them. The last test hands over outlines built directly, and looks only at the cost
 * of long lists.
 */
import { expect, test } from 'vitest'
import { contornoDe } from '../../main/site/editor/contorno'
import { type ElementoDaPagina, lerPagina } from '../../main/site/editor/leitura'
import type { Contorno } from '../../shared/registros/editor'
import { filhosDe } from '../../shared/secoes'
import { custoDe } from '../../test/apoio/custo'
import { alinhar } from './alinhamento'

/** In these pages `n` tells which elements of the screen are which of the file. */
function ler(html: string) {
  const corpo = lerPagina(html)
  const contorno = contornoDe(corpo)
  // Keyed by the outline objects themselves, which works because `alinhar` answers with the very
  // objects it was given, not copies.
  const nomes = new Map<Contorno, string>()
  // Walks both trees in step, so the outline must have the same children in the same order as
  // `filhosDe` gives.
  const nomear = (no: ElementoDaPagina, seu: Contorno): void => {
    nomes.set(seu, no.atributos.n ?? '')
    for (const [i, filho] of filhosDe(no).entries()) nomear(filho, seu.children[i]!)
  }
  nomear(corpo, contorno)
  return { contorno, nomes }
}

const LISTA = '<ul n=u><li n=a>Um</li><li n=b>Dois</li><li n=c>Três</li></ul>'
const FOTOS =
  '<div n=c class="fotos"><div n=1><img n=2 src="a.jpg"></div><div n=3><img n=4 src="b.jpg"></div></div>'

// In 'other texts', three keys are at work: `n=4` is found by its unchanged words, `n=3` by its
// class though 0 became 150, and `n=2` only by its place among its siblings.
test.each([
  [
    'boxes beside the sections',
    '<header n=1><h1 n=2>Loja</h1></header><div n=3><p n=4>Olá</p></div><div n=5></div>',
    `<div class="cookies"><p>Ok?</p></div><header n=1><h1 n=2>Loja</h1></header><div n=3><p n=4>Olá</p></div>
      <div n=5></div><div class="datepicker"><div></div></div><div id="chat"></div>`,
  ],
  [
    'a box around the whole page',
    '<section n=1><p n=2>A</p></section><section n=3><p n=4>B</p></section><footer n=5></footer>',
    `<div><div class="rolagem"><section n=1 class="visivel"><p n=2>A</p></section><section n=3><p n=4>B</p></section>
      <footer n=5></footer></div></div>`,
  ],
  [
    'a carousel: wrapped slides, and copies of the last and the first one around them',
    FOTOS,
    `<div n=c class="fotos ativo"><div class="faixa"><div class="item cloned"><div><img src="b.jpg"></div></div>
      <div class="item"><div n=1><img n=2 src="a.jpg"></div></div><div class="item"><div n=3><img n=4 src="b.jpg"></div></div>
      <div class="item cloned"><div><img src="a.jpg"></div></div></div><button>próxima</button></div>`,
  ],
  [
    'other texts',
    '<section n=1><h2 n=2>Olá</h2><p n=3 class="n">0</p><p n=4>a</p></section>',
    '<section n=1><h2 n=2 class="letras"><span>O</span><span>i</span></h2><p n=3 class="n fim">150</p><p n=4>a</p></section>',
  ],
  ['another order', LISTA, '<ul n=u><li n=c>Três</li><li n=a>Um</li><li n=b>Dois</li></ul>'],
  [
    'something removed, and something else in its place',
    `<div n=x id="carga"></div><div n=y class="aviso"><p n=z>Oi</p></div>${LISTA}`,
    '<div></div><div class="chat"><p>Olá</p></div><ul n=u><li n=a>Um</li><li n=c>Três</li></ul>',
  ],
  [
    'a dialogue that has moved to the end of the page',
    `<section n=1><p n=2>Olá</p><div n=3 id="aviso"><b n=4>Fechado</b></div></section>`,
    `<section n=1><p n=2>Olá</p></section><div class="fundo"></div><div n=3 id="aviso"><b n=4>Fechado</b></div>`,
  ],
])('the file is found again behind %s', (_nome, arquivo, tela) => {
  const [doArquivo, daTela] = [ler(arquivo), ler(tela)]
  const pares = alinhar(doArquivo.contorno, daTela.contorno)
  // An element without a partner reads as '', just like one without a label. So a script's box
  // fails the test if it gets a labelled partner, and a labelled element fails if it gets none.
  const achado = [...daTela.nomes].map(([no, nome]) => [nome, doArquivo.nomes.get(pares.get(no)!) ?? ''])
  expect(achado).toEqual([...daTela.nomes].map(([, nome]) => [nome, nome]))
})

// With `p` in place of `li` nothing can pair, so each search by place runs to its limit: 30,000
// times 20 steps are 600,000, where comparing all with all would take 900 million.
test.each([
  ['other texts and classes', { classes: ['x'], texto: 'outro' }],
  ['other elements', { localName: 'p' }],
  ['nothing to know them by', { texto: '' }],
])('a long list with %s takes no time', (_nome, mudou) => {
  const no = (localName: string, mais: Partial<Contorno>): Contorno => ({
    ...{ localName, id: '', classes: [], texto: '', children: [] },
    ...mais,
  })
  const pagina = (mais: Partial<Contorno>) =>
    no('body', { children: Array.from({ length: 30_000 }, (_, i) => no('li', { texto: `${i}`, ...mais })) })
  const [arquivo, tela] = [pagina({}), pagina(mudou)]
  expect(custoDe(() => alinhar(arquivo, tela))).toBeLessThan(5_000)
})
