/*
 * Runs the whole way from a folder of pictures to WebP files, on real files in a temporary site,
 * with pictures that sharp draws on the spot. The converter is not replaced by anything: it runs
 * as a process of its own, from the built `conversor.js`. Within a test, a second call of
 * `processar` finds the files and the saved list that the first one left, and several tests rest
 * on that. What is checked are the returned records, the logged lines and the files themselves.
 */
import { mkdir, readdir, readFile, rm, symlink, utimes, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import sharp from 'sharp'
import { beforeEach, expect, test } from 'vitest'
import { ligar, pastaDoTeste } from '../../../test/apoio/pasta'
import { markupDe, processarPasta } from './fotos'

let projeto: string
let realRoot: string
let saida: string
beforeEach(async () => {
  projeto = await pastaDoTeste()
  realRoot = join(projeto, 'Loja - Copy')
  // Not made here: `processarPasta` does that, so a test that puts something there first has to
  // make it or run once before.
  saida = join(realRoot, 'public', 'img')
  await mkdir(join(realRoot, 'fotos'), { recursive: true })
})

const cor = (width: number, height: number, background = '#c63') =>
  sharp({ create: { width, height, channels: 3, background } })

const por = (nome: string, bytes: Uint8Array | string) => writeFile(join(realRoot, 'fotos', nome), bytes)

/**
 * `guardar` runs each step at once, and `linhas` is added to refusals as well, which is why they
 * are compared with an empty list.
 */
async function processar(pasta = 'fotos', endereco = '/img/', sinal?: AbortSignal) {
  const linhas: string[] = []
  const guardar = (passo: () => Promise<void>) => passo()
  const onLog = (linha: string) => linhas.push(linha)
  return { ...(await processarPasta({ realRoot, endereco, guardar, onLog, sinal }, pasta)), linhas }
}

/** The colours of the four quarters, from left to right and from top to bottom: "r", "g", "b", and "-" for black. */
async function quartos(foto: string | Buffer): Promise<string> {
  // One pixel is left for each quarter. "fill" ignores the proportions, so that tiny placeholders
  // and upright pictures can be read alike.
  const pixels = await sharp(foto).resize(2, 2, { fit: 'fill', kernel: 'nearest' }).raw().toBuffer()
  // Three bytes make a pixel, so the four begin at 0, 3, 6 and 9. The threshold of 127 leaves room
  // for what lossy compression changes.
  return [0, 3, 6, 9].map(i => ['r', 'g', 'b'].find((_, canal) => pixels[i + canal]! > 127) ?? '-').join('')
}

test('photographs come out upright, however the phone was held', async () => {
  const [r, g, b] = await Promise.all(['#f00', '#0f0', '#00f'].map(c => cor(500, 300, c).png().toBuffer()))
  // The fourth quarter stays black. With four different quarters, no two orientations look the
  // same.
  const quadros = [
    { input: r, left: 0, top: 0 },
    { input: g, left: 500, top: 0 },
    { input: b, left: 0, top: 300 },
  ]
  const guardada = await cor(1000, 600, '#000').composite(quadros).png().toBuffer()
  // What each of the eight orientations makes of the same pixels.
  const certas = ['rgb-', 'gr-b', '-bgr', 'b-rg', 'rbg-', 'br-g', '-gbr', 'g-rb']
  // The names "1.jpg" to "8.jpg" sort in the order of `certas`, so the results can be compared by
  // index.
  for (const i of certas.keys()) {
    const girada = sharp(guardada).withMetadata({ orientation: i + 1 })
    await girada.toFile(join(realRoot, 'fotos', `${i + 1}.jpg`))
  }

  const { imagens } = await processar()
  const vistas = imagens.map(async ({ largura, altura, gerados, placeholder }) => [
    `${largura}x${altura}`,
    await quartos(join(saida, gerados[0]!.arquivo)),
    await quartos(Buffer.from(placeholder.split(',')[1]!, 'base64')),
  ])
  // From the fifth orientation on, the sides change places. `certa` stands twice: for the
  // narrowest file and for the placeholder.
  expect(await Promise.all(vistas)).toEqual(
    certas.map((certa, i) => [i < 4 ? '1000x600' : '600x1000', certa, certa]),
  )
})

test('the site shows the colours that the phone saw, and not where it was', async () => {
  const exif = { IFD0: { Artist: 'Dona Maria' }, IFD3: { GPSLatitude: '23/1 33/1 0/1' } }
  // A red that usual screens don't have, in the profile of those that do.
  const flor = cor(500, 300, '#f00').pipelineColourspace('rgb16').withIccProfile('p3')
  await por('flor.jpg', await flor.withExif(exif).jpeg({ quality: 100 }).toBuffer())
  await por('muro.jpg', await cor(500, 300, '#f00').withIccProfile('srgb').withExif(exif).jpeg().toBuffer())
  // Without this, the notes might be missing below only because they had never been written.
  expect(await readFile(join(realRoot, 'fotos/flor.jpg'), 'latin1')).toContain('Dona Maria')
  await processar()

  const dados = async (nome: string) => {
    const { icc, exif, xmp } = await sharp(join(saida, nome)).metadata()
    return { perfil: icc !== undefined, privado: exif ?? xmp }
  }
  expect(await dados('flor-400.webp')).toEqual({ perfil: true, privado: undefined })
  expect(await dados('muro-400.webp')).toEqual({ perfil: false, privado: undefined })
  const [r, g, b] = await sharp(join(saida, 'flor-400.webp')).keepIccProfile().raw().toBuffer()
  // Read in its own profile, the wide red is about 255, 0, 0, which gives 255. Had it gone by way
  // of sRGB, it would be about 234, 51, 35, which gives only 148.
  expect(r! - g! - b!).toBeGreaterThan(245)
})

test('each photograph gets the widths that it has, and names that are its own', async () => {
  // In the order in which `listar` sorts them, as the results are compared one by one. A width of
  // 300 is below all of `LARGURAS`, so its file carries no number. For "conversa.png", 16383 *
  // 1080 / 25000 gives 707 as the widest, which leaves 400. "porta.png" would need
  // "porta-400.webp", which another one already has, so its whole base becomes "porta-2".
  const fotos: [string, number, number, string, string[]][] = [
    ['###.png', 300, 200, 'foto', ['foto.webp']],
    ['Casa da VÓ.JPG', 1000, 10, 'casa-da-vo', ['casa-da-vo-400.webp', 'casa-da-vo-800.webp']],
    ['avó.jpg', 400, 300, 'avo', ['avo-400.webp']],
    ['avô.jpg', 400, 300, 'avo-2', ['avo-2-400.webp']],
    // A picture as high as a conversation on a phone: made 800 wide, it would be too high for WebP.
    ['conversa.png', 1080, 25_000, 'conversa', ['conversa-400.webp']],
    ['porta-400.png', 20, 20, 'porta-400', ['porta-400.webp']],
    ['porta.png', 400, 20, 'porta-2', ['porta-2-400.webp']],
    ['фото.webp', 5, 1, 'foto-2', ['foto-2.webp']],
  ]
  for (const [nome, largura, altura] of fotos)
    await cor(largura, altura).toFile(join(realRoot, 'fotos', nome))

  const { imagens } = await processar()
  const achadas = imagens.map(({ nome, largura, altura, base, gerados }) => [
    ...[nome, largura, altura, base],
    gerados.map(({ arquivo }) => arquivo),
  ])
  expect(achadas).toEqual(fotos)
  expect((await readdir(saida)).sort()).toEqual(fotos.flatMap(([, , , , arquivos]) => arquivos).sort())
  // The records hold the times of the written files, so equal records also mean that no file was
  // written again.
  expect((await processar()).imagens).toEqual(imagens)
})

test('what is ready is made again only when it changed, and keeps its names', async () => {
  const foto = (altura: number) => cor(400, altura).png().toBuffer()
  await por('avô.png', await foto(300))
  await por('b.png', await foto(300))
  expect((await processar()).linhas).toHaveLength(2)

  // It sorts before "avô.png", yet "avo" is taken: names from the saved list are given to their
  // owners before anything is converted.
  await por('avó.png', await foto(500))
  await por('b.png', await foto(600))
  const { imagens, linhas } = await processar()
  expect(linhas).toEqual(['[avó.png → 1 tamanhos em WebP]\n', '[b.png → 1 tamanhos em WebP]\n'])
  // Pages show the grandfather by that name.
  expect(imagens.map(({ nome, base, altura }) => [nome, base, altura])).toEqual([
    ['avó.png', 'avo-2', 500],
    ['avô.png', 'avo', 300],
    ['b.png', 'b', 600],
  ])
  expect((await sharp(join(saida, 'b-400.webp')).metadata()).height).toBe(600)

  // A missing file has no `versao` to match the saved one, so its photograph counts as not ready,
  // though the original is the same.
  await rm(join(saida, 'avo-400.webp'))
  expect((await processar()).linhas).toEqual(['[avô.png → 1 tamanhos em WebP]\n'])
})

test('a photograph that another one of the same size and date has replaced is made again', async () => {
  for (const altura of [300, 600]) {
    const foto = await cor(400, altura).png().toBuffer()
    // Zeros after the end of a PNG don't disturb its reading. Both files get 9999 bytes, and the
    // next line gives them the same date, so only the time of the last change to the file's entry,
    // which `utimes` can't set, tells them apart.
    await por('a.png', Buffer.concat([foto, Buffer.alloc(9_999 - foto.length)]))
    await utimes(join(realRoot, 'fotos/a.png'), 1e9, 1e9)
    expect((await processar()).imagens).toMatchObject([{ altura }])
  }
})

test('the person stops it, and the next time goes on from there', async () => {
  for (const i of Array(5).keys()) await por(`${i}.png`, await cor(400, 300).png().toBuffer())
  // The signal is looked at after a photograph is done, so even one that was aborted beforehand
  // lets the first through: 5 - 1 = 4 are left. The list is saved on the way out, too.
  const parada = await processar('fotos', '/img/', AbortSignal.abort())
  expect(parada).toMatchObject({ imagens: [{ nome: '0.png' }], faltam: 4 })
  expect((await processar()).linhas).toHaveLength(4)
})

test('what is no picture is passed over, and the others are not', async () => {
  const foto = await cor(900, 600).jpeg().toBuffer()
  await por('a.jpg', foto.subarray(0, foto.length / 2))
  await por('b.jpg', 'texto')
  // A readable JPEG, but its ending isn't among the accepted ones, so it isn't even listed as
  // unreadable.
  await por('c.gif', foto)
  // Some phones end this header with a wrong number. Every browser shows their photographs.
  const torta = Buffer.from(foto)
  // After the marker come two bytes of length, one with the number of components and two for each
  // of the three, 11 in all with the marker. Byte 12 is then the last coefficient of the scan,
  // normally 63.
  torta[torta.indexOf('ffda', 'hex') + 12] = 0
  await por('d.jpg', torta)
  expect(await processar()).toMatchObject({
    ok: true,
    imagens: [{ nome: 'd.jpg' }],
    ilegiveis: ['a.jpg', 'b.jpg'],
    linhas: [
      '[pulou a.jpg: não é imagem legível]\n',
      '[pulou b.jpg: não é imagem legível]\n',
      '[d.jpg → 2 tamanhos em WebP]\n',
    ],
  })
})

test('no link leads out of the site, neither to photographs nor to where they go', async () => {
  const foto = await cor(400, 300).png().toBuffer()
  const fora = join(projeto, 'fora.png')
  await writeFile(fora, foto)
  await ligar(fora, join(realRoot, 'fotos/alheia.png'))
  // What is passed over for its link is neither unreadable nor left over, and no line tells of it.
  expect(await processar()).toEqual({ ok: true, imagens: [], ilegiveis: [], faltam: 0, linhas: [] })

  await por('a.png', foto)
  // This is the name that "a.png" is about to take, being 400 wide. The run before has made the
  // folder.
  await ligar(fora, join(saida, 'a-400.webp'))
  await processar()
  expect(await readFile(fora)).toEqual(foto)

  await rm(saida, { recursive: true })
  // The kind matters only on Windows, where a junction needs no special rights. It leads to the
  // folder above the site.
  await symlink(projeto, saida, 'junction')
  expect(await processar()).toMatchObject({ ok: false, erro: 'contenção negou a pasta de saída' })
})

test.each([
  ['../fora', 'contenção negou: escapes-root'],
  ['nada', 'pasta não encontrada'],
])('the folder %s is refused: %s', async (pasta, erro) => {
  // The comparison is exact: a refusal has neither `ilegiveis` nor `faltam`.
  expect(await processar(pasta)).toEqual({ ok: false, imagens: [], erro, linhas: [] })
})

test('photographs that lie where the results go are not made from results', async () => {
  await mkdir(saida, { recursive: true })
  await writeFile(join(saida, 'a.png'), await cor(900, 600).png().toBuffer())
  const { imagens } = await processar('public/img')
  // By now "a-400.webp" and "a-800.webp" lie beside the original. Taken for photographs, they
  // would show up here as further images.
  expect((await processar('public/img')).imagens).toEqual(imagens)
  expect(await readdir(saida)).toEqual(['a-400.webp', 'a-800.webp', 'a.png'])
})

test('the markup shows the widest file, as high as it is and where the page finds it', async () => {
  await cor(900, 601).toFile(join(realRoot, 'fotos', 'a.png'))
  const { imagens } = await processar('fotos', '../img/')
  // The height follows from the original: 800 * 601 / 900 is 534.2, so 534. The changed `nome`
  // reaches only the `alt`, as the files' names come from `gerados`.
  expect(markupDe({ ...imagens[0]!, nome: 'a_"vó".png' })).toBe(`<img src="../img/a-800.webp"
     srcset="../img/a-400.webp 400w, ../img/a-800.webp 800w"
     sizes="(max-width: 768px) 100vw, 50vw"
     alt="a &quot;vó&quot;"
     width="800" height="534" loading="lazy" />`)
})
