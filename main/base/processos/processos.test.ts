/*
 * Checks how children start, answer and end by launching real processes, mostly small scripts in
 * another node, instead of mocking `spawn`. `rodar` sends such a script through `runSafe` with the
 * temporary folder as its working directory. Behaviour that shows only when an application exits
 * is tried through `aplicativo`, which builds the code into that same folder and runs it in a
 * separate node, since exiting or faking the platform here would hit the test runner. Tests of
 * `runSafe` run side by side; those that touch state shared by this process, the stored secrets
 * and the tracked children, stand outside that group.
 */
import { execFile, spawn } from 'node:child_process'
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { promisify } from 'node:util'
import { build } from 'vite'
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { vive } from '../../../test/apoio/processo'
import { secretValues } from '../security/redact'
import { killAll, killTree, track } from './encerrar'
import { SecretInArgvError } from './iniciar'
import { type RunSafeOptions, runSafe } from './processos'
import { comandoDoWindows } from './windows'

let pasta: string
beforeAll(async () => {
  pasta = await mkdtemp(join(tmpdir(), 'processos-'))
})
afterAll(() => rm(pasta, { recursive: true, force: true }))

/** Runs a script in a node of its own. */
const rodar = (script: string, opcoes: Partial<RunSafeOptions> = {}) =>
  runSafe({ command: process.execPath, args: ['-e', script], cwd: pasta, env: {}, ...opcoes })

const executar = promisify(execFile)

/**
 * A killed process disappears a little after the signal, so this asks again until it is gone, for
 * at most four seconds.
 */
const acabou = (pid: number) => vi.waitFor(async () => expect(await vive(pid)).toBe(false), 4_000)

/** Starts a grandchild that shares its parent's output, and prints its id. Neither of them heeds SIGTERM. */
const TEIMOSOS = `
  const surdo = "process.on('SIGTERM', () => {}); setInterval(() => {}, 1000);"
  const neto = require('child_process').spawn(process.execPath, ['-e', surdo + 'console.log(process.pid)'], { stdio: 'inherit' })
  eval(surdo)
`

describe.concurrent('runSafe', () => {
  test('answers exit code and both outputs, and the child sees only the given environment', async () => {
    const script = `console.log(JSON.stringify(process.env)); console.error('aviso'); process.exitCode = 3`
    const { stdout, ...resto } = await rodar(script, { env: { SO_ISTO: 'sim' } })
    expect(resto).toEqual({ code: 3, stderr: 'aviso\n', timedOut: false, truncated: false })
    // Compared loosely because some systems add variables of their own to a child's environment.
    expect(JSON.parse(stdout)).toMatchObject({ SO_ISTO: 'sim' })
    expect(JSON.parse(stdout)).not.toHaveProperty('HOME')
  })

  test('letters cut between two pieces of output arrive whole', async () => {
    // The word takes six bytes, 1 + 2 + 2 + 1, written one at a time 15 ms apart, so both accented
    // letters arrive in halves.
    const script = `
      const bytes = Buffer.from('ação'); let i = 0
      setInterval(() => i < bytes.length ? process.stdout.write(bytes.subarray(i, ++i)) : process.exit(), 15)`
    expect((await rodar(script)).stdout).toBe('ação')
  })

  test('output past the cap is dropped, at most one piece later', async () => {
    // Writes 30 pieces of 100,000 characters, each once the one before is out: three times the
    // cap. Code 0 shows that the pipe is still read after the cap, or the child would block on it.
    const script = `
      const dizer = vezes => vezes && process.stdout.write('x'.repeat(1e5), () => dizer(vezes - 1))
      dizer(30)`
    const saida = await rodar(script, { maxOutputBytes: 1e6 })
    expect(saida).toMatchObject({ code: 0, truncated: true })
    // The cap is compared before a piece is added, so the last piece kept may carry the total past
    // 1,000,000, but not by more than its own length.
    expect(saida.stdout.length).toBeGreaterThanOrEqual(1e6)
    expect(saida.stdout.length).toBeLessThan(1.2e6)
  })

  // The first two fail through the child's `error` event, when it has no pid; the NUL makes
  // `spawn` itself throw. Both ways must give the same empty result.
  test.each([
    ['a program that does not exist', { command: 'programa-que-nao-existe' }],
    ['a folder that does not exist', { cwd: join(tmpdir(), 'pasta-que-nao-existe') }],
    ['an argument that no program can be given', { args: ['a\0b'] }],
  ])('%s is an answer without a code, not an exception', async (_, opcoes) => {
    const nada = { code: null, stdout: '', stderr: '', timedOut: false, truncated: false }
    expect(await rodar('', opcoes)).toEqual(nada)
  })

  test('at the time limit the child ends with everything it started, also when neither heeds the request', async () => {
    const saida = await rodar(TEIMOSOS, { timeoutMs: 500 })
    expect(saida).toMatchObject({ code: null, timedOut: true })
    // The output is the grandchild's pid. Had it printed nothing within the 500 ms, `Number('')`
    // would be 0 and the test would stop here.
    expect(Number(saida.stdout)).toBeGreaterThan(0)
    await acabou(Number(saida.stdout))
  })

  test.skipIf(process.platform === 'win32')(
    'answers although a grandchild keeps the pipes open',
    async () => {
      // The shell exits at once while `sleep` holds its pipes, so `close` doesn't come. The answer
      // comes from the wait of one second that `exit` starts, well before the limit of ten.
      const args = ['-c', 'echo pronto; sleep 20 & echo $!']
      const saida = await runSafe({ command: '/bin/sh', args, cwd: pasta, env: {}, timeoutMs: 10_000 })
      expect(saida).toMatchObject({ code: 0, timedOut: false })
      const [pronto, neto] = saida.stdout.split('\n')
      expect(pronto).toBe('pronto')
      // Ends the sleeper, which `runSafe` left alone. It would throw if the process were already
      // gone, so it also proves that the pipes were still held.
      process.kill(Number(neto))
    },
  )
})

