/*
 * Tests how the agent's program is found and how a person gets to sign in with it, either in a
 * terminal that is opened or by pasting a command. Small shell scripts stand in for cmd.exe,
 * PowerShell and the agent and write down the arguments they get, which is why two of the tests
 * are skipped on Windows.
 */
import { execFile } from 'node:child_process'
import { mkdir, readFile, realpath, writeFile } from 'node:fs/promises'
import { homedir, tmpdir } from 'node:os'
import { basename, join } from 'node:path'
import { promisify } from 'node:util'
import { expect, onTestFinished, test, vi } from 'vitest'
import { pastaDoTeste } from '../../test/pasta'
import { comoNo } from '../../test/sistema'
import { comandoDeLogin } from './comandoDeLogin'
import { ClaudeBinaryNotFoundError, resolveClaudeBinary } from './executavel'
import { abrirLoginDoClaude } from './login'

test('a missing program is told with what is missing', () => {
  const semPacote = () => {
    throw new Error('Cannot find module')
  }
  // Two ways to miss it: the lookup itself throws, or it names a package.json in a folder that
  // isn't there.
  expect(() => resolveClaudeBinary(semPacote)).toThrow('ausente — reinstale sem --omit=optional')
  const vazio = join(tmpdir(), 'nenhuma', 'package.json')
  expect(() => resolveClaudeBinary(() => vazio)).toThrow(ClaudeBinaryNotFoundError)
})

test.skipIf(process.platform === 'win32')('the login runs in a terminal that isn’t waited for', async () => {
  const pasta = await pastaDoTeste()
  // Registered before anything is stubbed, so that a failed expectation leaves no variable behind
  // for other tests.
  onTestFinished(() => void vi.unstubAllEnvs())
  const cmd = join(pasta, 'cmd')
  vi.stubEnv('ComSpec', cmd)
  comoNo('win32')
  // Nothing lies at the path in ComSpec yet, so starting it fails, and the failure comes back as a
  // reason instead of a rejection.
  expect(await abrirLoginDoClaude()).toEqual({ ok: false, motivo: expect.stringContaining('ENOENT') })

  // The sixth argument is the program's bare name; looking it up shows that its folder is on the
  // path. The notes get their final name only when complete, so the waiting reader below can't see
  // half of them.
  const anotar = `(pwd; printf '%s|' "$@"; command -v "$6") > "$0.novo"; mv "$0.novo" "$0.anotado"`
  await writeFile(cmd, `#!/bin/sh\n${anotar}; sleep 3`, { mode: 0o755 })
  expect(await abrirLoginDoClaude()).toEqual({ ok: true })
  const claude = resolveClaudeBinary()
  const linhas = await vi.waitFor(() => readFile(`${cmd}.anotado`, 'utf8'))
  // The empty piece after "start" is the window title, without which start could take a quoted
  // program for the title.
  const args = `/c|start||${cmd}|/k|${basename(claude)}|auth|login|`
  expect(linhas).toBe(`${await realpath(homedir())}\n${args}${claude}\n`)
  comoNo('darwin')
  expect(await abrirLoginDoClaude()).toEqual({ ok: false, motivo: 'por enquanto só no Windows' })
})

test.skipIf(process.platform === 'win32')(
  'the command signs in when it is pasted, whatever the path',
  async () => {
    // The apostrophe, spaces, "&", brackets and "$" each mean something to a shell, so this path
    // has to arrive quoted.
    const pasta = join(await pastaDoTeste(), "Ana d'Ávila & Cia (nova) $HOME")
    await mkdir(pasta)
    const colar = async (comando: string) => {
      // The test's folder comes first, so "powershell" finds the script written below.
      const env = { PATH: `${pasta}:${process.env.PATH}` }
      return (await promisify(execFile)('sh', ['-c', comando], { env })).stdout
    }
    for (const nome of ['claude', 'powershell'])
      await writeFile(join(pasta, nome), `#!/bin/sh\nprintf '%s|' "$@"`, { mode: 0o755 })
    expect(await colar(comandoDeLogin(join(pasta, 'claude')))).toBe('auth|login|')
    expect(comandoDeLogin('/opt/Mivo/@a/claude')).toBe('/opt/Mivo/@a/claude auth login')

    // Git's Bash must leave the backslashes alone, and PowerShell takes two quotes for one.
    comoNo('win32')
    // Each doubled backslash is a single one in the path. Within double quotes sh keeps a
    // backslash before letters and "@", so the path arrives whole.
    const noWindows = comandoDeLogin("C:\\Users\\Ana d'Ávila\\@a\\claude.exe")
    expect(await colar(noWindows)).toBe("-c|& 'C:\\Users\\Ana d''Ávila\\@a\\claude.exe' auth login|")
  },
)
