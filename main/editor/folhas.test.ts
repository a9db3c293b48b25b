/*
 * Writes small sheets into a folder of its own and compares the styles read for a page that links
 * to them.
 */
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { pastaDoTeste } from '../../test/pasta'
import { estilosDe } from './folhas'

test('a page has the looks that its sheets give it on a screen, in their order', async () => {
  const raiz = await pastaDoTeste()
  // Each sheet contains its own name, so the result tells which files were read.
  for (const nome of ['a b', 'c', 'papel']) await writeFile(join(raiz, `${nome}.css`), nome)
  const html = `<link rel="stylesheet" href="/a%20b.css?v=2"><style>estilo</style><link rel=icon href=/c.css>
    <link rel="stylesheet" href="/papel.css" media="print"><link rel="stylesheet" href="https://a.com/c.css">
    <body><link rel="alternate STYLESHEET" href="../c.css">`
  // The page lies in `blog`, so `../c.css` leads to `c.css` at the root. The icon's link names the
  // same file but doesn't count as a sheet.
  expect(await estilosDe(raiz, { pagina: 'blog/x.html', html })).toEqual(['a b', 'estilo', 'c'])
})
