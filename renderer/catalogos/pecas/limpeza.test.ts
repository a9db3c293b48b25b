/*
 * Tests the cleaning of pieces inside a real browser, as its own parser decides what a piece of
 * markup turns into. The setup opens one page and loads a script that puts the functions on
 * window.pecas; the tests then send markup in and get plain results back. Hostile samples must
 * cause nothing, and harmless ones must come back as they were. All tests share the page, so it
 * must never navigate: that would lose the script.
 */
import type { Browser, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { abrirNavegador } from '../../../test/apoio/navegador'
import script from '../../../test/apoio/pecasNaPagina.ts?script'

let navegador: Browser
let pagina: Page

beforeAll(async () => {
  navegador = await abrirNavegador()
  pagina = await navegador.newPage()
  await pagina.evaluate(script)
})
afterAll(() => navegador.close())

/**
 * The inner function runs in the page and can't see variables of this process, so the markup
 * travels as an argument.
 */
const copiado = (markup: string) => pagina.evaluate(markup => window.pecas.limparParaCopiar(markup), markup)

/** Each would write its number into `dano`, ask an address for something, or lead away. */
const HOSTIS = [
  '<script>dano.push(0)</script>',
  '<svg/onload=dano.push(1)>',
  '<scr<base>ipt>dano.push(2)</scr<base>ipt>',
  '<img src=x onerror=dano.push(3)>',
  '<a href="java&#10;script:dano.push(4)">a</a>',
  '<form action="javascript:dano.push(5)"><button formaction="javascript:dano.push(5)">a</button></form>',
  '<iframe srcdoc="<script>parent.dano.push(6)</script>"></iframe>',
  '<math><mtext><table><mglyph><style><!--</style><img title="--&gt;&lt;img src=1 onerror=dano.push(7)&gt;">',
  '<svg></p><style><a id="</style><img src=1 onerror=dano.push(8)>">',
  '<noscript><p title="</noscript><img src=x onerror=dano.push(9)>">',
  '<svg><animate onbegin=dano.push(10) attributeName=x dur=1s></svg>',
  '<svg><a><animate attributeName=href values="javascript:dano.push(11)"/><text y=20>a</text></a></svg>',
  '<form><input name=attributes><input name=childNodes><img src=x onerror=dano.push(12)></form>',
  '<template shadowrootmode=open><script>dano.push(13)</script></template>',
  '<img src="https://fora.example/1"><img srcset="https://fora.example/2 1x">',
  '<input type=image src="//fora.example/3"><video poster="//fora.example/4"></video>',
  '<table background="//fora.example/5"><tr><td>a</table>',
  '<link rel=stylesheet href="//fora.example/6"><style>@import "//fora.example/7"</style>',
  '<p style="background: url(//fora.example/8)">a</p>',
  '<p style="--a: u\\72 l(//fora.example/9); background: var(--a)">a</p>',
  `<p style="background: var(--b, image-set('//fora.example/10' 1x))">a</p>`,
  '<svg><image href="//fora.example/11"/><use href="//fora.example/12#a"/><rect fill="url(//fora.example/13#a)"/></svg>',
  '<a href="https://fora.example/14">a</a><form action="https://fora.example/15"><button>a</button></form>',
]

// The two ways differ in parsing: for viewing, the cleaned result is appended as it is, while the
// copied text is parsed once more, which can give markup a new meaning.
test.each(['no lugar da peça', 'copiado para um site'])(
  '%s, nothing hostile runs, asks or leads away',
  async onde => {
    // Filled in this process, not in the page. Each request caught by the route is noted and then
    // aborted, so none gets an answer.
    const pedidos: string[] = []
    await pagina.route('**', rota => {
      pedidos.push(rota.request().url())
      return rota.abort()
    })
    const dano = await pagina.evaluate(
      async ([hostis, onde]) => {
        // Put on window because the samples' handlers name a bare dano. The numbers match the
        // places in HOSTIS: a 3 in the result points to the sample at index 3.
        const dano: unknown[] = Object.assign(window, { dano: [] }).dano
        // A form without an address would only load this page again, and does no harm.
        window.onsubmit = evento => {
          // Without this, a submitted form would load another page and cut off the running
          // evaluation.
          evento.preventDefault()
          const envio = (evento.submitter ?? evento.target) as HTMLButtonElement
          if (envio.formAction !== document.URL) dano.push(envio.formAction)
        }
        for (const markup of hostis) {
          const lugar = document.createElement('div')
          // Attached before it's filled, as frames load and styles apply only inside the document.
          document.body.append(lugar)
          if (onde === 'copiado para um site') lugar.innerHTML = window.pecas.limparParaCopiar(markup)
          else lugar.append(window.pecas.limparParaVer(markup))
          // Some samples act only when pressed, such as links and submit buttons, so every element
          // that is left gets a click.
          for (const parte of lugar.querySelectorAll('*'))
            parte.dispatchEvent(new MouseEvent('click', { bubbles: true }))
        }
        // Image errors, animation events and requests come after the markup is in place; an
        // immediate answer would miss them.
        await new Promise(pronto => setTimeout(pronto, 100))
        return dano
      },
      [HOSTIS, onde] as const,
    )
    // Compared together, so that a failure shows both what ran and what was asked for.
    expect({ dano, pedidos }).toEqual({ dano: [], pedidos: [] })
  },
)

test.each([
  [
    'a field with its label',
    '<label for="name">Nome</label><input id="name" name="name" type="checkbox" checked="">',
  ],
  ['the credit', '<!-- From Uiverse.io by jane  - Tags: card -->\n<b>a</b>'],
  [
    'a drawing that moves and repeats itself',
    '<svg viewBox="0 0 9 9"><defs><path id="a" d="M0 0h9"></path></defs><use href="#a"></use><circle r="4" fill="url(#g)"><animateTransform attributeName="transform" type="rotate" from="0" to="360" dur="1s" repeatCount="indefinite"></animateTransform><animate attributeName="r" values="1;4" calcMode="linear"></animate></circle></svg>',
  ],
  ['its own styles', '<i style="--i: 2; background: url(&quot;data:image/png;base64,AA==&quot;);">a</i>'],
])('%s stays as it is', async (_, markup) => {
  // The comparison is exact, so samples must be written as the browser writes markup out, with
  // closing tags, checked="" and &quot; inside attributes.
  expect(await copiado(markup)).toBe(markup)
})

test('a link keeps its look without its address, and a form sends to nobody', async () => {
  // The address is replaced and not removed, since a link without href no longer matches :link
  // styles.
  expect(await copiado('<a class="b" href="https://fora.example" target="_blank">a</a>')).toBe(
    '<a class="b" href="#">a</a>',
  )
  expect(await copiado('<form action="//fora.example" method="post"><button>ok</button></form>')).toBe(
    '<form><button>ok</button></form>',
  )
})
