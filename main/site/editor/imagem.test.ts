/*
 * Puts a few files into the test's folder, with the site one level below it, and asks for them by
 * addresses that a page might use. The two copies of one picture differ in content, so the decoded
 * data URL tells which root was looked in first.
 */
import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { imagemDoProjeto } from './imagem'

test('a picture of the site is found as its server finds it', async () => {
  const raiz = await pastaDoTeste()
  // The oversized picture is one byte above MAX_BYTES, the smallest size that is refused.
  const ARQUIVOS: Record<string, string | Buffer> = {
    'site/public/img/foto.JPG': 'public',
    'site/img/foto.JPG': 'raiz',
    'site/pão de mel.svg': 'pão',
    'site/100%25.png': 'como está',
    'site/src/a.webp': 'src',
    'site/grande.png': Buffer.alloc(8 * 1024 * 1024 + 1),
    'site/.git/a.png': 'segredo',
    'site/leia.txt': 'segredo',
    'fora.png': 'segredo',
  }
  for (const [rel, conteudo] of Object.entries(ARQUIVOS)) {
    await mkdir(join(raiz, rel, '..'), { recursive: true })
    await writeFile(join(raiz, rel), conteudo)
  }
  const achar = async (src: string, pagina = 'index.html') => {
    const achada = await imagemDoProjeto(join(raiz, 'site'), pagina, src)
    const [tipo, dados] = achada?.dataUrl.split(';base64,') ?? []
    return tipo && `${tipo} ${Buffer.from(dados!, 'base64')}`
  }

  expect(await achar(' /img/foto.JPG?v=2 ')).toBe('data:image/jpeg public')
  expect(await achar('p%C3%A3o%20de%20mel.svg#a')).toBe('data:image/svg+xml pão')
  // The name as written is tried before the decoded one, so the file called 100%25.png is found
  // without looking for 100%.png.
  expect(await achar('100%25.png')).toBe('data:image/png como está')
  expect(await achar('../../img/foto.JPG', 'blog/2026/x.html')).toBe('data:image/jpeg public')
  expect(await achar('a.webp')).toBe('data:image/webp src')
  // The address stands in both lists so that a failure names it.
  for (const src of [
    ...['', 'falta.png', 'img', 'leia.txt', 'grande.png', '../fora.png', '%2e%2e/fora.png', '.git/a.png'],
    ...['https://a.com/img/foto.JPG', '//img/foto.JPG', 'DATA:image/png;base64,AA.png', 'blob:a.png'],
  ])
    expect([src, await achar(src)]).toEqual([src, undefined])
})
