import { mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { garantirPacotes } from './instalacao'

let pasta: string
beforeAll(async () => {
  pasta = await mkdtemp(join(tmpdir(), 'instalacao-'))
})
afterAll(() => rm(pasta, { recursive: true, force: true }))

test('what an install left half done is made anew, and nobody else’s packages are touched', async () => {
  const realRoot = join(pasta, 'Loja - Copy')
  const modulos = join(realRoot, 'node_modules')
  let vezes = 0
  const npm = (terminou: boolean) => async () => {
    await writeFile(join(modulos, `${++vezes}`), '')
    return terminou
  }
  await mkdir(realRoot)
  expect(await garantirPacotes(realRoot, npm(true))).toBe(true)
  expect(vezes).toBe(0) // Without a "package.json" there is nothing to install.

  await writeFile(join(realRoot, 'package.json'), '{}')
  expect(await garantirPacotes(realRoot, npm(false))).toBe(false)
  await expect(garantirPacotes(realRoot, () => Promise.reject(new Error('fim')))).rejects.toThrow('fim')
  expect(await garantirPacotes(realRoot, npm(true))).toBe(true)
  expect(await readdir(modulos)).toEqual(['2'])
  expect(await garantirPacotes(realRoot, npm(true))).toBe(true)
  expect(vezes).toBe(2)

  const { platform, arch } = process
  for (const [programa, total] of [
    [`@esbuild/${platform}-${arch}`, 2],
    [`@esbuild/${platform}-m68k`, 3],
    ['@rolldown/pluginutils', 3],
    [`@rolldown/binding-${platform}-${arch}-gnu`, 3],
    [`@rolldown/binding-${platform}-m68k-gnu`, 4],
  ] as const) {
    await mkdir(join(modulos, programa), { recursive: true })
    expect([await garantirPacotes(realRoot, npm(true)), vezes]).toEqual([true, total])
    await rm(join(modulos, dirname(programa)), { recursive: true, force: true })
  }

  await rm(modulos, { recursive: true })
  await garantirPacotes(realRoot, npm(false))
  await rm(modulos, { recursive: true })
  await mkdir(modulos)
  await writeFile(join(modulos, 'da pessoa'), '')
  expect(await garantirPacotes(realRoot, npm(true))).toBe(true)
  expect(await readdir(modulos)).toEqual(['da pessoa'])
})

test('what npm writes for cmd.exe finds its program in a folder such as "Pão & Cia", also when the agent has installed it', async () => {
  const realRoot = join(pasta, 'Pão & Cia - Copy')
  const comando = join(realRoot, 'node_modules/.bin/vite.cmd')
  await mkdir(dirname(comando), { recursive: true })
  await writeFile(join(realRoot, 'package.json'), '{}')
  await writeFile(comando, '@ECHO off\r\n:find_dp0\r\nSET dp0=%~dp0\r\nEXIT /b\r\n')
  expect(await garantirPacotes(realRoot, () => Promise.reject(new Error('estão aí')))).toBe(true)
  expect(await readFile(comando, 'utf8')).toBe('@ECHO off\r\n:find_dp0\r\nSET "dp0=%~dp0"\r\nEXIT /b\r\n')
})
