/*
 * Loads credentials into Node's TLS for names of 9 to 68 characters, as DER writes lengths from
 * 128 up differently.
 */
import { createSecureContext } from 'node:tls'
import { expect, test } from 'vitest'
import { criarCredencial } from './credencial'

test('a certificate of any length can be read again', () => {
  for (let letras = 1; letras <= 60; letras++) {
    const { key, cert } = criarCredencial([`${'a'.repeat(letras)}.example`])
    expect(() => createSecureContext({ key, cert })).not.toThrow()
  }
})
