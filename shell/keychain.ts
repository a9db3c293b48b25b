// Encrypts the application's secrets with a key that only the system's keyring keeps. Without a keyring there's no
// encryption, and the application then keeps its secrets in memory: a key in a file would protect nothing.
import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import type * as Electron from 'electron'
import { run } from './programs'

/** The keyring's item, found again by this pair. */
const ITEM = ['mivo', 'chave-dos-segredos']

/** The window waits for the answer, so a keyring that hangs counts as none. */
const LIMIT_MS = 2000

const VERSION = Buffer.from('mivo1')
const CIPHER = 'aes-256-gcm'
const KEY_BYTES = 32
const NONCE_BYTES = 12
const TAG_BYTES = 16

let backend: ReturnType<Electron.SafeStorage['getSelectedStorageBackend']> = 'unknown'
let key: Buffer | undefined

/** To be awaited before the application is ready, as it asks for everything else at once. Never fails. */
export async function prepareKeychain(): Promise<void> {
  key = await keyFromKeyring(AbortSignal.timeout(LIMIT_MS)).catch(() => undefined)
  backend = key ? 'gnome_libsecret' : 'basic_text'
}

async function keyFromKeyring(signal: AbortSignal): Promise<Buffer | undefined> {
  const kept = await search(signal)
  if (kept !== 'none') return kept
  const input = randomBytes(KEY_BYTES).toString('base64')
  await run('secret-tool', ['store', '--label=Mivo', ...ITEM], { input, signal })
  // What counts is what the keyring will give next time.
  const stored = await search(signal)
  return stored === 'none' ? undefined : stored
}

/**
 * Searching never asks the person to unlock the keyring, and it tells a locked item from a missing one. Taking the
 * first for the second would replace the key and lose every secret.
 */
async function search(signal: AbortSignal): Promise<Buffer | 'none' | undefined> {
  const { code, stdout } = await run('secret-tool', ['search', ...ITEM], { signal })
  if (code !== 0) return undefined
  if (stdout === '') return 'none'
  const found = Buffer.from(/^secret = (.*)$/m.exec(stdout)?.[1] ?? '', 'base64')
  return found.length === KEY_BYTES ? found : undefined
}

function availableKey(): Buffer {
  if (!key) throw new Error('O chaveiro do sistema não está disponível.')
  return key
}

export const safeStorage = {
  isEncryptionAvailable: () => key !== undefined,

  getSelectedStorageBackend: () => backend,

  encryptString(text: string): Buffer {
    const nonce = randomBytes(NONCE_BYTES)
    const cipher = createCipheriv(CIPHER, availableKey(), nonce).setAAD(VERSION)
    const data = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()])
    return Buffer.concat([VERSION, nonce, cipher.getAuthTag(), data])
  },

  decryptString(encrypted: Buffer): string {
    const nonceAt = VERSION.length
    const tagAt = nonceAt + NONCE_BYTES
    const dataAt = tagAt + TAG_BYTES
    if (encrypted.length < dataAt || !encrypted.subarray(0, nonceAt).equals(VERSION))
      throw new Error('Estes dados não foram cifrados pelo Mivo.')
    const decipher = createDecipheriv(CIPHER, availableKey(), encrypted.subarray(nonceAt, tagAt))
      .setAAD(VERSION)
      .setAuthTag(encrypted.subarray(tagAt, dataAt))
    return Buffer.concat([decipher.update(encrypted.subarray(dataAt)), decipher.final()]).toString('utf8')
  },
} satisfies Pick<
  Electron.SafeStorage,
  'isEncryptionAvailable' | 'getSelectedStorageBackend' | 'encryptString' | 'decryptString'
>
