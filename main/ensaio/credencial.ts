// Makes a key and a certificate for the servers that are named, signed by nobody else and valid for as long
// as can be said. Node makes keys, but no certificates.
import { createHash, generateKeyPairSync, sign } from 'node:crypto'

/** A value in DER: its kind, its length and itself. */
const der = (tipo: number, ...partes: readonly Uint8Array[]): Buffer => {
  const corpo = Buffer.concat(partes)
  const { length } = corpo
  const tamanho = length < 128 ? [length] : length < 256 ? [0x81, length] : [0x82, length >> 8, length & 255]
  return Buffer.concat([Buffer.from([tipo, ...tamanho]), corpo])
}
const sequencia = (...partes: readonly Uint8Array[]) => der(0x30, ...partes)
const codigo = (hex: string) => der(0x06, Buffer.from(hex, 'hex'))
const data = (texto: string) => der(0x17, Buffer.from(texto))

const VERSAO_3 = der(0xa0, der(0x02, Buffer.of(2)))
const NUMERO = der(0x02, Buffer.of(1))
const ECDSA_COM_SHA256 = sequencia(codigo('2a8648ce3d040302'))
/**
 * Each certificate has a name: without one, Chromium takes 12 s to refuse it, and of several in one file each
 * is found by its name.
 */
const titular = (nome: string) =>
  sequencia(der(0x31, sequencia(codigo('550403'), der(0x0c, Buffer.from(`Mivo ${nome}`.slice(0, 64))))))
const VALIDADE = sequencia(data('500101000000Z'), data('491231235959Z'))

export function criarCredencial(servidores: readonly string[]) {
  const { publicKey, privateKey } = generateKeyPairSync('ec', { namedCurve: 'prime256v1' })
  const chave = publicKey.export({ type: 'spki', format: 'der' })
  const nomes = sequencia(...servidores.map(nome => der(0x82, Buffer.from(nome))))
  const extensoes = der(0xa3, sequencia(sequencia(codigo('551d11'), der(0x04, nomes))))
  const nome = titular(servidores[0] ?? '')
  const dados = sequencia(VERSAO_3, NUMERO, ECDSA_COM_SHA256, nome, VALIDADE, nome, chave, extensoes)
  const assinatura = der(0x03, Buffer.of(0), sign('sha256', dados, privateKey))
  const linhas = sequencia(dados, ECDSA_COM_SHA256, assinatura)
    .toString('base64')
    .replace(/.{64}(?=.)/g, '$&\n')
  return {
    key: privateKey.export({ type: 'pkcs8', format: 'pem' }),
    cert: `-----BEGIN CERTIFICATE-----\n${linhas}\n-----END CERTIFICATE-----\n`,
    /** The hash of the key, by which Chromium's switches name it. */
    impressao: createHash('sha256').update(chave).digest('base64'),
  }
}
