/*
 * Runs the references through their whole life on a real disk: kept, listed, sent with a request,
 * replaced and removed. The pictures are made by sharp on the spot, and sharp also measures what
 * comes out, so sizes and formats are those of real files. Each test begins with a project folder
 * of its own, while the cache of thumbnails in the module lives on between tests.
 */
import { mkdir, readdir, readFile, utimes, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import sharp from 'sharp'
import { beforeEach, expect, test } from 'vitest'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { esqueletosParaOTurno, guardar, guardarLink, listar, paraOTurno, remover } from './referencias'

let projeto: string
let pasta: string
// The folder for references is named but not created. Tests that put files in by hand make it
// first, and listing without it has to give an empty list.
beforeEach(async () => {
  projeto = await pastaDoTeste()
  pasta = join(projeto, 'mivo essentials', 'referencias')
})

const figura = (width: number, height: number, background = '#c63') =>
  sharp({ create: { width, height, channels: 3, background } })

/**
 * Takes raw bytes or base64 and answers in the form "webp 320x240".
 */
const medidas = async (bytes: Uint8Array | string) => {
  const dados = typeof bytes === 'string' ? Buffer.from(bytes, 'base64') : bytes
  const { format, width, height } = await sharp(dados).metadata()
  return `${format} ${width}x${height}`
}

const nomes = async () => (await listar(projeto)).map(({ nome }) => nome)

test('pictures of any kind are kept as WebP, no larger than needed, and told with a picture for their tile', async () => {
  // Orientation 6 means a quarter turn when shown, so these 400x100 pixels have to be kept as
  // 100x400.
  const deitada = await figura(400, 100).jpeg().withMetadata({ orientation: 6 }).toBuffer()
  // The names cover paths with either slash, a leading dot, an extension in capitals, and a name
  // of which nothing can be kept, which gets "arquivo-" and eight characters instead.
  const enviadas: [string, Buffer][] = [
    ['../../foto final (1).JPG', deitada],
    ['C:\\fotos\\.tela.png', await figura(5_000, 1_000).png().toBuffer()],
    ['anima.gif', await figura(10, 10).gif().toBuffer()],
    ['写真.avif', await figura(50, 50).avif().toBuffer()],
  ]
  for (const [nome, bytes] of enviadas)
    expect(await guardar(projeto, nome, bytes)).toMatchObject({ ok: true })

  const listadas = await listar(projeto)
  expect(
    await Promise.all(
      listadas.map(async ({ nome, miniatura, bytes }) => {
        const guardada = await readFile(join(pasta, nome))
        // The size told is that of the WebP on disk, not of what was sent.
        expect(bytes).toBe(guardada.length)
        // The thumbnail is a data URL; its base64 begins after the comma. It measures 320x240 even
        // for a 10x10 picture, which is itself kept at its own size.
        return [nome, await medidas(guardada), await medidas(miniatura.split(',')[1]!)]
      }),
    ),
  ).toEqual([
    ['anima.webp', 'webp 10x10', 'webp 320x240'],
    [expect.stringMatching(/^arquivo-\w{8}\.webp$/), 'webp 50x50', 'webp 320x240'],
    ['foto-final-1-.webp', 'webp 100x400', 'webp 320x240'],
    ['tela.webp', 'webp 2000x400', 'webp 320x240'],
  ])
  const doPedido = await paraOTurno(projeto)
  expect(doPedido.map(({ nome }) => nome)).toEqual(listadas.map(({ nome }) => nome))
  // The fourth by name is tela.webp, kept as 2000x400. Fitting it into 1200 scales it by 0.6, to
  // 1200x240.
  expect(await medidas(doPedido[3]!.base64)).toBe('webp 1200x240')
})

test('what is refused says why, and leaves what was there', async () => {
  const png = await figura(8, 8).png().toBuffer()
  // Padded with zeros to exactly 14,000,000 bytes, which is still accepted; one more byte is
  // refused below.
  const grande = Buffer.concat([png, Buffer.alloc(14_000_000 - png.length)])
  expect(await guardar(projeto, 'a.png', grande)).toEqual({ ok: true, nome: 'a.webp' })
  const antes = await readFile(join(pasta, 'a.webp'))

  // Most of these aim at a.png, whose place is the a.webp that already exists, so a refusal that
  // came after writing would show. The last picture has a good header but is cut off at 9,000
  // bytes, so it takes decoding its pixels to notice.
  const recusas: [string, Uint8Array, string][] = [
    ['???', png, 'nome de arquivo inválido'],
    ['notas.txt', png, 'referência precisa ser imagem'],
    ['a.png', new Uint8Array(), 'arquivo vazio'],
    ['a.png', Buffer.concat([grande, png.subarray(0, 1)]), 'imagem acima de 14 MB'],
    ['con.png', png, 'contenção negou: reserved-device-name'],
    ['a.png', Buffer.from('não sou uma imagem'), 'isto não abriu como imagem'],
    [
      'a.png',
      (await figura(500, 500).png({ compressionLevel: 0 }).toBuffer()).subarray(0, 9_000),
      'isto não abriu como imagem',
    ],
  ]
  for (const [nome, bytes, motivo] of recusas)
    expect(await guardar(projeto, nome, bytes)).toEqual({ ok: false, motivo })
  // Neither a second file nor a half-written one may be left behind.
  expect(await readdir(pasta)).toEqual(['a.webp'])
  expect(await readFile(join(pasta, 'a.webp'))).toEqual(antes)
})

test('a site is one reference, with what was last measured of it', async () => {
  // Four bytes for each of 64 x 48 pixels.
  const print = { pixels: new Uint8Array(4 * 64 * 48).fill(200), largura: 64, altura: 48 }
  const url = 'https://padaria.example/'
  await guardarLink(projeto, url, print, 'antigo')
  const { nome } = (await guardarLink(projeto, url, print, 'ESQUELETO')) as { nome: string }
  // A site of which nothing was measured is still listed with its address, but has no skeleton to
  // send.
  await guardarLink(projeto, 'https://calada.example/', print, '')
  expect(nome).toMatch(/^link-[\da-f]{16}\.webp$/)
  // Compared as raw text, so the order of the keys and the lack of spaces count too.
  expect(await readFile(join(pasta, nome.replace('.webp', '.json')), 'utf8')).toBe(
    '{"url":"https://padaria.example/","esqueleto":"ESQUELETO"}',
  )
  expect((await listar(projeto)).map(cada => cada.url).sort()).toEqual(['https://calada.example/', url])
  expect(await esqueletosParaOTurno(projeto)).toEqual([{ url, esqueleto: 'ESQUELETO' }])

  expect(await remover(projeto, nome)).toEqual({ ok: true, nome })
  // The picture and the JSON of the other site remain; both files of the removed one are gone.
  expect(await readdir(pasta)).toHaveLength(2)
  expect(await remover(projeto, nome)).toEqual({ ok: false, motivo: 'esta referência já não está lá' })
})

test('twelve go with a request, and what is no picture is neither listed nor sent', async () => {
  expect(await listar(projeto)).toEqual([])
  // A folder with the name of a picture.
  await mkdir(join(pasta, 'pasta.png'), { recursive: true })
  const webp = await figura(4, 4).webp().toBuffer()
  // Thirteen files, r10 to r22, one more than a request takes.
  for (let i = 10; i < 23; i++) await writeFile(join(pasta, `r${i}.webp`), webp)
  // The url is a number, so the whole file is rejected and the picture is listed as one without an
  // address.
  await writeFile(join(pasta, 'r10.json'), '{"url":7,"esqueleto":"x"}')
  await writeFile(join(pasta, 'r22.json'), '{"url":"https://a.example/","esqueleto":"x"}')
  // Sorts before r10, yet mustn't use up one of the twelve places.
  await writeFile(join(pasta, 'quebrada.webp'), 'x')
  const listadas = await listar(projeto)
  expect(listadas.map(({ nome, url }) => url ?? nome)).toEqual([
    ...Array.from({ length: 12 }, (_, i) => `r${i + 10}.webp`),
    'https://a.example/',
  ])
  expect((await paraOTurno(projeto)).map(({ nome }) => nome)).toEqual(
    listadas.slice(0, 12).map(({ nome }) => nome),
  )
  // The data beside r10 is invalid, and r22 is the thirteenth, so its valid skeleton stays behind
  // with its picture.
  expect(await esqueletosParaOTurno(projeto)).toEqual([])
})

test('a picture is looked into anew only when its file has changed', async () => {
  await mkdir(pasta, { recursive: true })
  const arquivo = join(pasta, 'Posta à mão.png')
  const png = await figura(4, 4).png().toBuffer()
  // Sets the modification time by hand, since size and time together decide whether a thumbnail is
  // made again.
  const por = async (bytes: Buffer, quando: number) => {
    await writeFile(arquivo, bytes)
    await utimes(arquivo, quando, quando)
  }
  await por(png, 1_000)
  expect(await nomes()).toEqual(['Posta à mão.png'])
  // Zeros of the same length: with the same time the change goes unnoticed, and with a later one
  // the file is found to be no picture.
  const quebrada = Buffer.alloc(png.length)
  await por(quebrada, 1_000)
  expect(await nomes()).toEqual(['Posta à mão.png'])
  await por(quebrada, 2_000)
  expect(await nomes()).toEqual([])

  // Found under its exact name, with spaces and accent, although it no longer opens as a picture.
  expect(await remover(projeto, 'Posta à mão.png')).toEqual({ ok: true, nome: 'Posta à mão.png' })
  expect(await remover(projeto, '../../../')).toEqual({ ok: false, motivo: 'nome inválido' })
})