test('a stored secret on the command line stops the child from being started', async () => {
  secretValues.add('chave-muito-secreta')
  try {
    // The secret is only part of a longer argument, so comparing whole arguments wouldn't find it.
    const tentativa = rodar('', { args: ['-e', '0', '--url=https://x/?k=chave-muito-secreta&y'] })
    await expect(tentativa).rejects.toThrow(SecretInArgvError)
  } finally {
    secretValues.delete('chave-muito-secreta')
  }
})

test('killAll ends every tracked tree; a child that has closed is never signalled again', async () => {
  const servidor = track(spawn(process.execPath, ['-e', 'setInterval(() => {}, 1000)'], { detached: true }))
  // Not awaited yet: `runSafe` runs up to its first `await` at once, so the child is already
  // started and tracked when `killAll` is called.
  const instalacao = rodar('setInterval(() => {}, 1000)')
  killAll()
  expect(await instalacao).toMatchObject({ code: null, timedOut: false })
  await acabou(servidor.pid!)

  const kill = vi.spyOn(process, 'kill')
  killTree(servidor)
  expect(kill).not.toHaveBeenCalled()
  kill.mockRestore()
})

/** Runs a script in an application that ends with it, as on another system if one is named, and answers what it prints. */
async function aplicativo(script: string, sistema: string = process.platform, env = {}): Promise<string> {
  // Both go into one build so that they share a single `encerrar` module. Built apart, each would
  // have its own record of children, and `killAll` would miss those that `iniciar` started.
  const input = ['encerrar.ts', 'iniciar.ts'].map(nome => join(import.meta.dirname, nome))
  const rollupOptions = { input, output: { entryFileNames: '[name].mjs' } }
  await build({ configFile: false, logLevel: 'error', build: { ssr: true, outDir: pasta, rollupOptions } })
  const modulo = (nome: string) => `await import(${JSON.stringify(pathToFileURL(join(pasta, nome)).href)})`
  // The platform is replaced before the modules load, which is why they are imported dynamically:
  // static imports would run first.
  const inicio = `
    Object.defineProperty(process, 'platform', { value: '${sistema}' })
    const { allEnded, killAll, killTree } = ${modulo('encerrar.mjs')}
    const { iniciar } = ${modulo('iniciar.mjs')}
    const rodar = script => iniciar({ command: process.execPath, args: ['-e', script], env: {} })`
  const args = ['--input-type=module', '-e', `${inicio}\n${script}`]
  return (await executar(process.execPath, args, { env: { ...process.env, ...env } })).stdout
}

