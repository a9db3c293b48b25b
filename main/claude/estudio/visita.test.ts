// Sites as people build them, in a real Chromium. What belongs to a page is red; what a reference mustn't show is blue.
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { fecharCamada, subirCamada } from '../../../test/apoio/camada'
import { desviar } from '../../../test/apoio/desviar'
import { NOMES_TOMADOS } from '../../../test/apoio/nomesTomados'
import { type Hosts, servirHosts } from '../../../test/dubles/hosts'
import { usarPastaDeDados } from '../../base/disco/dados'
import { visitar } from './visita'

/**
 * Line heights are fixed in pixels so that the heights of blocks don't depend on the fonts of the
 * machine. The font names imitate those a build tool generates: the report has to say "Sol Serif"
 * and leave the fallback out.
 */
const ESTILO = `<style>
  * { margin: 0; padding: 0; box-sizing: border-box }
  body { font: 16px/24px "__Sol_Serif_a1b2c3", "__Sol_Serif_Fallback_a1b2c3"; color: #222222 }
  h1 { font-size: 64px; line-height: 64px } h2 { font-size: 40px; line-height: 40px }
  a { display: inline-block } /* otherwise as high as the machine's letters */
  .cartao { flex: 1; height: 280px; border-radius: 12px; background: #eeeeee }
</style>`

/**
 * A row of equal columns, 280px high with 40px above it. Two rows of three have to be told as 3
 * columns and 6 blocks.
 */
const cartoes = (quantos: number) =>
  `<div style="display: flex; gap: 20px; margin-top: 40px">
    ${'<div class="cartao"><h3>Pão</h3><p>Quente</p></div>'.repeat(quantos)}</div>`

/** A page in wrappers. Its menu sticks only once the page is scrolled, and its last section comes only then. */
const EMBRULHADA = `<title>Padaria *Sol*</title>${ESTILO}
  <style>
    section { padding: 100px 90px } .fixo { position: fixed; top: 0; width: 100% }
    .aviso { position: fixed; bottom: 0; width: 100%; height: 300px; background: #0000ff }
  </style>
  <div id="app"><div>
    <header style="height: 80px"><nav><a href="#">Pães</a> <a href="#">Bolos</a> <a href="#">Onde</a></nav></header>
    <main>
      <section style="height: 900px; position: relative; color: #ffffff">
        <div style="position: absolute; inset: 0; background: linear-gradient(#cc0000, #990000)"></div>
        <h4 style="position: relative">Desde 1987</h4><h1 style="position: relative">Pão<br>quente</h1>
      </section>
      <section><form><h2>Toda manhã</h2>${cartoes(3)}${cartoes(3)}</form></section>
      <section id="tarde" style="padding: 0"></section>
    </main>
    <footer style="height: 200px; background: #333333">Rua do Sol, 10</footer>
  </div></div>
  <script>
    const { body } = document
    const topo = document.querySelector('header')
    addEventListener('scroll', () => topo.classList.toggle('fixo', scrollY > 80))
    new IntersectionObserver(([{ isIntersecting }]) => {
      if (isIntersecting) tarde.innerHTML = '<div style="height: 450px; padding: 100px 90px"><h2>Encomendas</h2></div>'
    }).observe(tarde)
    setTimeout(() => body.insertAdjacentHTML('beforeend',
      '<div class="aviso"><p>Usamos cookies.</p><a>Aceitar</a></div>'), 2_500)
  </script>${NOMES_TOMADOS}`

/** A page of nothing but web components, with what they show inside them. */
const COMPONENTES = `<title>Móveis</title>${ESTILO}<loja-app></loja-app><script>
  const criar = (nome, html) => customElements.define(nome, class extends HTMLElement {
    connectedCallback() { this.attachShadow({ mode: 'open' }).innerHTML = html }
  })
  criar('loja-heroi', '<div style="height: 720px; background: #cc0000"><h1><slot></slot></h1></div>')
  criar('loja-cartao', '<div style="height: 300px; background: #eeeeee"><h3><slot></slot></h3></div>')
  criar('loja-grade', '<section><h2>Novas</h2><div style="display: grid; grid-template-columns: repeat(4, 1fr)">' +
    '<slot></slot></div></section>')
  criar('loja-app', '<main><loja-heroi>Feitos à mão</loja-heroi><loja-grade>' +
    '<loja-cartao>Mesa</loja-cartao>'.repeat(8) + '</loja-grade></main>')
</script>`

