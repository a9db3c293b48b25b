import { mkdir, writeFile } from 'node:fs/promises'
import { homedir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { comoNo } from '../../../test/apoio/sistema'
import { claudeConfigDir, contaLocal, detectLocalSubscription, diagnosticarConta } from './conta'

let pasta: string
beforeEach(async () => {
  pasta = join(await pastaDoTeste(), 'claude')
  await mkdir(pasta)
  vi.stubEnv('CLAUDE_CONFIG_DIR', pasta)
})
afterEach(() => void vi.unstubAllEnvs())

const por = (rel: string, conteudo: unknown) => writeFile(join(pasta, rel), JSON.stringify(conteudo))

test('an empty variable leaves the configuration in the home folder', () => {
  expect(claudeConfigDir({ CLAUDE_CONFIG_DIR: '' })).toBe(join(homedir(), '.claude'))
  expect(claudeConfigDir({ CLAUDE_CONFIG_DIR: pasta })).toBe(pasta)
})

test('a login file counts everywhere; on macOS, where none is written, the agent’s program knows', async () => {
  const em = (sistema: NodeJS.Platform) => {
    comoNo(sistema)
    return detectLocalSubscription()
  }
  vi.stubEnv('ANTHROPIC_API_KEY', 'de-outro-programa')
  await mkdir(join(pasta, 'sessions')) // Every agent leaves this, even where nobody ever signed in.
  expect(await em('darwin')).toBe(false)
  await por('.claude.json', { primaryApiKey: 'sk-ant-inventada' }) // With it, the agent's program counts as signed in.
  expect([await em('darwin'), await em('linux')]).toEqual([true, false])
  await por('.credentials.json', { mcpOAuth: {} }) // A connector's login, not the account's.
  expect(await em('linux')).toBe(false)
  await por('.credentials.json', {})
  expect([await em('win32'), await em('linux')]).toEqual([true, true])
})

test('the account comes from the first file that names one', async () => {
  expect(await contaLocal()).toBeNull()
  const ana = { emailAddress: 'ana@exemplo.com', seatTier: 'max', billingType: 'cartao' }
  await por('../.claude.json', { oauthAccount: ana })
  const daAna = { nome: 'ana', email: 'ana@exemplo.com', organizacao: null, plano: 'max' }

  const bia = { displayName: 'Bia', organizationName: 'Padaria', billingType: 'cartao' }
  const semConta = [{ oauthAccount: { displayName: '' } }, { oauthAccount: 'bia' }, [], null]
  const grande = { oauthAccount: bia, historico: 'x'.repeat(4 * 1024 * 1024) }
  for (const lido of [...semConta, grande]) {
    await por('.claude.json', lido)
    expect(await contaLocal()).toEqual(daAna)
  }
  await por('.claude.json', { oauthAccount: bia })
  expect(await contaLocal()).toEqual({ nome: 'Bia', email: '', organizacao: 'Padaria', plano: 'cartao' })
})

test('the diagnosis tells a program that was never run from one where nobody signed in', async () => {
  await por('.claude.json', {})
  const diagnostico = { pasta, pastaExiste: true, credencialExiste: false, configExiste: true }
  expect(await diagnosticarConta()).toMatchObject(diagnostico)
  vi.stubEnv('CLAUDE_CONFIG_DIR', join(pasta, 'nenhuma'))
  expect(await diagnosticarConta()).toMatchObject({ pastaExiste: false, configExiste: false })
})
