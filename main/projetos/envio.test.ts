/*
 * Sends small files into a temporary working copy and checks where they land under their cleaned
 * names, or the exact reason for a refusal.
 */
import { mkdir, mkdtemp, readFile, realpath, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { receberArquivo } from './envio'

let copia: string
beforeAll(async () => {
  copia = await realpath(await mkdtemp(join(tmpdir(), 'mivo-envio-')))
  await mkdir(join(copia, '.git'))
})
afterAll(() => rm(copia, { recursive: true }))

/**
 * The default content has 4 bytes, not 3, because á takes two in UTF-8.
 */
const enviar = (nome: string, pasta = '', bytes: Buffer = Buffer.from('olá')) =>
  receberArquivo(copia, { nome, pasta, dados: bytes.toString('base64') })

// Folders in the name are dropped, with either kind of slash, and a blank destination means the
// root. The long name is cut before its extension: 116 letters and .png make 120 characters.
test.each([
  ['../../Foto da Fachada.JPG', '', 'Foto-da-Fachada.JPG'],
  ['C:\\fotos\\pão.png', 'public/img', 'public/img/p-o.png'],
  ['.-logo.svg', ' ', 'logo.svg'],
  [`${'x'.repeat(150)}.png`, '', `${'x'.repeat(116)}.png`],
])('%j sent to %j lies in the site as %s', async (nome, pasta, caminho) => {
  expect(await enviar(nome, pasta)).toEqual({ ok: true, caminho, bytes: 4 })
  expect(await readFile(join(copia, caminho), 'utf8')).toBe('olá')
})

// Where the bytes are undefined the default content is sent, so only the name or the folder can be
// the reason.
test.each<[string, string, Buffer | undefined, string]>([
  ['...', '', undefined, 'nome de arquivo invalido'],
  ['pagina.html', '', undefined, '.html nao e um tipo aceito'],
  ['leia', '', undefined, 'sem extensao nao e um tipo aceito'],
  ['a.png', '../fora', undefined, 'contencao negou: escapes-root'],
  ['a.png', '.git', undefined, 'contencao negou: denied-subtree'],
  ['a.png', '', Buffer.alloc(0), 'arquivo vazio'],
  ['a.png', '', Buffer.alloc(14_000_001), 'arquivo acima de 14 MB'],
])('%j for %j is refused', async (nome, pasta, bytes, motivo) => {
  expect(await enviar(nome, pasta, bytes)).toEqual({ ok: false, motivo })
})
