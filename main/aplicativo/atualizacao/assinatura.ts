// An update is installed only when the people who make Mivo signed it. The hash that comes with a release proves nothing:
// whoever can replace the package can replace the hash as well. So each package carries a signature (Ed25519) over its
// version and its SHA-512, and the application carries the public key.
//
// To release:
//   1. Once: `node scripts/sign-release.mjs --new-key release.pem` makes the private key, which stays out of the
//      repository, and prints the public one.
//   2. Package with that public key in the application's package.json, as "chaveDeAtualizacao":
//      `npx electron-builder -c.extraMetadata.chaveDeAtualizacao=<public key>`.
//   3. `node scripts/sign-release.mjs release.pem installers/latest*.yml` gives every file that the release's
//      update information names the field "assinatura". Upload only then.
import { createHash, createPublicKey, verify } from 'node:crypto'
import { createReadStream, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { app } from 'electron'

/** The public key that this package was made with; empty without one. */
export function chaveDoPacote(): string {
  const pacote = JSON.parse(readFileSync(join(app.getAppPath(), 'package.json'), 'utf8'))
  return pacote.chaveDeAtualizacao ?? ''
}

/** The update information of a release, as far as signatures go. Nothing in it can be trusted before it is checked. */
export interface Lancamento {
  version: string
  files: readonly object[]
}

/** The version is signed too: otherwise an old package with a known fault could pass for a new one. */
export async function foiAssinado(
  arquivo: string,
  { version, files }: Lancamento,
  chave: string,
): Promise<boolean> {
  const key = createPublicKey({ key: Buffer.from(chave, 'base64'), format: 'der', type: 'spki' })
  const hash = createHash('sha512')
  await pipeline(createReadStream(arquivo), hash)
  const assinado = Buffer.from(`${version}\n${hash.digest('base64')}`)
  return files.some(entrada => {
    const assinatura = 'assinatura' in entrada ? String(entrada.assinatura) : ''
    return verify(null, assinado, key, Buffer.from(assinatura, 'base64'))
  })
}
