// Logos in the public catalogs. The page may not reach the outside, so each is fetched once, from the few hosts that show
// them, made small and kept.
import { createHash } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { emDados } from '../disco/dados'
import { substituir } from '../disco/disco'
import { findNodeRuntime } from '../maquina/node'
import { reduzir } from '../midia/webp'
import { HOSTS_PERMITIDOS } from '../rede/enderecos'
import { baixar } from '../rede/rede'
import { lerUrl } from '../security/windows/enderecos'

const LADO = 96
const TETO_LOGO = 2 * 1024 * 1024
const PRAZO_MS = 12_000
const VALIDADE_FALHA_MS = 6 * 60 * 60_000

/** When a logo last couldn't be had. */
const falhas = new Map<string, number>()
/** Many skills are of the same author, and their cards ask at the same time. */
const emCurso = new Map<string, Promise<string | null>>()

/** Each picture is made in a process of its own, and a screen of the catalog asks for dozens. */
const vagas = Array.from({ length: 3 }, () => Promise.resolve())
let vez = 0

function naVez<T>(passo: () => Promise<T>): Promise<T> {
  const vaga = vez++ % vagas.length
  const feito = vagas[vaga]!.then(passo)
  vagas[vaga] = feito.then(
    () => {},
    () => {},
  )
  return feito
}

const paraDataUrl = (base64: string) => `data:image/webp;base64,${base64}`

/** The domain of whom a registry name belongs to: "br.com.padaria/agenda" is padaria.com.br's. */
function dominioDoPublicador(nome: string): string | null {
  const [namespace = ''] = nome.split('/')
  const partes = namespace.split('.').filter(Boolean)
  return partes.length < 2 || namespace.startsWith('io.github.') ? null : partes.reverse().join('.')
}

/** A publisher's own domain may show that publisher's logo, and no other. */
function hostsPara(url: URL | null, publicador: string | null): readonly string[] | null {
  if (url?.protocol !== 'https:') return null
  const { hostname } = url
  if (HOSTS_PERMITIDOS.includes(hostname)) return HOSTS_PERMITIDOS
  const dominio = publicador && dominioDoPublicador(publicador)
  return dominio && `.${hostname}`.endsWith(`.${dominio}`) ? [...HOSTS_PERMITIDOS, hostname] : null
}

async function buscar(url: string, hosts: readonly string[], arquivo: string): Promise<string> {
  const { bytes } = await baixar(url, { hosts, tetoBytes: TETO_LOGO, timeoutMs: PRAZO_MS })
  const node = await findNodeRuntime()
  const logo = node && (await naVez(() => reduzir(node, bytes, LADO)))
  if (!logo) throw new Error('não é uma imagem')
  await substituir(arquivo, Buffer.from(logo, 'base64'))
  return logo
}

/** As a data URL; null for one that isn't there or may not be fetched. */
export async function logoDe(url: string, publicador: string | null): Promise<string | null> {
  const hosts = hostsPara(lerUrl(url), publicador)
  if (!hosts) return null
  const chave = createHash('sha256').update(url).digest('hex').slice(0, 32)
  const arquivo = join(emDados('logosDoCatalogo'), `${chave}.webp`)
  const guardado = await readFile(arquivo, 'base64').catch(() => null)
  if (guardado) return paraDataUrl(guardado)
  if (Date.now() - (falhas.get(chave) ?? 0) < VALIDADE_FALHA_MS) return null

  const pedido =
    emCurso.get(chave) ??
    buscar(url, hosts, arquivo)
      .then(paraDataUrl, () => {
        falhas.set(chave, Date.now())
        return null
      })
      .finally(() => emCurso.delete(chave))
  emCurso.set(chave, pedido)
  return pedido
}
