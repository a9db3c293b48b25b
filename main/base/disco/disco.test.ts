/*
 * Runs `Arquivo` and `Lembrado` against real files in the folder that each test is given. What is
 * stored is mostly a single number, so a lost or doubled change shows in the sum. Trouble comes
 * from spies on `fs` that reject with a system's error code, from files broken by hand, and from
 * real child processes, one of them killed. Each test compares up to three things: what the call
 * answered, what memory holds and what lies on the disk.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import fs from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { build } from 'vite'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import type { RecadoDoDisco } from '../../../shared/registros/aplicacao'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { comoNo } from '../../../test/apoio/sistema'
import { Arquivo, json, terminarGravacoes } from './disco'
import { Lembrado } from './lembrado'
import { ouvirDisco } from './recados'

let pasta: string
beforeEach(async () => {
  pasta = await pastaDoTeste()
})
afterEach(async () => {
  // Timers and file operations must be the real ones again before the wait, as writes may still be
  // pending.
  vi.useRealTimers()
  vi.restoreAllMocks()
  await terminarGravacoes()
})

/**
 * A missing file counts as 0. A stored list or record counts as unreadable instead, since its type
 * isn't that of the 0 it is cleaned to.
 */
const numero = json(lido => (typeof lido === 'number' ? lido : 0))
const contador = (nome = 'n.json') => new Arquivo(join(pasta, nome), numero)
const lembrado = () => new Lembrado(0, contador())
const noDisco = (nome = 'n.json') => fs.readFile(join(pasta, nome), 'utf8')
const mais = (quanto: number) => (n: number) => n + quanto

/** Makes the next calls of a file operation fail, as another program's hold on the file does. */
function falhar(operacao: 'readFile' | 'rename', codigo: string, vezes: number) {
  // Taken before the spy is in place; read afterwards, it would be the spy itself. Once the queued
  // rejections are used up, calls come through to this one.
  const real = fs[operacao] as (...args: unknown[]) => Promise<unknown>
  const espiao = vi.spyOn(fs, operacao as 'rename').mockImplementation(real as typeof fs.rename)
  for (let i = 0; i < vezes; i++)
    espiao.mockRejectedValueOnce(Object.assign(new Error(codigo), { code: codigo }))
}

test('a missing file reads as the defaults; the first write makes its folder and leaves nothing else there', async () => {
  const arquivo = new Arquivo(join(pasta, 'a', 'b', 'n.json'), numero, { privado: true })
  expect(await arquivo.ler()).toBe(0)
  await arquivo.mudar(mais(7))
  expect(await arquivo.ler()).toBe(7)
  // A temporary file left behind by the write would show up here.
  expect(await fs.readdir(dirname(arquivo.caminho))).toEqual(['n.json'])
  if (process.platform !== 'win32') expect((await fs.stat(arquivo.caminho)).mode & 0o777).toBe(0o600)
})

describe('order', () => {
  test('changes asked for at once each start from the one before, whoever asks', async () => {
    // Twenty separate objects share one path, and the queue goes by path: the answers are 1 to 20,
    // with none twice.
    const pedidos = Array.from({ length: 20 }, () => contador().mudar(mais(1)))
    expect(await Promise.all(pedidos)).toEqual(Array.from({ length: 20 }, (_, i) => i + 1))
    expect(await noDisco()).toBe('20')
  })

  test('changes from memory that wait for the same file become one write', async () => {
    const rename = vi.spyOn(fs, 'rename')
    const n = lembrado()
    await Promise.all(Array.from({ length: 50 }, () => n.mudar(mais(1))))
    expect([n.atual, await noDisco()]).toEqual([50, '50'])
    // Two and not one, as the first change may already be on its way when the others arrive.
    expect(rename.mock.calls.length).toBeLessThanOrEqual(2)
  })

  test('a change in no hurry waits for newer ones, until its time is up or somebody needs the file', async () => {
    // Only these two are faked, so the disk and promises go on as usual, while a delayed write
    // can't start by the clock alone.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    const rename = vi.spyOn(fs, 'rename')
    const n = lembrado()
    for (let i = 0; i < 100; i++) void n.mudarSemPressa(mais(1))
    await terminarGravacoes()
    expect([await noDisco(), rename.mock.calls.length]).toEqual(['100', 1])

    void n.mudarSemPressa(mais(1))
    // Another object on the same path asks, and the waiting change is written first: 100 + 1.
    expect(await contador().ler()).toBe(101)

    const escrita = n.mudarSemPressa(mais(1))
    vi.advanceTimersByTime(500)
    await escrita
    expect(await noDisco()).toBe('102')
  })
})

