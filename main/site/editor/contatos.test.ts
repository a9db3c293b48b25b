/*
 * Builds small sites on disk and compares everything that `contatosDoSite` finds in them, so an
 * address too many fails just as a missing one does.
 */
import { mkdir, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { expect, test } from 'vitest'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import type { ProjectRecord } from '../projetos/projeto'
import { contatosDoSite } from './contatos'

/**
 * Takes the files by their paths in the site and makes folders as needed. The record names no
 * `entrada`, so `index.html` counts as the first page.
 */
async function contatosEm(arquivos: Readonly<Record<string, string>>) {
  const realRoot = await pastaDoTeste()
  for (const [rel, texto] of Object.entries(arquivos)) {
    await mkdir(dirname(join(realRoot, rel)), { recursive: true })
    await writeFile(join(realRoot, rel), texto)
  }
  return contatosDoSite({ realRoot } as ProjectRecord)
}

const MAPA = 'https://www.google.com/maps'

test.each<[string, Record<string, string>, Awaited<ReturnType<typeof contatosDoSite>>]>([
  [
    'the links of any page, however they write an address',
    {
      'index.html': `<iframe src="${MAPA}/embed?pb=!1m18!2d-51.16!3d-23.31!1s0x94:0x1!2sRua%20Sergipe%2C%20840!5e0"></iframe>`,
      'sobre/index.html':
        '<a href="https://api.whatsapp.com/send?text=Oi&amp;phone=%2B55 (43) 99123-8888">1</a><a href="tel:43 3321-4455">2</a>',
      'rodape.php': '<a href="mailto:oi@padaria.com.br?subject=Oi">3</a>',
    },
    {
      whatsapp: 'https://wa.me/5543991238888',
      telefone: 'tel:4333214455',
      email: 'mailto:oi@padaria.com.br',
      mapa: `${MAPA}/search/?api=1&query=Rua%20Sergipe%2C%20840`,
    },
  ],
  [
    'the components of an application, and the data that they use',
    {
      'src/Zap.tsx': `const link = \`https://wa.me/\${LOJA.zap}?text=Oi\``,
      'src/loja.ts': "export const LOJA = { zap: '5543991238888' }",
      'node_modules/a/index.js': '"mailto:autor@pacote.dev"',
    },
    { whatsapp: 'https://wa.me/5543991238888', telefone: 'tel:+5543991238888' },
  ],
  [
    'the number that most links have, and of equals that of the contact section',
    {
      'a.html': '<a href="tel:4333211111">1</a><a href="mailto:vendas@a.com">2</a>',
      'b.html': '<a href="tel:4333212222">1</a><a href="tel:4333212222">1</a>',
      'index.html': '<section id="contato"><a href="mailto:oi@a.com">2</a></section>',
    },
    { telefone: 'tel:4333212222', email: 'mailto:oi@a.com' },
  ],
  [
    'no example, and nothing that is no address of the owner’s',
    {
      'index.html': `<a href="https://wa.me/5500000000000">1</a><a href="tel:+55 (99) 99999-9999">2</a><a href="mailto:contato@exemplo.com.br">3</a>
      <a href="https://wa.me/?text=Veja">4</a><a href="${MAPA}/search/?api=1&amp;query=Rua+do+Exemplo">5</a>`,
    },
    {},
  ],
])('a site can be reached by %s', async (_, arquivos, esperado) => {
  expect(await contatosEm(arquivos)).toEqual(esperado)
})
