/*
 * Tests the file store against a real folder: the order of reads, changes and writes, the merging
 * of waiting writes, and what becomes of content that can't be read. Most tests make a new store
 * object for each step, because the queue and the memory of unreadable files go by path and not by
 * object. Failures of the disk are played by making single file operations reject.
 */
import fs from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { pastaDoTeste } from '../../test/pasta'
import { Arquivo, json, terminarGravacoes } from './disco'

let pasta: string
beforeEach(async () => {
  pasta = await pastaDoTeste()
})
// The real timers and file operations come back first; then writes still waiting are finished, so
// that none runs on into the next test.
afterEach(async () => {
  vi.useRealTimers()
  vi.restoreAllMocks()
  await terminarGravacoes()
})

/**
 * Anything but a number becomes 0, and so does the null that stands for a missing file.
 */
const numero = json(lido => (typeof lido === 'number' ? lido : 0))
const contador = (nome = 'n.json') => new Arquivo(join(pasta, nome), numero)
const noDisco = (nome = 'n.json') => fs.readFile(join(pasta, nome), 'utf8')

/** Makes the next calls of a file operation fail, as another program's hold on the file does. */
function falhar(operacao: 'readFile' | 'rename', codigo: string, vezes: number) {
  const real = fs[operacao] as (...args: unknown[]) => Promise<unknown>
  const espiao = vi.spyOn(fs, operacao as 'rename').mockImplementation(real as typeof fs.rename)
  for (let i = 0; i < vezes; i++)
    espiao.mockRejectedValueOnce(Object.assign(new Error(codigo), { code: codigo }))
}

test('a missing file reads as the defaults; the first write makes its folder and leaves nothing else there', async () => {
  const arquivo = new Arquivo(join(pasta, 'a', 'b', 'n.json'), numero, { privado: true })
  expect(await arquivo.ler()).toBe(0)
  await arquivo.gravar(7)
  expect(await arquivo.ler()).toBe(7)
  // A temporary file left over from the write would show up here.
  expect(await fs.readdir(dirname(arquivo.caminho))).toEqual(['n.json'])
  // The mask drops the bits for the file type and leaves the permissions: reading and writing for
  // the owner alone.
  if (process.platform !== 'win32') expect((await fs.stat(arquivo.caminho)).mode & 0o777).toBe(0o600)
})

describe('order', () => {
  test('changes asked for at once each start from the one before, whoever asks', async () => {
    // Twenty separate objects share one path. Were the order kept per object, several changes
    // would start from 0 and the count would end below 20.
    const pedidos = Array.from({ length: 20 }, () => contador().mudar(n => n + 1))
    expect(await Promise.all(pedidos)).toEqual(Array.from({ length: 20 }, (_, i) => i + 1))
    expect(await noDisco()).toBe('20')
  })

  test('writes land in the order of asking, also around a change', async () => {
    const arquivo = contador()
    const lidos = [
      arquivo.gravar(1),
      arquivo.mudar(n => n + 10),
      arquivo.gravar(5),
      arquivo.mudar(n => n * 2),
    ]
    // Traced: 1 is written, the change makes it 11, 5 replaces that, and doubling gives 10. A
    // plain write answers undefined. Merging the two writes across the change between them would
    // break this.
    expect(await Promise.all(lidos)).toEqual([undefined, 11, undefined, 10])
    expect(await noDisco()).toBe('10')
  })

  test('writes that wait for the same file become one, of the newest value', async () => {
    const rename = vi.spyOn(fs, 'rename')
    await Promise.all(Array.from({ length: 50 }, (_, i) => contador().gravar(i)))
    expect(await noDisco()).toBe('49')
    // Two and not one, as the first write may already be under way when the others begin to wait.
    expect(rename.mock.calls.length).toBeLessThanOrEqual(2)
  })

  test('a write in no hurry waits for newer ones, until its time is up or somebody needs the file', async () => {
    // Only these timers are faked, so that promises and file operations go on as usual while the
    // half second stands still.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    const rename = vi.spyOn(fs, 'rename')
    const arquivo = contador()
    for (let i = 0; i <= 100; i++) void arquivo.gravarSemPressa(i)
    await terminarGravacoes()
    expect([await noDisco(), rename.mock.calls.length]).toEqual(['100', 1])

    void arquivo.gravarSemPressa(101)
    // Reading through another object brings the waiting write forward, though no time has passed.
    expect(await contador().ler()).toBe(101)

    const escrita = arquivo.gravarSemPressa(102)
    // Exactly the delay of a write in no hurry, so its timer fires without the test having to
    // wait.
    vi.advanceTimersByTime(500)
    await escrita
    expect(await noDisco()).toBe('102')
  })
})

describe('a file that is there but makes no sense', () => {
  const deLado = async () => {
    const nome = (await fs.readdir(pasta)).find(n => n.startsWith('n.json.ilegivel-'))
    return nome && (await noDisco(nome))
  }

  // The three ways reach the check differently: a read has already marked the file as unreadable,
  // a bare write has to look first, and a change looks as part of its own step. Each ends at 1,
  // since the change starts from the default 0.
  test.each<[string, (arquivo: Arquivo<number>) => Promise<unknown>]>([
    ['after a read', a => a.ler().then(() => a.gravar(1))],
    ['without a read', a => a.gravar(1)],
    ['by a change', a => a.mudar(n => n + 1)],
  ])('is set aside by the first write: %s', async (_, escrever) => {
    await fs.writeFile(join(pasta, 'n.json'), '{"metade":')
    await escrever(contador())
    expect([await noDisco(), await deLado()]).toEqual(['1', '{"metade":'])
  })

  test('is kept also when it was only held by another program while it was read', async () => {
    await fs.writeFile(join(pasta, 'n.json'), '41')
    // Enough refusals for the read to give up. The 41 is sound, but the store couldn't see that,
    // so the next write has to set it aside and not replace it.
    falhar('readFile', 'EACCES', 5)
    expect(await contador().ler()).toBe(0)
    await contador().gravar(1)
    expect([await noDisco(), await deLado()]).toEqual(['1', '41'])
  })
})

describe('failures', () => {
  test('a short hold of another program on the file only delays reading and writing', async () => {
    await fs.writeFile(join(pasta, 'n.json'), '41')
    falhar('readFile', 'EBUSY', 2)
    falhar('rename', 'EPERM', 2)
    // Two refusals are outlasted on each side: 41 is read at last and 42 is written. Taking the
    // default instead would have given 1 and left a second file in the folder.
    expect(await contador().mudar(n => n + 1)).toBe(42)
    expect(await fs.readdir(pasta)).toEqual(['n.json'])
  })

  test('a failed write reaches whoever asked, keeps the old content and holds up nothing after it', async () => {
    const arquivo = contador()
    await arquivo.gravar(1)
    // A single failure is enough to reach the caller, so a full disk isn't tried again as a held
    // file is.
    falhar('rename', 'ENOSPC', 1)
    const falha = arquivo.gravar(2)
    await expect(falha).rejects.toThrow('ENOSPC')
    expect([await fs.readdir(pasta), await noDisco()]).toEqual([[basename(arquivo.caminho)], '1'])
    // The rejected write must not block the queue of this path.
    await arquivo.gravar(3)
    expect(await noDisco()).toBe('3')
  })

  test('a change that throws writes nothing', async () => {
    await contador().gravar(1)
    // The function throws before anything is handed on for writing, so the 1 stays.
    const recusa = contador().mudar(() => {
      throw new Error('não')
    })
    await expect(recusa).rejects.toThrow('não')
    expect(await contador().ler()).toBe(1)
  })
})
