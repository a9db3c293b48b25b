// Makes the key that releases are signed with, and signs them; main/aplicativo/atualizacao/assinatura.ts tells how and why.
import { createPrivateKey, generateKeyPairSync, sign } from 'node:crypto'
import { readFileSync, writeFileSync } from 'node:fs'

const [primeiro, ...resto] = process.argv.slice(2)

if (primeiro === '--new-key' && resto.length === 1) {
  const { privateKey, publicKey } = generateKeyPairSync('ed25519')
  writeFileSync(resto[0], privateKey.export({ format: 'pem', type: 'pkcs8' }), { mode: 0o600, flag: 'wx' })
  console.log(publicKey.export({ format: 'der', type: 'spki' }).toString('base64'))
} else if (primeiro && resto.length > 0) {
  const key = createPrivateKey(readFileSync(primeiro))
  for (const arquivo of resto) {
    const info = readFileSync(arquivo, 'utf8').replace(/^ +assinatura: .*\n/gm, '')
    const [, versao] = /^version: ['"]?([^'"\s]+)/m.exec(info) ?? []
    const assinar = sha512 => sign(null, Buffer.from(`${versao}\n${sha512}`), key).toString('base64')
    // Each file's checksum gets a signature. Only the entries of the list of files are indented.
    const assinada = info.replace(
      /^( +)sha512: (\S+)$/gm,
      (linha, recuo, sha512) => `${linha}\n${recuo}assinatura: ${assinar(sha512)}`,
    )
    if (!versao || assinada === info) throw new Error(`${arquivo}: nothing to sign`)
    writeFileSync(arquivo, assinada)
  }
} else {
  console.error('usage: sign-release.mjs --new-key <key.pem> | sign-release.mjs <key.pem> <latest.yml>...')
  process.exitCode = 2
}
