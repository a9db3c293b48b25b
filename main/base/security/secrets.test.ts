import fs from 'node:fs/promises'
import { join } from 'node:path'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { emDados, usarPastaDeDados } from '../disco/dados'
import { redact, secretValues } from './redact'
import { encryptionAvailability, hint, SecretStore, type Sistema } from './secrets'

let pasta: string
let arquivo: string
beforeEach(async () => {
  pasta = await pastaDoTeste()
  usarPastaDeDados(pasta)
  arquivo = emDados('segredosDoElectron')
})
afterEach(() => {
  vi.restoreAllMocks()
  for (const valor of secretValues.ordenados) secretValues.delete(valor)
})

/** Encrypts with a key that can be another one the next time, as after a change of the system's keychain. */
function sistema({
  chave = 'k1',
  pronto = true,
  disponivel = true,
  platform = 'linux',
  backend = 'kwallet5',
} = {}) {
  return {
    app: { isReady: () => pronto },
    safeStorage: {
      isEncryptionAvailable: () => disponivel,
      getSelectedStorageBackend: () => backend,
      encryptString: texto => Buffer.from(`${chave}:${Buffer.from(texto).toString('base64')}`),
      decryptString: bytes => {
        const [com, texto = ''] = bytes.toString().split(':')
        if (com !== chave) throw new Error('chave errada')
        return Buffer.from(texto, 'base64').toString()
      },
    },
    platform,
  } as Sistema
}

async function cofre(opcoes = {}) {
  const store = new SecretStore(arquivo, sistema(opcoes))
  return { store, modo: await store.load() }
}

test('keeps secrets encrypted between runs, knows them for masking and shows hints alone', async () => {
  const { store } = await cofre()
  expect(store.status()).toEqual({})
  expect(await store.set('anthropic.apiKey', 'uma-chave-de-teste')).toEqual({ mode: 'persisted' })
  await store.set('deploy.loja.token', 'senha-curta')
  expect(await fs.readFile(arquivo, 'utf8')).not.toContain('chave-de-teste')
  // On Windows the folder keeps others out.
  if (process.platform !== 'win32') expect((await fs.stat(arquivo)).mode & 0o077).toBe(0)

  secretValues.delete('uma-chave-de-teste')
  const { store: outro } = await cofre()
  expect(outro.get('anthropic.apiKey')).toBe('uma-chave-de-teste')
  expect(redact('x uma-chave-de-teste')).toBe('x [redigido]')
  expect(outro.status()).toEqual({
    'anthropic.apiKey': { configured: true, hint: '••••este' },
    'deploy.loja.token': { configured: true, hint: '••••' },
  })
})

test('a folder that a connector was told may also be in a command line, and a credential may not', async () => {
  const guardados = { 'mcp.notas.PASTA': '/home/ana/notas', 'mcp.notas.API_TOKEN': 'segredo-da-ana' }
  const { store } = await cofre()
  for (const [chave, valor] of Object.entries(guardados)) await store.set(chave, valor)
  await cofre()
  expect(['/home/ana/notas/site', '--com=segredo-da-ana'].map(arg => secretValues.estaEm(arg))).toEqual([
    false,
    true,
  ])
})

test.each([
  ['1234', '••••'],
  ['12345678901', '••••'],
  ['123456789012', '••••9012'],
])('the hint of %s is %s', (valor, esperado) => {
  expect(hint(valor)).toBe(esperado)
})

describe('without real encryption', () => {
  test.each([
    ['app-nao-pronto', { pronto: false, disponivel: false }],
    ['indisponivel', { disponivel: false, backend: 'basic_text' }],
    ['linux-backend:basic_text', { backend: 'basic_text' }],
    ['linux-backend:unknown', { backend: 'unknown' }],
  ])('says %s', (why, opcoes) => {
    expect(encryptionAvailability(sistema(opcoes))).toEqual({ ok: false, why })
  })

  test('other systems have no backend to distrust', () => {
    expect(encryptionAvailability(sistema({ platform: 'win32', backend: 'unknown' }))).toEqual({ ok: true })
  })

  test('secrets work for the session, and the file is neither read nor written', async () => {
    await (await cofre()).store.set('anthropic.apiKey', 'guardada-antes')
    const antes = await fs.readFile(arquivo)
    const { store } = await cofre({ backend: 'basic_text' })
    expect(store.get('anthropic.apiKey')).toBeNull()
    expect(await store.set('sketchfab.token', 'so-nesta-sessao')).toEqual({
      mode: 'ephemeral',
      why: 'linux-backend:basic_text',
    })
    expect(store.get('sketchfab.token')).toBe('so-nesta-sessao')
    expect(await fs.readFile(arquivo)).toEqual(antes)
  })
})

