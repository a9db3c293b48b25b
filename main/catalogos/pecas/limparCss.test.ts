import { expect, test } from 'vitest'
import { limparCss } from './limparCss'

test('honest styles stay as they are', () => {
  const css = `/* From Uiverse.io by jane - see https://uiverse.io */
.md\\:w-1\\/2:not(.x) { content: "\\201C //"; scroll-behavior: smooth }
.b { background: url("data:image/svg+xml;utf8,<svg fill='%23fff'/>"), url( img/a.png ) }`
  expect(limparCss(`\n${css.replaceAll('\n', '\r\n')}\n`)).toBe(css)
})

test.each([
  ['@import url(https://x.test/css2?family=Inter:wght@400;700&display=swap);\n.b{c:d}', '.b{c:d}'],
  ['@IMPORT "a;b.css" screen; .b{c:d}', '.b{c:d}'],
  ['@import url(//x.test/a.css)', ''],
  ['b{c:URL( "https://x.test/a.png" ) no-repeat}', 'b{c:none no-repeat}'],
  ['b{c:url(//x.test/a\\).png),url(a.png)}', 'b{c:none,url(a.png)}'],
  ['b{behavior:url(a.htc);-moz-binding:url(a.xml)}', 'b{x-behavior:url(a.htc);x-binding:url(a.xml)}'],
  ['b{c:expression(d)}', 'b{c:nada(d)}'],
  // The same with escapes, and addresses that lead elsewhere only from some pages.
  ['b{c:\\75 rl(//x.test)}', 'b{c:nada(//x.test)}'],
  ['b{c:url(\\2f\\2f x.test)}', 'b{c:none}'],
  ['b{c:url("ht\\\ntps://x.test")}', 'b{c:none}'],
  ['b{c:url(https:x.test)}', 'b{c:none}'],
  ['b{c:url(\\\\\\\\x.test)}', 'b{c:none}'],
  ['b{c:image-set("//x.test" 1x)}', 'b{c:nada("//x.test" 1x)}'],
  // What would join to an address, or turn out to be one, once something between is removed.
  ['b{c:u@import;rl(//x.test)}', 'b{c:u rl(//x.test)}'],
  ['</st}yle>', '</st yle>'],
  ['b{c:#url(/*) "*/) url(//x.test) "}', 'b{c:nada(/*) "*/) none "}\n}'],
  ['<!--url(/*) "*/) url(//x.test) "', '<!nada(/*) "*/) none "'],
  ['b{c:d}</STYLE><script>', 'b{c:d}<\\/STYLE><script>'],
  // What is left open would take in the rules that follow in the site's own sheet.
  ['b{c:calc(1px', 'b{c:calc(1px\n)}'],
  ['b{c:d}} i{c:d', 'b{c:d}  i{c:d\n}'],
  ['b{c:d} /* e', 'b{c:d}'],
])('%j becomes %j', (css, limpo) => {
  expect(limparCss(css)).toBe(limpo)
})
