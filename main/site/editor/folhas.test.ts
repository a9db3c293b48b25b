/*
 * Pages and sheets written to a temporary folder show which styles `estilosDe` collects, and how
 * it rewrites the addresses in them.
 */
import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { estilosDe } from './folhas'

test('a page has the looks that its sheets give it on a screen, in their order', async () => {
  const raiz = await pastaDoTeste()
  // Each sheet holds just its own name, so the result tells which were read and in what order.
  for (const nome of ['a b', 'c', 'papel']) await writeFile(join(raiz, `${nome}.css`), nome)
  const html = `<link rel="stylesheet" href="/a%20b.css?v=2"><style>estilo</style><link rel=icon href=/c.css>
    <link rel="stylesheet" href="/papel.css" media="print"><link rel="stylesheet" href="https://a.com/c.css">
    <body><link rel="alternate STYLESHEET" href="../c.css">`
  expect(await estilosDe(raiz, { pagina: 'blog/x.html', html })).toEqual(['a b', 'estilo', 'c'])
})

test('what a sheet shows is found from anywhere in the site', async () => {
  const raiz = await pastaDoTeste()
  await mkdir(join(raiz, 'css'))
  // Only the relative address changes: from `css/a.css`, `../img/capa` becomes `/img/capa`, and
  // the rest stays.
  const css = (capa: string) => `a { background: url("${capa} 1.webp"), url(/b.webp), url(#c), url(data:,d) }`
  await writeFile(join(raiz, 'css/a.css'), css('../img/capa'))
  const html = '<link rel="stylesheet" href="css/a.css">'
  expect(await estilosDe(raiz, { pagina: 'index.html', html })).toEqual([css('/img/capa')])
})
