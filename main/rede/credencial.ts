// A key of this run alone, with a certificate for who knows it by that key. It tells nothing else: nobody's, by nobody, and
// valid as long as can be said. Node makes keys, but no certificates.
import { createHash, generateKeyPairSync, sign } from 'node:crypto'

const { publicKey, privateKey } = generateKeyPairSync('ec', { namedCurve: 'prime256v1' })
const CHAVE = publicKey.export({ type: 'spki', format: 'der' })

/** A value in DER: its kind, its length and itself. None here has more than 255 bytes. */
const der = (tipo: number, ...partes: readonly Uint8Array[]): Buffer => {
  const corpo = Buffer.concat(partes)
  const tamanho = corpo.length < 128 ? [corpo.length] : [0x81, corpo.length]
  return Buffer.concat([Buffer.from([tipo, ...tamanho]), corpo])
}
const sequencia = (...partes: readonly Uint8Array[]) => der(0x30, ...partes)
const data = (texto: string) => der(0x17, Buffer.from(texto))

function certificado(): string {
  const numero = der(0x02, Buffer.of(1))
  const ecdsaComSha256 = sequencia(Buffer.from('06082a8648ce3d040302', 'hex'))
  const ninguem = sequencia()
  const validade = sequencia(data('500101000000Z'), data('491231235959Z'))
  const dados = sequencia(numero, ecdsaComSha256, ninguem, validade, ninguem, CHAVE)
  const assinatura = der(0x03, Buffer.of(0), sign('sha256', dados, privateKey))
  const linhas = sequencia(dados, ecdsaComSha256, assinatura).toString('base64').replace(/.{64}/g, '$&\n')
  return `-----BEGIN CERTIFICATE-----\n${linhas}\n-----END CERTIFICATE-----\n`
}

export const CREDENCIAL = { key: privateKey.export({ type: 'pkcs8', format: 'pem' }), cert: certificado() }

/** As Chromium's switches name a key. */
export const IMPRESSAO_DA_CHAVE = createHash('sha256').update(CHAVE).digest('base64')
