// Cleans what strangers have written, before it is drawn in this page or copied into a client's site. It
// keeps its look, its drawings and its fields; nothing in it can run, send anything, lead elsewhere or ask an
// address for anything. The browser reads the markup first: a pattern over the text could be passed by
// whoever writes it oddly enough.
import criarLimpador, { type Config } from 'dompurify'

/** Addresses that ask nobody: parts of the same document, and pictures written out in the address. */
const DE_DENTRO = /^\s*(#|data:image\/)/i

const PODE: Config = {
  USE_PROFILES: { html: true, svg: true, svgFilters: true },
  // Drawings that move by themselves or repeat a part of themselves; and the author's credit, which often stands in a comment.
  ADD_TAGS: ['use', 'animate', '#comment'],
  ADD_ATTR: ['from', 'to', 'calcmode'],
  FORBID_TAGS: ['style', 'audio', 'video', 'source', 'track', 'template', 'map'],
  FORBID_ATTR: [
    ...['action', 'method', 'enctype', 'background', 'cite', 'download', 'poster', 'srcset', 'usemap'],
    // These could lay something over the whole window.
    ...['popover', 'popovertarget', 'popovertargetaction', 'command', 'commandfor'],
  ],
  // This would remove the name of every field that is called like a property of the page, and leave its label
  // without a field.
  SANITIZE_DOM: false,
  // Otherwise the browser would move what comes before the first element.
  FORCE_BODY: true,
}

const limpador = criarLimpador(window)

limpador.addHook('uponSanitizeAttribute', (elemento, atributo) => {
  const { attrName, attrValue } = atributo
  // The addresses in a style are checked one by one, in `limparEstilo`.
  if (attrName === 'style') return
  const endereco = /^(src|(xlink:)?href)$/.test(attrName)
  if (endereco ? DE_DENTRO.test(attrValue) : soDeDentro(attrValue)) return
  // A link without an address wouldn't look like one.
  if (endereco && elemento.localName === 'a') atributo.attrValue = '#'
  else atributo.keepAttr = false
})

limpador.addHook('afterSanitizeAttributes', elemento => {
  if (elemento.hasAttribute('style')) limparEstilo((elemento as HTMLElement).style)
})

export const limparParaVer = (markup: string): DocumentFragment =>
  limpador.sanitize(markup, { ...PODE, RETURN_DOM_FRAGMENT: true })!

export const limparParaCopiar = (markup: string): string => limpador.sanitize(markup, PODE)

/** The functions with which a style asks an address for something. */
const PEDIDO = /\b(url|src|image|image-set|cross-fade)\(/i
const PEDIDO_DE_DENTRO = /\burl\(\s*["']?\s*(#|data:image\/)/gi

/** A style with its escapes resolved, in which letters are written as numbers. */
const semEscapes = (estilo: string) =>
  estilo.replace(/\\(?:([\da-f]{1,6})(?:\r\n|\s)?|(.))/gi, (_, numero: string | undefined, letra: string) =>
    numero ? String.fromCodePoint(Math.min(Number.parseInt(numero, 16), 0x10ffff)) : letra,
  )

const soDeDentro = (estilo: string) => !PEDIDO.test(semEscapes(estilo).replace(PEDIDO_DE_DENTRO, ''))

function limparEstilo(estilo: CSSStyleDeclaration): void {
  if (soDeDentro(estilo.cssText)) return
  for (const nome of [...estilo]) {
    const valor = estilo.getPropertyValue(nome)
    // A value that depends on a variable can't be judged by itself, and is removed.
    if (!valor || !soDeDentro(valor)) estilo.removeProperty(nome)
  }
}
