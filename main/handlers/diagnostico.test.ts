import { expect, test } from 'vitest'
import { desktopWith } from '../../test/desktop'
import { diagnostico } from './diagnostico'

test.runIf(process.platform === 'linux').each([
  ['dados', 'exit 0', true],
  ['uso', 'exit 2', false],
  ['logs', 'exit 0', false],
] as const)('opening the folder "%s", when the system says "%s", answers %s', async (qual, script, ok) => {
  desktopWith({ 'xdg-open': script })
  expect(await diagnostico().DIAGNOSTICO_ABRIR_PASTA({ qual })).toEqual({ ok })
})
