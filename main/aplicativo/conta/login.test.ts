import { execFile } from 'node:child_process'
import { mkdir, readFile, realpath, writeFile } from 'node:fs/promises'
import { homedir, tmpdir } from 'node:os'
import { basename, join } from 'node:path'
import { promisify } from 'node:util'
import { expect, onTestFinished, test, vi } from 'vitest'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { comoNo } from '../../../test/apoio/sistema'
import { ClaudeBinaryNotFoundError, resolveClaudeBinary } from '../maquina/claude'
import { abrirLoginDoClaude, comandoDeLogin } from './login'

const { PATH } = process.env

test('a missing program is told with what is missing', () => {
  const semPacote = () => {
    throw new Error('Cannot find module')
  }
  expect(() => resolveClaudeBinary(semPacote)).toThrow('ausente — reinstale sem --omit=optional')
  const vazio = join(tmpdir(), 'nenhuma', 'package.json')
  expect(() => resolveClaudeBinary(() => vazio)).toThrow(ClaudeBinaryNotFoundError)
})

test.skipIf(process.platform === 'win32')('the login runs in a terminal that isn’t waited for', async () => {
  const pasta = await pastaDoTeste()
  onTestFinished(() => void vi.unstubAllEnvs())
  const claude = resolveClaudeBinary()
  const login = `${comandoDeLogin(claude)}; exec "\${SHELL:-sh}"`
  const comoTerminal = async (nome: string, anotar: string) => {
    const programa = join(pasta, nome)
    const script = `#!/bin/sh\n(pwd; ${anotar}) > "$0.novo"; mv "$0.novo" "$0.anotado"; sleep 3`
    await writeFile(programa, script, { mode: 0o755 })
    expect(await abrirLoginDoClaude()).toEqual({ ok: true })
    const casa = `${await realpath(homedir())}\n`
    const visto = await vi.waitFor(() => readFile(`${programa}.anotado`, 'utf8'))
    expect(visto.slice(0, casa.length)).toBe(casa)
    return visto.slice(casa.length)
  }

  const cmd = join(pasta, 'cmd')
  vi.stubEnv('ComSpec', cmd)
  comoNo('win32')
  expect(await abrirLoginDoClaude()).toEqual({ ok: false, motivo: expect.stringContaining('ENOENT') })
  expect(await comoTerminal('cmd', `printf '%s|' "$@"; command -v "$6"`)).toBe(
    `/c|start||${cmd}|/k|${basename(claude)}|auth|login|${claude}\n`,
  )

  comoNo('linux')
  vi.stubEnv('PATH', pasta)
  expect(await abrirLoginDoClaude()).toMatchObject({ ok: false })
  vi.stubEnv('PATH', `${pasta}:${PATH}`)
  expect(await comoTerminal('xdg-terminal-exec', `printf '%s|' "$@"`)).toBe(`sh|-c|${login}|`)
  comoNo('darwin')
  expect(await comoTerminal('open', 'cat "$1"; rm -r "$(dirname "$1")"')).toContain(login)
})

test.skipIf(process.platform === 'win32')(
  'the command signs in when it is pasted, whatever the path',
  async () => {
    const pasta = join(await pastaDoTeste(), "Ana d'Ávila & Cia (nova) $HOME")
    await mkdir(pasta)
    const colar = async (comando: string) => {
      const env = { PATH: `${pasta}:${process.env.PATH}` }
      return (await promisify(execFile)('sh', ['-c', comando], { env })).stdout
    }
    for (const nome of ['claude', 'powershell'])
      await writeFile(join(pasta, nome), `#!/bin/sh\nprintf '%s|' "$@"`, { mode: 0o755 })
    expect(await colar(comandoDeLogin(join(pasta, 'claude')))).toBe('auth|login|')
    expect(comandoDeLogin('/opt/Mivo/@a/claude')).toBe('/opt/Mivo/@a/claude auth login')

    // Git's Bash must leave the backslashes alone, and PowerShell takes two quotes for one.
    comoNo('win32')
    const noWindows = comandoDeLogin("C:\\Users\\Ana d'Ávila\\@a\\claude.exe")
    expect(await colar(noWindows)).toBe("-c|& 'C:\\Users\\Ana d''Ávila\\@a\\claude.exe' auth login|")
  },
)
