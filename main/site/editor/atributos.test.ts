/*
 * Tries changes of attributes on small pages that are plain strings. An editing function answers
 * with exchanges or a refusal, `aplicar` carries the exchanges out on the same html, and the whole
 * page is compared, so that a change outside the element fails too.
 */
import { expect, test } from 'vitest'
import { editarAtributo } from './listaDaSecao'
import { editarAtributosNo } from './nos'
import { aplicar } from './trocas'

/**
 * The paragraph is child 0 of the section, so the markup that a test puts in starts at child 1.
 * Hence the paths: `[1]` is that element, and `[1, 2]` the third child of a `picture`, behind two
 * sources.
 */
const pagina = (dentro: string) => `<section><p>antes</p>${dentro}</section><footer></footer>`

/**
 * Gives the changed page or the reason of a refusal, both as a string, so one comparison serves
 * either outcome.
 */
function mudar(dentro: string, caminho: number[], atributos: Record<string, string>) {
  const html = pagina(dentro)
  const edicao = editarAtributosNo(html, { secao: 0, caminho }, atributos)
  return edicao.ok ? aplicar(html, edicao.trocas) : edicao.motivo
}

const NOVA = { src: '/img/nova.webp', width: '1200', height: '800' }

test.each([
  [
    'in other sizes',
    `<img src="/img/a-800.webp"
     srcset="/img/a-400.webp 400w, /img/a-800.webp 800w"
     sizes="50vw"
     alt="a" width="800" height="600" loading="lazy" />`,
    [1],
    '<img src="/img/nova.webp"\n     alt="a" width="1200" height="800" loading="lazy" />',
  ],
  [
    'in other formats',
    '<picture><source media="(min-width: 9em)" srcset="a.avif"><source data-srcset=a.webp type="image/webp"><img src=a.jpg></picture>',
    [1, 2],
    '<picture><source media="(min-width: 9em)"><source type="image/webp"><img src="/img/nova.webp" width="1200" height="800"></picture>',
  ],
  [
    'when it comes into view',
    '<img class="lazyload" src="vazia.gif" data-src="a.jpg" data-sizes="auto">',
    [1],
    '<img class="lazyload" src="/img/nova.webp" data-sizes="auto" width="1200" height="800">',
  ],
])('a new picture takes the place of one that was offered %s', (_como, antes, caminho, depois) => {
  expect(mudar(antes, caminho, NOVA)).toBe(pagina(depois))
})

test('the older list names the frame of a picture, and exchanges what is in it', () => {
  // Without `resto`, neither the source nor the picture has other sizes to offer, so the same
  // template gives the page before and after.
  const foto = (src: string, resto = '') =>
    pagina(`<picture><source${resto && ' srcset="a.avif"'}><img src="${src}"${resto}></picture>`)
  const html = foto('a.jpg', ' srcset="a-800.jpg 800w"')
  const edicao = editarAtributo(html, 0, 1, 'src', 'nova.webp')
  expect(edicao.ok && aplicar(html, edicao.trocas)).toBe(foto('nova.webp'))
})

test('a frame that waits for its photograph gets one', () => {
  const moldura = '<figure class="retrato">\n  <figcaption>Ana</figcaption>\n</figure>'
  const foto =
    '<figure class="retrato">\n  <img src="/img/ana.webp" alt="">\n  <figcaption>Ana</figcaption>\n</figure>'
  expect(mudar(moldura, [1], { src: '/img/ana.webp' })).toBe(pagina(foto))
})

test('of several attributes, all change or none', () => {
  const link = '<a href="/a">a</a>'
  const novaAba = { target: '_blank', rel: 'noopener noreferrer' }
  expect(mudar(link, [1], novaAba)).toBe(
    pagina('<a href="/a" target="_blank" rel="noopener noreferrer">a</a>'),
  )
  // `onclick` isn't in `EDITAVEIS`. The answer is the refusal, though the two attributes before it
  // would be allowed.
  expect(mudar(link, [1], { ...novaAba, onclick: 'x()' })).toBe('atributo onclick não é editável')
})
