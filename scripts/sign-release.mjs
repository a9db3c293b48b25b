// Makes the key that releases are signed with, and signs them; main/aplicativo/atualizacao/assinatura.ts tells how and why.
import { createPrivateKey, generateKeyPairSync, sign } from 'node:crypto'
import { readFileSync, writeFileSync } from 'node:fs'

const [first, ...rest] = process.argv.slice(2)

if (first === '--new-key' && rest.length === 1) {
  const { privateKey, publicKey } = generateKeyPairSync('ed25519')
  writeFileSync(rest[0], privateKey.export({ format: 'pem', type: 'pkcs8' }), { mode: 0o600, flag: 'wx' })
  console.log(publicKey.export({ format: 'der', type: 'spki' }).toString('base64'))
} else if (first && rest.length > 0) {
  const key = createPrivateKey(readFileSync(first))
  for (const file of rest) {
    const info = readFileSync(file, 'utf8').replace(/^ +assinatura: .*\n/gm, '')
    const [, version] = /^version: ['"]?([^'"\s]+)/m.exec(info) ?? []
    const signatureOf = sha512 => sign(null, Buffer.from(`${version}\n${sha512}`), key).toString('base64')
    // Each file's checksum gets a signature. Only the entries of the list of files are indented.
    const signed = info.replace(
      /^( +)sha512: (\S+)$/gm,
      (line, indent, sha512) => `${line}\n${indent}assinatura: ${signatureOf(sha512)}`,
    )
    if (!version || signed === info) throw new Error(`${file}: nothing to sign`)
    writeFileSync(file, signed)
  }
} else {
  console.error('usage: sign-release.mjs --new-key <key.pem> | sign-release.mjs <key.pem> <latest.yml>...')
  process.exitCode = 2
}
