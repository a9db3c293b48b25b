/*
 * Tests where the agent's configuration is looked for and what there counts as a login. The tests
 * share one temporary folder, made afresh before each of them and deleted afterwards, and the
 * second reaches it through the environment variable.
 */
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises'
import { homedir, tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { claudeConfigDir, detectLocalSubscription } from './conta'

let pasta: string
beforeEach(async () => {
  pasta = await mkdtemp(join(tmpdir(), 'mivo-conta-'))
})
afterEach(async () => {
  vi.unstubAllEnvs()
  await rm(pasta, { recursive: true })
})

test('an empty variable leaves the configuration in the home folder', () => {
  expect(claudeConfigDir({ CLAUDE_CONFIG_DIR: '' })).toBe(join(homedir(), '.claude'))
  expect(claudeConfigDir({ CLAUDE_CONFIG_DIR: pasta })).toBe(pasta)
})

test('a login file counts everywhere, a folder of sessions only on macOS', async () => {
  vi.stubEnv('CLAUDE_CONFIG_DIR', pasta)
  const em = detectLocalSubscription
  // Nothing is in the folder yet, so even macOS finds no login.
  expect(await em('darwin')).toBe(false)
  await mkdir(join(pasta, 'sessions'))
  expect([await em('darwin'), await em('linux')]).toEqual([true, false])
  // An empty file is enough, since only its existence is looked at.
  await writeFile(join(pasta, '.credentials.json'), '')
  expect([await em('win32'), await em('linux')]).toEqual([true, true])
})
