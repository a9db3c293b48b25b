// A file that the person sends into a site from the page: its name and place come from outside, and so does its size.
import { createHash } from 'node:crypto'
import { mkdir, writeFile } from 'node:fs/promises'
import { basename, dirname, extname, join } from 'node:path'
import type { Envio as Pedido } from '../../../shared/contrato'
import { COMO_TER_JPEG, ehHeic } from '../../../shared/heic'
import { semAcentos } from '../../../shared/letras'
import { MAX_ENVIO } from '../../../shared/limites'
import { type Resultado, recusa } from '../../../shared/registros/resultado'
import { comBarras, criarPasta } from '../../base/disco/caminhos'
import { mover } from '../../base/disco/disco'
import { containPath } from '../../base/security/paths'
import { fotoLeve } from '../fotos/fotoLeve'
import { semHeic } from '../fotos/heic'
import { essenciaisDaCopia } from './pastas'

const EXT_PERMITIDAS = [
  ...['.png', '.jpg', '.jpeg', '.webp', '.avif', '.gif', '.svg', '.ico'],
  ...['.woff', '.woff2', '.ttf', '.otf', '.pdf', '.txt', '.md', '.csv', '.json'],
]
const MAX_NOME = 120

/** A name in another script, of which nothing would be left, becomes one of ours, always the same. */
function emLatim(nome: string): string {
  const extensao = extname(nome)
  const resto = basename(nome, extensao)
  if (/\w/.test(resto) || !/\P{ASCII}/u.test(resto)) return nome
  return `arquivo-${createHash('sha256').update(resto).digest('hex').slice(0, 8)}${extensao}`
}

/** The last part of a name, without what could mean something to a file system, a shell or an address. */
export function nomeLimpo(nome: string): string {
  const limpo = emLatim(semAcentos(basename(nome.replaceAll('\\', '/'))))
    .replace(/[^A-Za-z\d._-]+/g, '-')
    .replace(/^[.-]+/, '')
  // A long name is cut before its extension, without which the file would be refused.
  const extensao = extname(limpo)
  return basename(limpo, extensao).slice(0, MAX_NOME - extensao.length) + extensao
}

/**
 * Puts a file into the site, at a place that has passed `containPath`. To be called as a step of the site's queue. The file
 * is written outside the site first: half of it, should the application end just then, would be published. A site that has
 * gone isn't made anew.
 */
export async function porNoSite(realRoot: string, lugar: string, bytes: Uint8Array): Promise<void> {
  const essenciais = essenciaisDaCopia(realRoot)
  await criarPasta(essenciais)
  const chegando = join(essenciais, 'envio.parcial')
  await writeFile(chegando, bytes, { flush: true })
  await mover(chegando, lugar)
}

type Envio = Omit<Pedido<'UPLOAD_ARQUIVO'>, 'projectId'>

/** What the files sent since the start were called at first, by the path that each has got. */
const vieramComo = new Map<string, string>()

/** A file takes the place of one of the same name. "avó.jpg" doesn't take that of "avô.jpg", though both become "avo.jpg". */
async function acharLugar(realRoot: string, { nome: original, pasta }: Envio, nome: string) {
  const extensao = extname(nome)
  for (let vez = 1; ; vez++) {
    const numerado = vez === 1 ? nome : `${basename(nome, extensao)}-${vez}${extensao}`
    const caminho = pasta.trim() ? comBarras(join(pasta, numerado)) : numerado
    const lugar = await containPath({ realRoot, candidate: caminho, intent: 'write' })
    if (!lugar.ok || !lugar.existed || (vieramComo.get(lugar.canonical) ?? numerado) === original)
      return { caminho, lugar }
  }
}

/** To make a photograph light takes a moment, so only the writing is a step of the site's, by `guardar`. */
export async function receberArquivo(
  realRoot: string,
  envio: Envio,
  guardar: <T>(passo: () => Promise<T>) => Promise<T>,
): Promise<Resultado<{ caminho: string; bytes: number }>> {
  const nome = nomeLimpo(envio.nome)
  if (!nome) return recusa('nome de arquivo inválido')
  const extensao = extname(nome).toLowerCase()
  if (!EXT_PERMITIDAS.includes(extensao) && !ehHeic(nome))
    return recusa(`${extensao || 'sem extensão'} não é um tipo aceito`)
  const bytes = Buffer.from(envio.dados, 'base64')
  if (bytes.length === 0) return recusa('arquivo vazio')
  if (bytes.length > MAX_ENVIO) return recusa('arquivo acima de 14 MB')

  const legivel = await semHeic(nome, bytes)
  if (!legivel) return recusa(COMO_TER_JPEG)
  const enviado = { nome: nome.replace(/\.hei[cf]$/i, '.jpg'), bytes: legivel }
  const pronto = (!envio.original && (await fotoLeve(enviado))) || enviado

  return guardar(async () => {
    const { caminho, lugar } = await acharLugar(realRoot, envio, pronto.nome)
    if (!lugar.ok) return recusa(`contenção negou: ${lugar.reason}`)
    await mkdir(dirname(lugar.canonical), { recursive: true })
    await porNoSite(realRoot, lugar.canonical, pronto.bytes)
    vieramComo.set(lugar.canonical, envio.nome)
    return { ok: true, caminho, bytes: pronto.bytes.length }
  })
}
