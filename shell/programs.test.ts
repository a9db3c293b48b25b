import { expect, test } from 'vitest'
import { desktopWith } from '../test/dubles/desktop'
import { run } from './programs'

test('a program out of time is ended with everything it started', async () => {
  // Whatever holds its output open keeps the run from ending, so the one in the background must be gone too.
  desktopWith({ lento: '/bin/sleep 30 & wait' })
  const { code } = await run('lento', [], { signal: AbortSignal.timeout(200) })
  expect(code).toBeNull()
})

test('a program that ends without reading its input is no fault', async () => {
  desktopWith({ surdo: 'exit 3' })
  expect(await run('surdo', [], { input: 'x'.repeat(1_000_000) })).toMatchObject({ code: 3 })
})
