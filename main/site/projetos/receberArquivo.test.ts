/*
 * Sends files into a real project folder under the system's temporary directory and looks at what
 * then lies on the disk. The tests go through `enviar`, except the one that hands `porNoSite` a
 * site that has gone. One folder serves them all, so what one test writes is still there for the
 * next. The module's memory of original names lasts just as long, which is why tests that count on
 * a free name must pick one not used before.
 */
import { watch } from 'node:fs'
import { mkdir, mkdtemp, readFile, realpath, rm, stat, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import sharp from 'sharp'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { COMO_TER_JPEG } from '../../../shared/heic'
import { porNoSite, receberArquivo } from './receberArquivo'

let projeto: string
let realRoot: string
beforeAll(async () => {
  // The temporary folder can lie behind a link, as on a Mac. `realpath` resolves it, so that
  // `realRoot` is a canonical path.
  projeto = await realpath(await mkdtemp(join(tmpdir(), 'mivo-envio-')))
  realRoot = join(projeto, 'Loja - Copy')
  await mkdir(join(realRoot, '.git'), { recursive: true })
})
afterAll(() => rm(projeto, { recursive: true }))

/**
 * Stands in for the page and the site's queue: the bytes travel as base64, and the writing step
 * runs at once, without waiting for others. The default text "olá" is 4 bytes in UTF-8, the size
 * that the first test expects.
 */
const enviar = (nome: string, pasta = '', bytes: Buffer = Buffer.from('olá'), original?: boolean) =>
  receberArquivo(realRoot, { nome, pasta, dados: bytes.toString('base64'), original }, passo => passo())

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

test('a photograph goes into a page as a light WebP file, without the place where it was taken', async () => {
  // Every pixel another colour: no format makes much less of it.
  const ruido = sharp({
    create: {
      ...{ width: 1_700, height: 600, channels: 3, background: '#000' },
      noise: { type: 'gaussian', mean: 128, sigma: 60 },
    },
  })
  // IFD3 is the part of EXIF that holds the GPS fields, so this picture tells a latitude.
  const camera = await ruido
    .withExif({ IFD3: { GPSLatitude: '23/1 33/1 0/1' } })
    .jpeg({ quality: 90 })
    .toBuffer()
  expect(await enviar('IMG_2041.JPG', 'img', camera)).toMatchObject({
    ok: true,
    caminho: 'img/IMG_2041.webp',
  })
  const posta = await readFile(join(realRoot, 'img/IMG_2041.webp'))
  expect(posta.length).toBeLessThan(400 * 1024)
  const { format, exif } = await sharp(posta).metadata()
  expect({ format, exif }).toEqual({ format: 'webp', exif: undefined })

  // With `original` set the photograph skips the conversion: same bytes, same name, even the
  // capitals of the extension.
  expect(await enviar('IMG_2041.JPG', 'fotos', camera, true)).toMatchObject({ caminho: 'fotos/IMG_2041.JPG' })
  expect(await readFile(join(realRoot, 'fotos/IMG_2041.JPG'))).toEqual(camera)
})

test('small pictures and those that move go in as they are, unless they tell where they were taken', async () => {
  const pequena = sharp({ create: { width: 40, height: 30, channels: 3, background: '#c63' } })
  const quadros = await sharp(
    [await pequena.png().toBuffer(), await pequena.clone().negate().png().toBuffer()],
    {
      join: { animated: true },
    },
  )
    .webp()
    .toBuffer()
  const comLugar = await pequena
    .clone()
    .withExif({ IFD3: { GPSLatitude: '23/1 33/1 0/1' } })
    .jpeg()
    .toBuffer()
  // "logo.png" and "porta.jpg" both measure 40 by 30 pixels. The second carries a latitude, and
  // for that it becomes WebP in spite of its size.
  const casos: [string, Buffer, string][] = [
    ['logo.png', await pequena.png().toBuffer(), 'img/logo.png'],
    ['gira.webp', Buffer.concat([quadros, Buffer.alloc(300 * 1024)]), 'img/gira.webp'],
    ['porta.jpg', comLugar, 'img/porta.webp'],
  ]
  for (const [nome, bytes, caminho] of casos)
    expect(await enviar(nome, 'img', bytes)).toMatchObject({ ok: true, caminho })
})

test('nothing of a file is in the site before it is whole', async () => {
  // The watcher sees the working copy but not the essentials folder beside it, where the bytes are
  // first written. A partial file inside the site would add a second name to this set.
  const vistos = new Set<string | null>()
  const vigia = watch(realRoot, (_, nome) => vistos.add(nome))
  await enviar('nova.png')
  // File events arrive some time after the write, so the watcher may not be closed before the
  // first has come.
  await expect.poll(() => vistos.size).toBeGreaterThan(0)
  vigia.close()
  expect([...vistos]).toEqual(['nova.png'])
})

test('a file takes the place of one of its own name, not of one that only comes out the same', async () => {
  const caminhos = []
  // The second name also becomes "avo.jpg", but that place is remembered as "avó.jpg", so the
  // search goes on to "avo-2.jpg". The third matches what is remembered and overwrites the first.
  for (const nome of ['avó.jpg', 'avô.jpg', 'avó.jpg']) {
    const enviado = await enviar(nome, 'familia')
    caminhos.push(enviado.ok && enviado.caminho)
  }
  expect(caminhos).toEqual(['familia/avo.jpg', 'familia/avo-2.jpg', 'familia/avo.jpg'])

  // A file from an earlier run of the application: nobody knows any longer what it was called at first.
  await writeFile(join(realRoot, 'maca.jpg'), 'da pessoa')
  // Without a remembered name the file counts as called what it is called on the disk, "maca.jpg".
  // That differs from "maçã.jpg", which moves on to number 2, and equals the next one, which
  // replaces it.
  expect(await enviar('maçã.jpg', '')).toMatchObject({ caminho: 'maca-2.jpg' })
  expect(await enviar('maca.jpg', '')).toMatchObject({ caminho: 'maca.jpg' })
})

test('a file that comes when the site has gone doesn’t make it anew', async () => {
  const sumido = join(projeto, 'outra')
  const copia = join(sumido, 'Outra - Copy')
  await expect(porNoSite(copia, join(copia, 'a.webp'), Buffer.from('olá'))).rejects.toThrow('ENOENT')
  // The project folder itself must still be missing: a recursive `mkdir` on the way would have
  // brought it back.
  await expect(stat(sumido)).rejects.toThrow('ENOENT')
})

test.each<[string, string, Buffer | undefined, string]>([
  ['...', '', undefined, 'nome de arquivo inválido'],
  ['pagina.html', '', undefined, '.html não é um tipo aceito'],
  ['leia', '', undefined, 'sem extensão não é um tipo aceito'],
  ['a.png', '../fora', undefined, 'contenção negou: escapes-root'],
  ['a.png', '.git', undefined, 'contenção negou: denied-subtree'],
  ['a.png', '', Buffer.alloc(0), 'arquivo vazio'],
  ['IMG_1.HEIC', 'fotos', undefined, COMO_TER_JPEG],
  ['a.png', '', Buffer.alloc(14_000_001), 'arquivo acima de 14 MB'],
])('%j for %j is refused', async (nome, pasta, bytes, motivo) => {
  // An `undefined` for the bytes falls back to "olá". That is no picture, so the HEIC case ends in
  // the advice on getting a JPEG.
  expect(await enviar(nome, pasta, bytes)).toEqual({ ok: false, motivo })
})