test('what a killed run was writing goes with the next write, but not what somebody still writes', async () => {
  // A process that has ended lends its number to a leftover whose writer is gone.
  const fim = spawn(process.execPath, ['-e', ''])
  await once(fim, 'exit')
  const sobra = async (de: string, horas = 0) => {
    const nome = `leads.json.tmp-${de}f3f0c5b2-2f0e-4d43-9d9b-0c5f6f0a7a11`
    await fs.writeFile(join(pasta, nome), '[')
    // `utimes` counts in seconds, `Date.now` in milliseconds.
    const quando = Date.now() / 1_000 - horas * 3_600
    await fs.utimes(join(pasta, nome), quando, quando)
    return nome
  }
  // Leftovers of running processes stay, even one two hours old. That of the ended process goes
  // though it is new, and the one without a process number goes at two hours old.
  const daqui = await sobra(`${process.pid}-`)
  const deOutro = await sobra(`${process.ppid}-`, 2)
  await sobra(`${fim.pid}-`)
  await sobra('', 2)
  // The leftovers bear the name of another file, so a write to `n.json` clears the whole folder
  // and not just its own.
  await contador().mudar(mais(1))
  expect((await fs.readdir(pasta)).sort()).toEqual([daqui, deOutro, 'n.json'].sort())
})

describe('two runs of the application', () => {
  test('change what the file holds by then, and each sees what the other wrote when it looks or writes', async () => {
    const [um, outro] = [lembrado(), lembrado()]
    await um.mudar(mais(1))
    await outro.mudar(mais(10))
    // The second starts from the 1 on the disk, not from its own 0, and gets 11. The first still
    // has 1 in memory until it looks or writes; then it gets 11 + 100.
    expect([um.atual, outro.atual]).toEqual([1, 11])
    expect(await um.mudar(mais(100))).toBe(111)
    expect(await outro.ler()).toBe(111)
  })

  test('lose nothing when both write without a pause, also when a third is killed in the middle', async () => {
    const entrada = join(import.meta.dirname, 'disco.ts')
    // Plain Node can't load these TypeScript modules as they are, so the children import a bundle.
    await build({
      configFile: false,
      logLevel: 'error',
      build: { ssr: entrada, outDir: pasta, rollupOptions: { output: { entryFileNames: 'disco.mjs' } } },
    })
    const escrever = (vezes: number) => {
      // Each child raises only the count under its own process number and carries the others
      // along, so a write based on old content would take away somebody's counts.
      const script = `
        const { Arquivo, json } = await import(${JSON.stringify(pathToFileURL(join(pasta, 'disco.mjs')).href)})
        const arquivo = new Arquivo(${JSON.stringify(join(pasta, 'n.json'))}, json(lido => lido ?? {}))
        const eu = process.pid
        for (let i = 1; i <= ${vezes}; i++) await arquivo.mudar(todos => ({ ...todos, [eu]: (todos[eu] ?? 0) + 1 }))`
      const filho = spawn(process.execPath, ['--input-type=module', '-e', script], { stdio: 'inherit' })
      return { pid: filho.pid!, fim: once(filho, 'exit'), matar: () => filho.kill('SIGKILL') }
    }
    // The third has far more to write than it will get to, so it is still busy when it is killed.
    const [um, outro, morto] = [escrever(60), escrever(60), escrever(1e6)]
    await expect.poll(noDisco, { timeout: 10_000 }).toContain(`"${morto.pid}"`)
    morto.matar()
    await Promise.all([um.fim, outro.fim, morto.fim])
    expect(JSON.parse(await noDisco())).toMatchObject({ [um.pid]: 60, [outro.pid]: 60 })
  })
})

