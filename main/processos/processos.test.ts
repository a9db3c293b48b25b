/*
 * Starts real child processes to check how they are limited and ended, and compares the command
 * lines made for Windows as plain text. Scripts print their environment or the id of a grandchild,
 * whose end is then confirmed with ps. The secret list and the set of tracked children are shared
 * by the whole module, so the tests that add a secret or call killAll here stand outside the
 * concurrent block.
 */
import { execFile, spawn } from 'node:child_process'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { promisify } from 'node:util'
import { build } from 'vite'
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest'
import { secretValues } from '../security/redact'
import { killAll, killTree, type RunSafeOptions, runSafe, SecretInArgvError, track } from './processos'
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

/** An orphan whose end nobody has taken note of yet stays in the list, marked Z. */
const acabou = (pid: number) =>
  vi.waitFor(async () => {
    // ps fails for an id that is gone; that becomes empty output, which the pattern accepts just
    // like a Z. Another state, such as Ss, throws and is looked at again until the time is up.
    const { stdout } = await executar('ps', ['-o', 'stat=', '-p', String(pid)]).catch(() => ({ stdout: '' }))
    expect(stdout).toMatch(/^(Z|$)/)
  }, 4_000)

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
    expect(JSON.parse(stdout)).toMatchObject({ SO_ISTO: 'sim' })
    expect(JSON.parse(stdout)).not.toHaveProperty('HOME')
  })

  test('letters cut between two pieces of output arrive whole', async () => {
    // The six bytes go out one at a time, so ç and ã, of two bytes each, arrive in halves.
    const script = `
      const bytes = Buffer.from('ação'); let i = 0
      setInterval(() => i < bytes.length ? process.stdout.write(bytes.subarray(i, ++i)) : process.exit(), 15)`
    expect((await rodar(script)).stdout).toBe('ação')
  })

  test('output past the cap is dropped, at most one piece later', async () => {
    // The cap is checked before a piece is added, so the piece that crosses it is kept whole;
    // hence the margin. Reading goes on afterwards, so the child isn't held up and still exits
    // with 0.
    const saida = await rodar(`process.stdout.write('x'.repeat(3e6))`, { maxOutputBytes: 1e6 })
    expect(saida).toMatchObject({ code: 0, truncated: true })
    expect(saida.stdout.length).toBeGreaterThanOrEqual(1e6)
    expect(saida.stdout.length).toBeLessThan(1.2e6)
  })

  test.each([
    ['a program that does not exist', { command: 'programa-que-nao-existe' }],
    ['a folder that does not exist', { cwd: join(tmpdir(), 'pasta-que-nao-existe') }],
    ['an argument that no program can be given', { args: ['a\0b'] }],
  ])('%s is an answer without a code, not an exception', async (_, opcoes) => {
    // The NUL makes spawn throw at once, while a missing program or folder comes as an error event
    // on a child without an id.
    const nada = { code: null, stdout: '', stderr: '', timedOut: false, truncated: false }
    expect(await rodar('', opcoes)).toEqual(nada)
  })

  test('at the time limit the child ends with everything it started, also when neither heeds the request', async () => {
    // On POSIX, SIGTERM goes to the group at 500 ms and is ignored; SIGKILL follows some 2 seconds
    // later and leaves no exit code.
    const saida = await rodar(TEIMOSOS, { timeoutMs: 500 })
    expect(saida).toMatchObject({ code: null, timedOut: true })
    expect(Number(saida.stdout)).toBeGreaterThan(0)
    await acabou(Number(saida.stdout))
  })

  test.skipIf(process.platform === 'win32')(
    'answers although a grandchild keeps the pipes open',
    async () => {
      // The shell exits at once, but sleep holds its stdout, so close would take 20 seconds. The
      // answer comes about a second after the exit.
      const args = ['-c', 'echo pronto; sleep 20 & echo $!']
      const saida = await runSafe({ command: '/bin/sh', args, cwd: pasta, env: {}, timeoutMs: 10_000 })
      expect(saida).toMatchObject({ code: 0, timedOut: false })
      const [pronto, neto] = saida.stdout.split('\n')
      expect(pronto).toBe('pronto')
      // A normal exit ends no descendants, so sleep is still running and has to be ended here.
      process.kill(Number(neto))
    },
  )
})

test('a stored secret on the command line stops the child from being started', async () => {
  secretValues.add('chave-muito-secreta')
  try {
    const tentativa = rodar('', { args: ['-e', '0', '--url=https://x/?k=chave-muito-secreta&y'] })
    await expect(tentativa).rejects.toThrow(SecretInArgvError)
  } finally {
    secretValues.delete('chave-muito-secreta')
  }
})

test('killAll ends every tracked tree; a child that has closed is never signalled again', async () => {
  const servidor = track(spawn(process.execPath, ['-e', 'setInterval(() => {}, 1000)'], { detached: true }))
  // Not awaited yet: runSafe tracks its child before its first await, so killAll already finds it.
  const instalacao = rodar('setInterval(() => {}, 1000)')
  killAll()
  expect(await instalacao).toMatchObject({ code: null, timedOut: false })
  await acabou(servidor.pid!)

  // killAll has forgotten this child, so after its exit killTree must return early. Nothing is
  // awaited while the spy is in place, so the checks that insistir makes on its timer aren't
  // counted.
  const kill = vi.spyOn(process, 'kill')
  killTree(servidor)
  expect(kill).not.toHaveBeenCalled()
  kill.mockRestore()
})

test('a child that ignores the request does not outlive the application', async () => {
  const entrada = join(import.meta.dirname, 'processos.ts')
  await build({
    configFile: false,
    logLevel: 'error',
    build: { ssr: entrada, outDir: pasta, rollupOptions: { output: { entryFileNames: 'processos.mjs' } } },
  })
  const modulo = pathToFileURL(join(pasta, 'processos.mjs')).href
  // Exits right after killAll, long before the 2 seconds of insisting are over, so it is left to
  // the exit handler to end the pair by force. Waiting for the first output makes sure that the
  // grandchild exists.
  const aplicativo = `
    import { spawn } from 'node:child_process'
    const { killAll, track } = await import(${JSON.stringify(modulo)})
    const filho = track(spawn(process.execPath, ['-e', ${JSON.stringify(TEIMOSOS)}], { detached: true }))
    filho.stdout.once('data', neto => {
      process.stdout.write(filho.pid + ' ' + neto)
      killAll()
      process.exit()
    })`
  const { stdout } = await executar(process.execPath, ['--input-type=module', '-e', aplicativo])
  const pids = stdout.trim().split(' ').map(Number)
  expect(pids).toHaveLength(2)
  await Promise.all(pids.map(acabou))
})

// The last entry is the expected command line, or null when the translation must throw. With /s,
// cmd.exe strips the outermost quotes, hence the extra pair around the whole; a backslash before a
// closing quote is doubled so that it doesn't escape it.
test.each([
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
  ['no variable may be expanded inside an argument', ['npm.cmd', '%PATH%'], null],
  ['no argument may end its own quotes', ['npm.cmd', '" & calc "'], null],
])('on Windows: %s', (_, [command, ...args], esperado) => {
  const traduzir = () => {
    const c = comandoDoWindows(command!, args, {})
    return [c.command, ...c.args, ...(c.windowsVerbatimArguments ? ['verbatim'] : [])].join(' ')
  }
  if (esperado === null) expect(traduzir).toThrow()
  else expect(traduzir()).toBe(esperado)
})
