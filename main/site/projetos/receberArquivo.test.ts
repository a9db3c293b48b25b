import { watch } from 'node:fs'
import { mkdir, mkdtemp, readFile, realpath, rm, stat, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { porNoSite, receberArquivo } from './receberArquivo'

let projeto: string
let realRoot: string
beforeAll(async () => {
  projeto = await realpath(await mkdtemp(join(tmpdir(), 'mivo-envio-')))
  realRoot = join(projeto, 'Loja - Copy')
  await mkdir(join(realRoot, '.git'), { recursive: true })
})
afterAll(() => rm(projeto, { recursive: true }))

const enviar = (nome: string, pasta = '', bytes: Buffer = Buffer.from('olá')) =>
  receberArquivo(realRoot, { nome, pasta, dados: bytes.toString('base64') })

test.each([
  ['../../Foto da Fachada.JPG', '', 'Foto-da-Fachada.JPG'],
  ['C:\\fotos\\pão.png', 'public/img', 'public/img/pao.png'],
  ['.-logo.svg', ' ', 'logo.svg'],
  ['写真.jpg', 'fotos', 'fotos/arquivo-9c3250ff.jpg'],
  [`${'x'.repeat(150)}.png`, '', `${'x'.repeat(116)}.png`],
])('%j sent to %j lies in the site as %s', async (nome, pasta, caminho) => {
  expect(await enviar(nome, pasta)).toEqual({ ok: true, caminho, bytes: 4 })
  expect(await readFile(join(realRoot, caminho), 'utf8')).toBe('olá')
})

test('nothing of a file is in the site before it is whole', async () => {
  const vistos = new Set<string | null>()
  const vigia = watch(realRoot, (_, nome) => vistos.add(nome))
  await enviar('nova.png')
  await expect.poll(() => vistos.size).toBeGreaterThan(0)
  vigia.close()
  expect([...vistos]).toEqual(['nova.png'])
})

test('a file takes the place of one of its own name, not of one that only comes out the same', async () => {
  const caminhos = []
  for (const nome of ['avó.jpg', 'avô.jpg', 'avó.jpg']) {
    const enviado = await enviar(nome, 'familia')
    caminhos.push(enviado.ok && enviado.caminho)
  }
  expect(caminhos).toEqual(['familia/avo.jpg', 'familia/avo-2.jpg', 'familia/avo.jpg'])

  // A file from an earlier run of the application: nobody knows any longer what it was called at first.
  await writeFile(join(realRoot, 'maca.jpg'), 'da pessoa')
  expect(await enviar('maçã.jpg', '')).toMatchObject({ caminho: 'maca-2.jpg' })
  expect(await enviar('maca.jpg', '')).toMatchObject({ caminho: 'maca.jpg' })
})

test('a file that comes when the site has gone doesn’t make it anew', async () => {
  const sumido = join(projeto, 'outra')
  const copia = join(sumido, 'Outra - Copy')
  await expect(porNoSite(copia, join(copia, 'a.webp'), Buffer.from('olá'))).rejects.toThrow('ENOENT')
  await expect(stat(sumido)).rejects.toThrow('ENOENT')
})

test.each<[string, string, Buffer | undefined, string]>([
  ['...', '', undefined, 'nome de arquivo inválido'],
  ['pagina.html', '', undefined, '.html não é um tipo aceito'],
  ['leia', '', undefined, 'sem extensão não é um tipo aceito'],
  ['a.png', '../fora', undefined, 'contenção negou: escapes-root'],
  ['a.png', '.git', undefined, 'contenção negou: denied-subtree'],
  ['a.png', '', Buffer.alloc(0), 'arquivo vazio'],
  ['a.png', '', Buffer.alloc(14_000_001), 'arquivo acima de 14 MB'],
])('%j for %j is refused', async (nome, pasta, bytes, motivo) => {
  expect(await enviar(nome, pasta, bytes)).toEqual({ ok: false, motivo })
})