/** A page as page builders write it, where no element says what it is, in a frame that a script would scroll. */
const MONTADA = `<title>Estúdio</title>${ESTILO}
  <div style="position: fixed; inset: 0; overflow: hidden"><div style="display: contents"><div>
  <div style="height: 900px; background: #cc0000"><div><div><p style="font-size: 72px">Marcas</p></div></div></div>
  <div style="height: 500px"><div><div><p style="font-size: 48px; line-height: 60px">Obra</p></div></div>${cartoes(2)}</div>
  <div style="height: 38px">© 2027</div>
  <div style="height: 200px">Fale conosco</div>
</div></div></div>`

/**
 * By path. A path that is in neither this table nor DESVIOS answers 404. The page with the tracker
 * waits for an image that never comes, and has to be told all the same.
 */
const PAGINAS: Record<string, string> = {
  '/embrulhada': EMBRULHADA,
  '/componentes': COMPONENTES,
  '/montada': MONTADA,
  '/sem-estilo': '<h1 style="color: #cc0000">Só texto</h1><p>Sem folha de estilo</p>',
  '/vazia': '<title>Nada</title>',
  '/com-rastreador': '<h1 style="color: #cc0000">Só texto</h1><img src="/nunca-chega" alt="">',
}
/**
 * Each answers with a redirect. The first stays on the site, and its address is expected without
 * "#topo". The other two lead to plain http and to an address in a private network, and both have
 * to end as a site that couldn't be opened.
 */
const DESVIOS: Record<string, string> = {
  '/mudou': 'https://sol.example/sem-estilo#topo',
  '/insegura': 'http://sol.example/montada',
  '/para-dentro': 'https://192.168.0.1/',
}

let pasta: string
let hosts: Hosts
// The hosts have to be up before desviar, which is given the file that describes them.
beforeAll(async () => {
  pasta = await mkdtemp(join(tmpdir(), 'mivo-'))
  usarPastaDeDados(join(pasta, 'dados'))
  await subirCamada(pasta)
  hosts = await servirHosts({
    'sol.example': ({ url = '' }, resposta) => {
      const pagina = PAGINAS[url]
      // Leaves the request without an answer, whether it was made for a page or for the image in
      // one.
      if (url === '/nunca-chega') return
      if (DESVIOS[url]) resposta.writeHead(302, { location: DESVIOS[url] })
      else resposta.writeHead(pagina ? 200 : 404, { 'content-type': 'text/html; charset=utf-8' })
      // The doctype goes before each page, so the pages are laid out in standards mode.
      resposta.end(`<!doctype html>${pagina ?? 'Nada aqui'}`)
    },
  })
  await desviar(hosts.arquivo)
})
// The layer closes before the hosts that it may still be talking to, and the folder goes last. The
// retries are for files that are still held for a moment after closing.
afterAll(async () => {
  await fecharCamada()
  await hosts.fechar()
  await rm(pasta, { recursive: true, force: true, maxRetries: 5 })
})

/**
 * The pixels come as blue, green, red and alpha, so the comparison is turned round: [0, 0, 255]
 * looks for the bytes 255, 0, 0. Alpha is ignored, and a shade that is off by one doesn't count.
 */
function temCor(pixels: Uint8Array, [r, g, b]: readonly [number, number, number]): boolean {
  for (let i = 0; i < pixels.length; i += 4)
    if (pixels[i] === b && pixels[i + 1] === g && pixels[i + 2] === r) return true
  return false
}

/**
 * Visits one path and answers either the reason for a refusal or what was read, so that both kinds
 * fit into one table of results. The picture is checked in here, as it is too large to compare
 * there.
 */