test('a child that ignores the request does not outlive the application', async () => {
  const saida = await aplicativo(`
    const filho = rodar(${JSON.stringify(TEIMOSOS)})
    filho.stdout.once('data', neto => {
      process.stdout.write(filho.pid + ' ' + neto)
      killAll()
      process.exit()
    })`)
  const pids = saida.trim().split(' ').map(Number)
  expect(pids).toHaveLength(2)
  await Promise.all(pids.map(acabou))
})

test.skipIf(process.platform === 'win32').each([
  ['takes its time', 'killAll(); await allEnded()'],
  ['is ended at once', ''],
])('on Windows an application that %s leaves only after its children', async (_, despedida) => {
  const lugar = await pastaDoTeste()
  // Outside Windows a backslash is an ordinary character, so this is one file name inside `lugar`,
  // found through `PATH`.
  const taskkill = join(lugar, 'C:\\Windows\\System32\\taskkill.exe')
  // The delay exposes an application that leaves without waiting. With `/f /t /pid 123`, `$4` is
  // 123.
  const derrubar = '#!/bin/sh\nsleep 0.3; echo "$@" >> "$0.pedidos"; kill -9 "$4"'
  await writeFile(taskkill, derrubar, { mode: 0o755 })
  const script = `
    const findo = rodar('')
    await new Promise(saiu => findo.once('exit', saiu))
    killTree(findo)
    process.stdout.write(String(rodar('setInterval(() => {}, 1000)').pid))
    ${despedida}
    process.exit()`
  const pid = await aplicativo(script, 'win32', { PATH: `${lugar}:${process.env.PATH}`, SystemRoot: '' })
  // Asked once, without `acabou`: the child must be gone by the time the application has left.
  expect(await vive(Number(pid))).toBe(false)
  // Exactly one request: `findo` had exited before `killTree`, so nothing was asked for it.
  expect(await readFile(`${taskkill}.pedidos`, 'utf8')).toBe(`/f /t /pid ${pid}\n`)
})

// Each row holds a title, the command with its arguments, the expected line, or null where
// translating must throw, and whether the program is an `intermediario`. In the first row the
// backslash that ends `C:\a & b\` is doubled, since a single one would escape the closing quote.
test.each<[string, string[], string | null, boolean?]>([
  [
    'a script goes through cmd.exe, every part between quotes',
    ['C:\\VS Code\\bin\\code.cmd', 'C:\\a & b\\', '.'],
    'C:\\Windows\\System32\\cmd.exe /d /v:off /s /c ""C:\\VS Code\\bin\\code.cmd" "C:\\a & b\\\\" "."" verbatim',
  ],
  [
    'a whole command line reaches cmd.exe as it was typed',
    ['C:\\Windows\\System32\\cmd.exe', '/d', '/s', '/c', 'echo "a b" & dir'],
    'C:\\Windows\\System32\\cmd.exe /d /s /c "echo "a b" & dir" verbatim',
  ],
  ['a program is left to Node', ['C:\\node.exe', '-v'], 'C:\\node.exe -v'],
  [
    'what only starts others hangs below cmd.exe, as their family must be found after a crash',
    ['C:\\node.exe', 'npm-cli.js', 'run', 'dev'],
    'C:\\Windows\\System32\\cmd.exe /d /v:off /s /c ""C:\\node.exe" "npm-cli.js" "run" "dev"" verbatim',
    true,
  ],
  ['no variable may be expanded inside an argument', ['npm.cmd', '%PATH%'], null],
  ['no argument may end its own quotes', ['npm.cmd', '" & calc "'], null],
])('on Windows: %s', (_, [command = '', ...args], esperado, intermediario = false) => {
  const traduzir = () => {
    // Only translates and starts nothing, so these rows run on every system.
    const c = comandoDoWindows({ command, args, env: {}, intermediario })
    return [c.command, ...c.args, ...(c.windowsVerbatimArguments ? ['verbatim'] : [])].join(' ')
  }
  if (esperado === null) expect(traduzir).toThrow()
  else expect(traduzir()).toBe(esperado)
})
