import { readFile, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { basename, dirname, join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { pastaDoTeste } from '../../test/pasta'
import { ClaudeBinaryNotFoundError, resolveClaudeBinary } from './executavel'
import { abrirLoginDoClaude } from './login'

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
  const cmd = join(pasta, 'cmd')
  vi.stubEnv('ComSpec', cmd)
  expect(await abrirLoginDoClaude('win32')).toEqual({ ok: false, motivo: expect.stringContaining('ENOENT') })

  const anotar = `(pwd; printf '%s|' "$@") > "$0.novo"; mv "$0.novo" "$0.anotado"`
  await writeFile(cmd, `#!/bin/sh\n${anotar}; sleep 3`, { mode: 0o755 })
  expect(await abrirLoginDoClaude('win32')).toEqual({ ok: true })
  const claude = resolveClaudeBinary()
  const linhas = await vi.waitFor(() => readFile(`${cmd}.anotado`, 'utf8'))
  expect(linhas).toBe(`${dirname(claude)}\n/c|start||${cmd}|/k|.\\${basename(claude)}|auth|login|`)
  expect(await abrirLoginDoClaude('darwin')).toEqual({ ok: false, motivo: 'por enquanto só no Windows' })
})
