// Logos and covers in the public catalogs. The page may not reach the outside, so each is fetched once, from the few hosts that
// show them, made small and kept.
import { createHash } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { findNodeRuntime } from '../../aplicativo/maquina/node'
import { emDados } from '../../base/disco/dados'
import { substituir } from '../../base/disco/disco'
import { HOSTS_PERMITIDOS } from '../../base/rede/enderecos'
import { baixar } from '../../base/rede/rede'
import { umaVez } from '../../base/rede/umaVez'
import { lerUrl } from '../../base/security/windows/enderecos'
import { type Caixa, reduzir } from '../../site/fotos/imagens'
import { iconePermitido } from './publicador'

const MB = 1024 * 1024

interface Tipo {
  /** What the names of the kept files begin with. */
  prefixo: string
  limites: { tetoBytes: number; timeoutMs: number }
  caixa: Caixa
}

const LOGO: Tipo = {
  prefixo: '',
  limites: { tetoBytes: 2 * MB, timeoutMs: 12_000 },
  caixa: { largura: 96, altura: 96, qualidade: 82 },
}
/** No WebP picture can be higher. */
const CAPA: Tipo = {
  prefixo: 'capa-',
  limites: { tetoBytes: 12 * MB, timeoutMs: 25_000 },
  caixa: { largura: 720, altura: 16_383, qualidade: 78 },
}

const paraDataUrl = (base64: string) => `data:image/webp;base64,${base64}`

/**
 * The hosts from which this picture may come: the few that show pictures, and its own if `podeMais` says so.
 * Null for an address that may not be fetched.
 */
function hostsPara(url: string, podeMais: (host: string) => boolean): readonly string[] | null {
  const { protocol, hostname = '' } = lerUrl(url) ?? {}
  if (protocol !== 'https:') return null
  if (HOSTS_PERMITIDOS.includes(hostname)) return HOSTS_PERMITIDOS
  return podeMais(hostname) ? [...HOSTS_PERMITIDOS, hostname] : null
}

async function buscar(url: string, hosts: readonly string[], tipo: Tipo, arquivo: string): Promise<boolean> {
  const { bytes } = await baixar(url, { hosts, ...tipo.limites })
  const node = await findNodeRuntime()
  const imagem = node && (await reduzir(node, bytes, tipo.caixa))
  return imagem ? substituir(arquivo, Buffer.from(imagem, 'base64')) : false
}

async function imagemDe(url: string, hosts: readonly string[] | null, tipo: Tipo): Promise<string | null> {
  if (!hosts) return null
  const chave = tipo.prefixo + createHash('sha256').update(url).digest('hex').slice(0, 32)
  const arquivo = join(emDados('logosDoCatalogo'), `${chave}.webp`)
  return umaVez(
    arquivo,
    () => readFile(arquivo, 'base64').then(paraDataUrl, () => null),
    () => buscar(url, hosts, tipo, arquivo),
  )
}

/**
 * A logo as a data URL; null when it isn't there or may not be fetched. `publicador` is the name of a server
 * in the connectors' registry.
 */
export const logoDe = (url: string, publicador: string | null): Promise<string | null> =>
  imagemDe(
    url,
    hostsPara(url, () => publicador !== null && iconePermitido(publicador, url)),
    LOGO,
  )

/** A cover as a data URL. It may also come from `hostDaCasa`, the site that it shows. */
export const capaDe = (url: string, hostDaCasa = ''): Promise<string | null> =>
  imagemDe(
    url,
    hostsPara(url, host => host === hostDaCasa.toLowerCase()),
    CAPA,
  )
