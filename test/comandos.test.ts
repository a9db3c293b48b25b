// `npm start` on machines that lack something: its own scripts, with stand-ins for npm, the build, Electron and our layer.
import { execFile } from 'node:child_process'
import { cp, mkdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { beforeEach, expect, test } from 'vitest'
import { pastaDoTeste } from './apoio/pasta'

const RAIZ = fileURLToPath(new URL('..', import.meta.url))

/** The code with which a stand-in notes that it was run. */
const contar = (nome: string) => `require('fs').appendFileSync(process.env.FEITOS, '${nome} ');`
/**
 * The installer's code is itself written to a file by this code, so JSON.stringify turns it into a
 * string literal inside the outer script. A run leaves "npm " in the notes, and a later run of
 * install.js adds "electron ", so the notes give the order of both.
 */
const NPM = `${contar('npm')} require('fs').mkdirSync('node_modules/electron', { recursive: true });
  require('fs').writeFileSync('node_modules/electron/install.js', ${JSON.stringify(contar('electron'))})`
/**
 * SEM_CHROMIUM is read when the built shell runs, not when it is built, so the same output can
 * fail in one start and print "aberto" in the next.
 */
const BUILD = `import { mkdirSync, writeFileSync } from 'node:fs'
  mkdirSync('out/shell', { recursive: true })
  writeFileSync('out/shell/index.js', 'if (process.env.SEM_CHROMIUM) process.exit(1); else console.log("aberto")')`

let pasta: string
beforeEach(async () => {
  pasta = await pastaDoTeste()
  for (const nome of ['main', 'bridge', 'shared', 'renderer', 'shell', 'tmp']) await mkdir(join(pasta, nome))
  for (const nome of ['scripts', 'package.json', 'package-lock.json'])
    await cp(join(RAIZ, nome), join(pasta, nome), { recursive: true })
  // Must come after the copy, because it replaces the build script that came along with the
  // scripts folder.
  await writeFile(join(pasta, 'scripts/build.mjs'), BUILD)
  await writeFile(join(pasta, 'npm.cjs'), NPM)
})

const feitos = () => readFile(join(pasta, 'feitos'), 'utf8')

/** Starts at a screen, as somebody who isn't root, unless told otherwise. */
const iniciar = (env: Record<string, string> = {}, usuario = 1000) =>
  new Promise<string>(terminou => {
    const tmp = join(pasta, 'tmp')
    // The child gets this environment instead of inheriting one. Values given by a test are spread
    // last, so they win over DISPLAY and the rest.
    const daqui = {
      npm_execpath: join(pasta, 'npm.cjs'),
      FEITOS: join(pasta, 'feitos'),
      TMPDIR: tmp,
      TEMP: tmp,
    }
    // Settles with the output whatever the exit code, so failed starts can be read too. Error
    // output is put first, which the pattern in the last test relies on. The preload replaces
    // getuid only where the platform has one.
    execFile(
      process.execPath,
      [
        ...['--import', `data:text/javascript,process.getuid&&=()=>${usuario}`],
        join(pasta, 'scripts/start.mjs'),
      ],
      { env: { PATH: process.env.PATH, DISPLAY: ':0', ...daqui, ...env } },
      (_erro, saida, erros) => terminou(erros + saida),
    )
  })

test.each([
  ['npm warn tar TAR_ENTRY_ERROR ENOSPC: no space left on device, write', 'o disco está cheio'],
  ['npm error code EACCES', 'não há permissão'],
  ['npm error code ENOTFOUND', 'confira a internet'],
])('what npm says in its own way, "%s", is told in ours', async (queixa, frase) => {
  await writeFile(join(pasta, 'npm.cjs'), `console.error('${queixa}'); process.exitCode = 1`)
  const dito = await iniciar()
  expect(dito).toContain(frase)
  expect(dito).not.toContain(queixa)
})

test('two at once install once', async () => {
  for (const dito of await Promise.all([iniciar(), iniciar()])) expect(dito).toContain('aberto')
  expect((await feitos()).match(/npm/g)).toHaveLength(1)
})

test('where Electron can’t be had it is tried again only as long as nothing opens without it', async () => {
  // Four starts in all leave one npm note and two electron notes: the installer runs a second
  // time, and the remaining starts open without it.
  expect(await iniciar({ SEM_CHROMIUM: '1' })).toContain('não deu para buscar o Electron')
  for (let vez = 0; vez < 3; vez++) expect(await iniciar()).toContain('aberto')
  expect(await feitos()).toBe('npm electron electron ')
})

test.runIf(process.platform === 'linux')('nobody waits for an Electron that couldn’t open here', async () => {
  expect(await iniciar({ DISPLAY: '' })).toContain('aberto')
  expect(await iniciar({}, 0)).toContain('aberto')
  expect(await feitos()).toBe('npm ')
})

test.skipIf(process.platform === 'win32')(
  'an Electron that opens no window gives way to our layer',
  async () => {
    // The first start lets npm create node_modules/electron. The mkdir below isn't recursive and
    // would fail without that folder.
    await iniciar()
    const electron = join(pasta, 'node_modules/electron')
    await mkdir(join(electron, 'dist'))
    await writeFile(join(electron, 'path.txt'), 'electron')
    await writeFile(join(electron, 'dist/chrome-sandbox'), '')
    // The program kills itself with TRAP unless ELECTRON_RUN_AS_NODE reaches it. The start below
    // sets that variable, so the expected complaint appears only if the start script keeps it from
    // the program.
    const programa = '#!/bin/sh\n[ "$ELECTRON_RUN_AS_NODE" ] || kill -TRAP $$'
    await writeFile(join(electron, 'dist/electron'), programa, { mode: 0o755 })
    expect(await iniciar({ ELECTRON_RUN_AS_NODE: '1' })).toMatch(/não abriu a janela.*aberto/s)
  },
)
