/*
 * Checks encryption against a scripted secret-tool, whose stored key the tests reach through the
 * file "item". Key and backend are module state that outlives a test, so each test sets up its
 * desktop before it awaits prepareKeychain; calling that again plays a later run.
 */
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { desktopWith, KEYRING } from '../test/dubles/desktop'
import { prepareKeychain, safeStorage } from './keychain'

test('what one run encrypts another can read, with the key in the keyring alone', async () => {
  const { folder } = desktopWith({ 'secret-tool': KEYRING })
  await prepareKeychain()
  expect(safeStorage.isEncryptionAvailable()).toBe(true)
  expect(safeStorage.getSelectedStorageBackend()).toBe('gnome_libsecret')
  const text = '{"chave":"ção 🔑"}'
  const encrypted = safeStorage.encryptString(text)
  expect(safeStorage.encryptString(text)).not.toEqual(encrypted)
  const key = readFileSync(join(folder, 'item'), 'utf8')
  await prepareKeychain()
  expect(safeStorage.decryptString(encrypted)).toBe(text)
  expect(readFileSync(join(folder, 'item'), 'utf8')).toBe(key)
})

test('refuses changed, cut and foreign data', async () => {
  const { folder } = desktopWith({ 'secret-tool': KEYRING })
  await prepareKeychain()
  const encrypted = safeStorage.encryptString('segredo')
  // Version, nonce and tag take 5 + 12 + 16 = 33 bytes and the text 7 more. Cuts below 33 fail the
  // length check, longer ones the tag.
  for (const at of encrypted.keys()) {
    const changed = Buffer.from(encrypted)
    changed[at]! ^= 1
    expect(() => safeStorage.decryptString(changed), `byte ${at}`).toThrow()
    expect(() => safeStorage.decryptString(encrypted.subarray(0, at)), `cut at ${at}`).toThrow()
  }
  // The new key has the 32 bytes that search demands, so only the tag can tell that it's the wrong
  // one.
  writeFileSync(join(folder, 'item'), Buffer.alloc(32, 7).toString('base64'))
  await prepareKeychain()
  expect(() => safeStorage.decryptString(encrypted)).toThrow()
})

// The locked case prints an item without a secret line, which must not count as "none": any call
// but a search would write the file "item".
test.each([
  ['is missing', {}],
  ['has no service', { 'secret-tool': 'exit 1' }],
  ['is locked', { 'secret-tool': `[ $1 = search ] && printf '[/1]\\nlabel = \\n' || echo > "$HERE/item"` }],
  ['takes nothing new', { 'secret-tool': '[ $1 = search ]' }],
  ['never answers', { 'secret-tool': '/bin/sleep 30' }],
])('a keyring that %s means no encryption, soon', async (_case, scripts) => {
  const { folder } = desktopWith(scripts)
  const begun = performance.now()
  await prepareKeychain()
  // Well above the limit of 2 seconds, yet below the 30 that the hanging script sleeps.
  expect(performance.now() - begun).toBeLessThan(20_000)
  expect(safeStorage.isEncryptionAvailable()).toBe(false)
  expect(safeStorage.getSelectedStorageBackend()).toBe('basic_text')
  expect(() => safeStorage.encryptString('segredo')).toThrow('chaveiro')
  expect(existsSync(join(folder, 'item')), 'a key was replaced').toBe(false)
})