test('a file that cannot be decrypted is kept aside, not written over', async () => {
  await (await cofre()).store.set('anthropic.apiKey', 'chave-de-ontem')
  const antes = await fs.readFile(arquivo)
  const { store, modo } = await cofre({ chave: 'k2' })
  expect([modo, store.status()]).toEqual([{ mode: 'persisted' }, {}])
  await store.set('sketchfab.token', 'chave-de-hoje')
  const [deLado = ''] = (await fs.readdir(pasta)).filter(nome => nome.includes('.ilegivel-'))
  expect(await fs.readFile(join(pasta, deLado))).toEqual(antes)
  expect((await cofre({ chave: 'k2' })).store.get('sketchfab.token')).toBe('chave-de-hoje')
})

test('our own layer takes along what it stored in Electron’s file, once, and leaves what Electron stored', async () => {
  const naCamada = async (opcoes = {}) => {
    const store = new SecretStore(emDados('segredosDaCamada'), sistema(opcoes))
    await store.load()
    return store
  }
  await (await cofre({ chave: 'electron' })).store.set('sketchfab.token', 'chave-do-electron')
  expect((await naCamada()).status()).toEqual({})
  expect((await cofre({ chave: 'electron' })).store.get('sketchfab.token')).toBe('chave-do-electron')

  await fs.rm(arquivo)
  await (await cofre()).store.set('anthropic.apiKey', 'chave-da-camada')
  const store = await naCamada()
  expect(store.get('anthropic.apiKey')).toBe('chave-da-camada')
  await store.clear('anthropic.apiKey')
  expect((await naCamada()).status()).toEqual({})
  expect(await fs.readdir(pasta)).toEqual(['secrets.camada.v1.bin'])
})

test('a key cleared right after it was set stays cleared', async () => {
  const { store } = await cofre()
  await Promise.all([store.set('anthropic.apiKey', 'uma-chave-de-teste'), store.clear('anthropic.apiKey')])
  expect((await cofre()).store.get('anthropic.apiKey')).toBeNull()
})

test('two runs on one folder keep the secrets of both, and a cleared one stays out', async () => {
  const [{ store: um }, { store: outro }] = [await cofre(), await cofre()]
  await um.set('anthropic.apiKey', 'chave-de-um')
  await outro.set('sketchfab.token', 'chave-do-outro')
  await um.set('scrapper.googleKey', 'mais-uma-chave')
  await um.clear('anthropic.apiKey')
  await outro.set('deploy.loja.token', 'do-outro')
  expect(Object.keys((await cofre()).store.status()).sort()).toEqual([
    'deploy.loja.token',
    'scrapper.googleKey',
    'sketchfab.token',
  ])
})

describe('masking follows the store', () => {
  test('a replaced value is masked until the new one is stored, and longer where another key holds it', async () => {
    const { store } = await cofre()
    await store.set('mcp.a.token', 'valor-antigo')
    await store.set('mcp.b.token', 'valor-antigo')
    await store.set('mcp.a.token', 'valor-novo')
    expect(redact('valor-antigo valor-novo')).toBe('[redigido] [redigido]')
    const troca = store.set('mcp.b.token', 'valor-novo')
    expect(redact('valor-antigo valor-novo')).toBe('[redigido] [redigido]')
    await troca
    expect(redact('valor-antigo valor-novo')).toBe('valor-antigo [redigido]')
  })

  test('a failed write fails the request; the new value holds and both stay masked', async () => {
    const { store } = await cofre()
    await store.set('anthropic.apiKey', 'valor-antigo')
    vi.spyOn(fs, 'rename').mockRejectedValueOnce(new Error('disco cheio'))
    await expect(store.set('anthropic.apiKey', 'valor-novo')).rejects.toThrow('disco cheio')
    expect(store.get('anthropic.apiKey')).toBe('valor-novo')
    expect(redact('valor-antigo valor-novo')).toBe('[redigido] [redigido]')
  })
})