describe('a file that is there but makes no sense', () => {
  const deLado = async () => {
    const nome = (await fs.readdir(pasta)).find(n => n.startsWith('n.json.ilegivel-'))
    return nome && (await noDisco(nome))
  }

  test('is set aside by the first write, and memory stands in for it', async () => {
    await fs.writeFile(join(pasta, 'n.json'), '{"metade":')
    await contador().mudar(mais(1))
    expect([await noDisco(), await deLado()]).toEqual(['1', '{"metade":'])

    const n = lembrado()
    await n.ler()
    // Memory holds 1, so the changes make 2 over the broken file and 3 over the missing one.
    // Starting from the defaults, the last would give 1.
    for (const estragar of [
      () => fs.writeFile(join(pasta, 'n.json'), '{'),
      () => fs.rm(join(pasta, 'n.json')),
    ]) {
      await estragar()
      await n.mudar(mais(1))
    }
    expect(await noDisco()).toBe('3')
  })

  test('gives way to its copy, and the person hears once where it lies', async () => {
    const recados: RecadoDoDisco[] = []
    ouvirDisco(recado => recados.push(recado))
    const precioso = () => new Arquivo(join(pasta, 'n.json'), numero, { copiaAnterior: true })
    await precioso().mudar(mais(1))
    await precioso().mudar(mais(1))
    // The file held 2 and its copy the 1 from before. An empty file is no JSON, so the copy
    // answers; the second reader finds a whole file again and reports nothing.
    await fs.truncate(join(pasta, 'n.json'))
    const n = new Lembrado(0, precioso())
    expect([await n.ler(), await precioso().ler(), await noDisco()]).toEqual([1, 1, '1'])
    expect(recados).toEqual([
      { tipo: 'ilegivel', guardado: expect.stringMatching(/n\.json\.ilegivel-/), copia: true },
    ])

    // What memory has is newer than the copy, and nothing is lost.
    await n.mudar(mais(10))
    await fs.writeFile(join(pasta, 'n.json'), '{')
    expect([await n.ler(), await noDisco(), recados.length]).toEqual([11, '11', 1])

    for (const nome of ['n.json', 'n.json.bak']) await fs.writeFile(join(pasta, nome), '{')
    expect(await precioso().ler()).toBe(0)
    expect(recados.at(-1)).toMatchObject({ copia: false })
    ouvirDisco(null)
  })

  test('stays in its place until the copy can take it', async () => {
    await fs.writeFile(join(pasta, 'n.json'), '{')
    await fs.writeFile(join(pasta, 'n.json.bak'), '7')
    // The real function, kept for the spy to call. Only renames onto `n.json` fail, so the copy
    // can't take its place.
    const { rename } = fs
    const espiao = vi.spyOn(fs, 'rename').mockImplementation(async (de, para) => {
      if (basename(String(para)) === 'n.json') throw new Error('EIO')
      return rename(de, para)
    })
    const precioso = new Arquivo(join(pasta, 'n.json'), numero, { copiaAnterior: true })
    expect([await precioso.ler(), await noDisco()]).toEqual([7, '{'])
    espiao.mockRestore()
    expect([await precioso.ler(), await noDisco()]).toEqual([7, '7'])
  })

  test('loses nothing when another program holds it for long: what can’t be read isn’t changed', async () => {
    await fs.writeFile(join(pasta, 'n.json'), '41')
    comoNo('linux') // Windows would go on trying.
    falhar('readFile', 'EBUSY', 10)
    const n = lembrado()
    expect(await n.ler()).toBe(0)
    await expect(n.mudar(mais(1))).rejects.toThrow('EBUSY')
    // 41 + 1 + 10: the refused change stayed in memory. Had the 0 been taken for the file's
    // content, this would be 11.
    expect(await n.mudar(mais(10))).toBe(52)
    // A held file isn't set aside as one that makes no sense.
    expect(await fs.readdir(pasta)).toEqual(['n.json'])
  })
})

describe('failures', () => {
  test('a short hold of another program on the file only delays reading and writing', async () => {
    await fs.writeFile(join(pasta, 'n.json'), '41')
    falhar('readFile', 'EBUSY', 2)
    falhar('rename', 'EPERM', 2)
    expect(await contador().mudar(mais(1))).toBe(42)
    expect(await fs.readdir(pasta)).toEqual(['n.json'])
  })

  test('a failed write reaches whoever asked and keeps the old content; memory goes on, and the next one brings all', async () => {
    const n = lembrado()
    await n.mudar(mais(1))
    falhar('rename', 'ENOSPC', 1)
    await expect(n.mudar(mais(10))).rejects.toThrow('ENOSPC')
    expect([await fs.readdir(pasta), await noDisco()]).toEqual([[basename(contador().caminho)], '1'])
    // Reading doesn't bring back the 1 from the disk while memory has a change that isn't written
    // yet.
    expect([n.atual, await n.ler()]).toEqual([11, 11])
    await n.mudar(mais(100))
    expect([n.atual, await noDisco()]).toEqual([111, '111'])
  })

  test('what a full disk has refused is written when there is room, though nobody changes anything', async () => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    const n = lembrado()
    // One refusal meets the change itself, the other a later try that nobody asked for.
    falhar('rename', 'ENOSPC', 2)
    await expect(n.mudar(mais(1))).rejects.toThrow('ENOSPC')
    const maisTarde = () => {
      vi.advanceTimersByTime(60_000)
      return noDisco().catch(() => 'nada')
    }
    expect(await maisTarde()).toBe('nada')
    // Each look lets another minute pass, until a try succeeds.
    await expect.poll(maisTarde).toBe('1')
  })

  test('a change that throws writes nothing', async () => {
    await contador().mudar(mais(1))
    // The function runs before anything is set aside or written, so its error leaves the file as
    // it was.
    const recusa = contador().mudar(() => {
      throw new Error('não')
    })
    await expect(recusa).rejects.toThrow('não')
    expect(await contador().ler()).toBe(1)
  })
})
