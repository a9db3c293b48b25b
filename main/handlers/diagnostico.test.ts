/*
 * Checks the diagnosis requests: which answer comes back when the system is asked to open a
 * folder, and whether the agent's program, conversations and account are found. `sonda` is the one
 * dependency given, as these two requests use no other.
 */
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { pastaDoTeste } from '../../test/apoio/pasta'
import { desktopWith } from '../../test/dubles/desktop'
import { usarPastaDeDados } from '../base/disco/dados'
import type { HandlerDeps } from './deps'
import { diagnostico } from './diagnostico'

const CONTA = { provedor: 'firstParty' }
const pedir = diagnostico({ sonda: { conta: () => CONTA } } as unknown as HandlerDeps)

// Linux alone, as `xdg-open` is what gets replaced. The last row answers false although the
// command would succeed, so its exit code isn't all that counts.
test.runIf(process.platform === 'linux').each([
  ['dados', 'exit 0', true],
  ['projetos', '[ -d "$1" ]', true], // the folder is made first: there is no site yet
  ['uso', 'exit 2', false],
  ['logs', 'exit 0', false],
] as const)('opening the folder "%s", when the system says "%s", answers %s', async (qual, script, ok) => {
  usarPastaDeDados(await pastaDoTeste())
  desktopWith({ 'xdg-open': script })
  expect(await pedir.DIAGNOSTICO_ABRIR_PASTA({ qual })).toEqual({ ok })
})

test('the diagnosis finds the agent’s program, its conversations and its account', async () => {
  onTestFinished(() => void vi.unstubAllEnvs())
  vi.stubEnv('CLAUDE_CONFIG_DIR', '/casa/claude')
  const estado = await pedir.DIAGNOSTICO_ESTADO()
  expect(estado.achados[0]).toMatchObject({ nome: 'Claude Code', ok: true })
  expect(estado).toMatchObject({ contaDoSdk: CONTA, transcritos: join('/casa/claude', 'projects') })
})
