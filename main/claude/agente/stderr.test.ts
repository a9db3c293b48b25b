/*
 * Feeds the listener a blank chunk, a harmless one and two that name the sandbox, and expects a
 * single ledger line.
 */
import { expect, test, vi } from 'vitest'
import { ouvirStderr } from './stderr'

test('a missing sandbox is told to the person once', () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const linhas: string[] = []
  const ouvir = ouvirStderr(({ target }) => linhas.push(target))
  for (const pedaco of ['\n', 'Loading', 'Sandbox disabled', 'no sandbox: bwrap']) ouvir(pedaco)
  expect(linhas).toEqual([expect.stringContaining('não está ativo')])
})
