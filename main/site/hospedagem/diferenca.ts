// What a new site changes at a host. Photographs and films that are there already aren't sent again, messages that visitors
// have left to the site's own programs stay, and the person is asked before a client's changes go.
import { createHash } from 'node:crypto'
import { createReadStream } from 'node:fs'
import { stat } from 'node:fs/promises'
import { join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import type { FileInfo } from 'basic-ftp'
import type { PastaNoHost } from './ftp'
import type { Enviado } from './lugares'
import { type Parte, relDe, verPartes } from './partes'
import type { Remessa } from './releases'

/** Nobody edits these at the host: of the same size as when they were sent, they are the same. */
const FECHADO = /\.(avif|gif|jpe?g|mp[34]|ogg|pdf|png|web[mp]|woff2?)$/i
const PROGRAMA = /\.(php\d?|phtml|cgi|pl|py)$/i
/** Where a site's own programs keep what visitors write, order or count. */
const DADOS = /\.(txt|csv|tsv|json|xml|log|dat|db3?|sqlite3?)$/i

export interface Diferenca {
  /** All files of the new site. */
  novos: readonly Enviado[]
  /** Those that stay as the host has them. */
  ficam: ReadonlySet<string>
  /** What has to be put in place. */
  partes: readonly Parte[]
  /** What others have changed at the host, or put where a new file comes: it would be lost. */
  mudados: readonly string[]
  /** What the host lists in each folder that both sites have. */
  listas: ReadonlyMap<string, readonly FileInfo[]>
}

async function resumir({ pasta, arquivos }: Remessa): Promise<Enviado[]> {
  const resumidos: Enviado[] = []
  for (const rel of arquivos) {
    const arquivo = join(pasta, rel)
    const hash = createHash('sha256')
    await pipeline(createReadStream(arquivo), hash)
    resumidos.push({
      rel,
      tamanho: (await stat(arquivo)).size,
      resumo: hash.digest('base64url').slice(0, 16),
    })
  }
  return resumidos
}

/** `velhos` is what Mivo has put there before, as far as that is known. */
export async function comparar(
  host: PastaNoHost,
  remessa: Remessa,
  velhos: readonly Enviado[],
): Promise<Diferenca> {
  const novos = await resumir(remessa)
  const { partes, listas } = await verPartes(
    host,
    remessa.arquivos,
    velhos.map(({ rel }) => rel),
  )
  const ficam = new Set<string>()
  const mudados: string[] = []
  if (velhos.length) {
    const temPrograma = remessa.arquivos.some(rel => PROGRAMA.test(rel))
    const antes = new Map(velhos.map(velho => [velho.rel, velho]))
    const agora = new Map(novos.map(novo => [novo.rel, novo]))
    for (const [rel, tamanho] of tamanhosLa(partes, listas)) {
      const [velho, novo] = [antes.get(rel), agora.get(rel)]
      // What others have put beside the site stays.
      if (!velho && !novo) continue
      const intacto = velho?.tamanho === tamanho
      const podeFicar = (intacto && FECHADO.test(rel)) || (temPrograma && DADOS.test(rel))
      if (podeFicar && velho?.resumo === novo?.resumo) ficam.add(rel)
      // An empty file holds nothing that could be lost. Some hosts don't tell sizes, either.
      else if (!intacto && tamanho && velho?.resumo !== '') mudados.push(rel)
    }
  }
  return { novos, ficam, partes: partes.filter(({ rel }) => !ficam.has(rel)), mudados, listas }
}

/** The sizes of the files that the host has, in the folders that both sites have. */
function tamanhosLa(partes: readonly Parte[], listas: Diferenca['listas']): Map<string, number> {
  const tamanhos = new Map<string, number>()
  for (const [pasta, lista] of listas)
    for (const { name, isFile, size } of lista) if (isFile) tamanhos.set(relDe(pasta, name), size)
  // Hosts don't list all that they have.
  for (const { rel, direta, tamanho } of partes)
    if (direta && tamanho !== undefined) tamanhos.set(rel, tamanho)
  return tamanhos
}
