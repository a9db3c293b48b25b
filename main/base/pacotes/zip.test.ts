/*
 * Unpacks small archives made in memory and compares both the answer and what then lies on the
 * disk. Where an archive has to lie, adulterar rewrites bytes in its closing list, at the offsets
 * named below. The destination is a folder inside the test's own one and isn't created beforehand.
 * As conteudo walks the outer folder, a file that landed beside the destination would show up too.
 */
import { mkdir, readdir, readFile, symlink, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { strToU8, type Zippable, zipSync } from 'fflate'
import { beforeEach, expect, test } from 'vitest'
import { recusa } from '../../../shared/registros/resultado'
import { ligar, pastaDoTeste } from '../../../test/apoio/pasta'
import { andar } from '../disco/arvore'
import { extrairZip } from './zip'

let pasta: string
let destino: string
beforeEach(async () => {
  pasta = await pastaDoTeste()
  destino = join(pasta, 'destino')
})

/** Files whose content is their own path. */
const comNomes = (...nomes: string[]): Zippable =>
  Object.fromEntries(nomes.map(nome => [nome, strToU8(nome)]))

/** Changes what the archive's list says of an entry, which is what readers go by. */
function adulterar(zip: Uint8Array, mudar: (linha: Buffer, vez: number) => void): Uint8Array {
  const copia = Buffer.from(zip)
  let vez = 0
  // These four bytes begin each entry of the list, whose fixed part is 46 bytes long, hence the
  // step. The slice shares its memory with the copy, so what the callback writes lands there,
  // while the archive that was passed in stays as it was.
  for (let i = 0; (i = copia.indexOf('PK\u0001\u0002', i)) >= 0; i += 46) mudar(copia.subarray(i), vez++)
  return copia
}
/**
 * Offsets are counted from the first byte of an entry's line.
 */
const BANDEIRAS = 8
/** Where an entry's line says how its content was packed, how large it is, and where it lies. */
const CONTEUDO = [10, 28] as const
const TAMANHO = 24
const ONDE = [42, 46] as const
/**
 * The name follows the fixed part. Its length is stored elsewhere and isn't adjusted, so a new
 * name must have as many bytes as the old one: "12.html" and "é.html" in UTF-8 both have 7.
 */
const NOME = 46

async function conteudo(): Promise<Record<string, string>> {
  const achados: Record<string, string> = {}
  for await (const { rel, caminho, tipo } of andar(pasta))
    if (tipo === 'arquivo') achados[rel] = await readFile(caminho, 'utf8')
  return achados
}

test('the archive of a branch, as GitHub makes it, loses its folder', async () => {
  const zip = zipSync({
    ...comNomes('site-main/', 'site-main/index.html', 'site-main/css/site.css', 'site-main/.github/a.yml'),
    'site-main/vazio.css': new Uint8Array(),
  })
  const comentario = strToU8('a'.repeat(40))
  // The last two bytes of an archive without a comment give the comment's length, low byte first.
  // 40 fits into the low one.
  zip[zip.length - 2] = comentario.length
  // Folder entries aren't counted as skipped, so the one refusal is the file in ".github". The
  // empty file is written but adds nothing to the bytes.
  expect(await extrairZip(Buffer.concat([zip, comentario]), destino)).toEqual({
    ok: true,
    arquivos: ['index.html', 'css/site.css', 'vazio.css'],
    bytes: 'site-main/index.html'.length + 'site-main/css/site.css'.length,
    pulados: { 'pasta-pulada': 1 },
  })
  expect(await conteudo()).toEqual({
    'destino/index.html': 'site-main/index.html',
    'destino/css/site.css': 'site-main/css/site.css',
    'destino/vazio.css': '',
  })
})

test.each([
  ['UTF-8, without saying so', strToU8('é.html'), 'é.html'],
  ['the letters of MS-DOS', Buffer.from('p\x82.html', 'latin1'), 'pé.html'],
])('names in %s', async (_, bytes, nome) => {
  const zip = adulterar(zipSync(comNomes('12.html')), linha => {
    // Clears the half of the flags with the bit that declares UTF-8. The byte 82 alone isn't valid
    // UTF-8, so that name is read by the old code page, where it is "é".
    linha[BANDEIRAS + 1] = 0
    linha.set(bytes, NOME)
  })
  expect(await extrairZip(zip, destino)).toMatchObject({ arquivos: [nome] })
})

test('of two names that are one, the first stays; a link and what has no place are left out', async () => {
  const link: Zippable = { 'a.css': [strToU8('../../fora.css'), { os: 3, attrs: 0o120777 << 16 }] }
  const zip = adulterar(
    zipSync({ ...comNomes('a.html', 'b.html', 'license', 'license/a.html', 'js/a.js', 'con.js'), ...link }),
    (linha, vez) => vez === 1 && linha.write('a.html', NOME),
  )
  // The link is dropped while choosing, by its attributes. The second "a.html", the file below
  // "license", which is already a file, and "con.js", a device name on Windows, fail only when
  // they are to be written. All four share one reason.
  expect(await extrairZip(zip, destino)).toMatchObject({
    arquivos: ['a.html', 'license', 'js/a.js'],
    pulados: { travessia: 4 },
  })
  expect(await conteudo()).toEqual({
    'destino/a.html': 'a.html',
    'destino/license': 'license',
    'destino/js/a.js': 'js/a.js',
  })
})

test('a link in the destination leads nowhere', async () => {
  const fora = join(pasta, 'fora')
  await mkdir(destino)
  await mkdir(fora)
  await writeFile(join(fora, 'a.html'), 'da pessoa')
  await symlink(fora, join(destino, 'img'), 'junction')
  await ligar(join(fora, 'a.html'), join(destino, 'a.html'))
  // Its target doesn't exist, so writing through the link would create a file outside; the listing
  // of that folder below would show it.
  await ligar(join(fora, 'novo.html'), join(destino, 'novo.html'))
  await extrairZip(zipSync(comNomes('img/a.png', 'a.html', 'novo.html', 'index.html')), destino)
  expect(await readFile(join(destino, 'index.html'), 'utf8')).toBe('index.html')
  expect(await readdir(fora)).toEqual(['a.html'])
  expect(await readFile(join(fora, 'a.html'), 'utf8')).toBe('da pessoa')
})

test('a file that holds more than it says is refused', async () => {
  const bomba = zipSync({ 'index.html': new Uint8Array(1024 ** 2) })
  // A mebibyte now claims to be 9 bytes. Inflating stops at the declared size with an error, and
  // that one entry fails the whole extraction.
  const modesta = adulterar(bomba, linha => linha.writeUInt32LE(9, TAMANHO))
  expect(await extrairZip(modesta, destino)).toEqual(recusa('não consegui descomprimir o pacote'))
  expect(await conteudo()).toEqual({})
})

test('files that are all made of the same bytes are refused', async () => {
  const ruido = Uint8Array.from({ length: 5_000 }, (_, i) => (i * i * 31) >> 3)
  let primeira: Buffer
  const sobreposto = adulterar(zipSync({ 'a.png': ruido, ...comNomes('b.png', 'c.png') }), linha => {
    primeira ??= linha
    // The other two entries take over the first one's sizes and position but keep their names. The
    // packed sizes then add up to more than the archive's length, which escolher takes as overlap.
    for (const [de, ate] of [CONTEUDO, ONDE]) linha.set(primeira.subarray(de, ate), de)
  })
  expect(await extrairZip(sobreposto, destino)).toEqual(recusa('o arquivo baixado não é um zip válido'))
})

test('no more than 150 MiB come out', async () => {
  const nomes = Array.from({ length: 14 }, (_, i) => `${i}.txt`)
  const cheios = Object.fromEntries(nomes.map(nome => [nome, new Uint8Array(12 * 1024 ** 2)]))
  // Twelve files of 12 MiB make 144; the thirteenth would make 156. Choosing stops there, so the
  // fourteenth isn't counted as skipped.
  expect(await extrairZip(zipSync(cheios, { level: 1 }), destino)).toMatchObject({
    arquivos: nomes.slice(0, 12),
    pulados: { 'sem-lugar': 1 },
  })
})

test.each([
  ['what is no archive', strToU8('<!doctype html>'), 'o arquivo baixado não é um zip válido'],
  ['what was cut off', zipSync(comNomes('a.html')).slice(0, -9), 'o arquivo baixado não é um zip válido'],
  ['an empty one', zipSync({}), 'o pacote veio vazio'],
  ['one without anything for a site', zipSync(comNomes('a.exe')), 'nenhum arquivo aproveitável no pacote'],
])('%s is refused', async (_, zip, motivo) => {
  expect(await extrairZip(zip, destino)).toEqual(recusa(motivo))
})