async function ver(caminho: string) {
  const visita = await visitar(`sol.example${caminho}`, 8_000)
  if (!visita.ok) return visita.motivo
  const { url, esqueleto, print } = visita
  // Pure blue is the colour of the cookie notice, which appears after 2.5 seconds and mustn't be
  // in the picture. Links without a style are #0000ee and so don't set this off.
  expect([print.largura, print.altura, temCor(print.pixels, [0, 0, 255])]).toEqual([1280, 900, false])
  return { url, esqueleto }
}

test('a site is told as a visitor sees it, whatever it is built with', { timeout: 120_000 }, async () => {
  // The two added at the end are in neither table: one answers 404, the other never answers.
  const caminhos = [...Object.keys(PAGINAS), ...Object.keys(DESVIOS), '/sumiu', '/nunca-chega']
  // The visits run at the same time, so one that hangs doesn't hold up the rest, and none may
  // disturb another.
  const vistas = await Promise.all(caminhos.map(async caminho => [caminho, await ver(caminho)]))
  // Shared by the plain page and by the address that redirects to it, which has to be told under
  // its final address.
  const semEstilo = {
    url: 'https://sol.example/sem-estilo',
    esqueleto: expect.stringContaining('  1. <body> · faixa baixa · título h1: "Só texto"'),
  }
  // The heights are told against a window of 900px. The third section has 200 of padding, 40 of
  // heading and two rows of 320, so 880 and "1.0 tela(s)"; 450 is half a screen, and the hero of
  // 720 is nearly one. The 1100px are 1280 less 90 on either side. The gap of 748 runs from the
  // end of the h1, at 80 + 100 + 24 + 128 = 332, to the next h2, at 980 + 100 = 1080.
  expect(Object.fromEntries(vistas)).toEqual({
    '/embrulhada': {
      url: 'https://sol.example/embrulhada',
      esqueleto: `ESQUELETO DE https://sol.example/embrulhada
título da página: "Padaria Sol"

seções, na ordem:
  1. <header> · faixa baixa
  2. <section> · 1.0 tela(s) de altura · imagem/gradiente ocupando o fundo · título h1: "Pão quente"
  3. <section> · 1.0 tela(s) de altura · 3 colunas · 6 blocos repetidos (cartões) · título h2: "Toda manhã"
  4. <section> · meia tela de altura · título h2: "Encomendas"
  5. <footer> · faixa baixa

medidas:
  - miolo de 1100px numa janela de 1280px
  - escala tipográfica (px): 64, 40, 19, 16
  - fontes: Sol Serif
  - cores mais usadas: #ffffff, #333333, #222222, #0000ee
  - respiro entre seções (px): 156, 748, 432
  - raio de canto predominante: 12px
  - navegação: 3 itens, grudada no topo`,
    },
    '/componentes': {
      url: 'https://sol.example/componentes',
      esqueleto: expect.stringContaining(`
  1. <loja-heroi> · quase uma tela de altura · título h1: "Feitos à mão"
  2. <loja-grade> · quase uma tela de altura · 4 colunas · 8 blocos repetidos (cartões) · título h2: "Novas"
`),
    },
    '/montada': {
      url: 'https://sol.example/montada',
      esqueleto: expect.stringContaining(`
  1. <div> · 1.0 tela(s) de altura · rótulo: "Marcas"
  2. <div> · meia tela de altura · 2 colunas · 2 blocos repetidos (cartões) · rótulo: "Obra"
  3. <div> · faixa baixa
`),
    },
    '/sem-estilo': semEstilo,
    '/mudou': semEstilo,
    '/com-rastreador': {
      url: 'https://sol.example/com-rastreador',
      esqueleto: expect.stringContaining('título h1: "Só texto"'),
    },
    '/vazia': 'o site abriu mas não deu para ler nada dele',
    '/insegura': 'não consegui abrir este site',
    '/para-dentro': 'não consegui abrir este site',
    '/sumiu': 'não consegui abrir este site',
    '/nunca-chega': 'o site demorou demais para abrir',
  })
})
