// What a new site changes at a host. Photographs and films that are there already aren't sent again, messages that visitors
// have left to the site's own programs stay, and the person is asked before a client's changes go.
import { join } from 'node:path'
import type { FileInfo } from 'basic-ftp'
import { resumir } from '../../base/disco/emMassa'
import { type PastaNoHost, recusaDe } from './ftp'
import type { Enviado } from './lugares'
import { type Parte, pastaDe, pastasDe, relDe, verPartes } from './partes'
import type { Remessa } from './releases'

/** Nobody edits these at the host: of the same size as when they were sent, they are the same. Of others, the time tells. */
const FECHADO = /\.(avif|gif|jpe?g|mp[34]|ogg|png|web[mp]|woff2?)$/i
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
  /** What the host lists in each folder that it has of either site. */
  listas: ReadonlyMap<string, readonly FileInfo[]>
}

/**
 * `velhos` is what Mivo has put there before, as far as that is known. What can't be told apart without its content is fetched
 * into the folder `copias`.
 */
export async function comparar(
  host: PastaNoHost,
  { pasta, arquivos }: Remessa,
  velhos: readonly Enviado[],
  copias: string,
): Promise<Diferenca> {
  const antes = new Map(velhos.map(velho => [velho.rel, velho]))
  const [resumidos, { partes, listas }] = await Promise.all([
    resumir(pasta, arquivos),
    verPartes(host, arquivos, [...antes.keys()]),
  ])
  if (!velhos.length) return { novos: resumidos, ficam: new Set(), partes, mudados: [], listas }

  // A folder that only the old site had goes as well, and a client may have changed something in it.
  const pastasDeAntes = pastasDe([...antes.keys()])
  await host.comCada(
    [...pastasDeAntes].filter(rel => !listas.has(rel)),
    async (rel, linha) => listas.set(rel, (await host.listarPropria(rel, linha)) ?? []),
  )
  const novos = new Map<string, Enviado>(resumidos.map(novo => [novo.rel, novo]))
  const temPrograma = arquivos.some(rel => PROGRAMA.test(rel))
  const la = arquivosLa(partes, listas)
  const deVisitantes = (rel: string) =>
    temPrograma && DADOS.test(rel) && antes.get(rel)?.resumo === novos.get(rel)?.resumo
  const aConferir = velhos.filter(
    ({ rel, tamanho, resumo }) =>
      resumo && la.get(rel)?.tamanho === tamanho && !FECHADO.test(rel) && !deVisitantes(rel),
  )
  await perguntarHoras(host, la, aConferir)
  // Somebody may have changed a price, or the host has only moved to another machine, or tells no times.
  const semCerteza = aConferir.filter(({ rel, hora }) => hora === undefined || hora !== la.get(rel)!.hora)
  const lidos = await lerNoHost(host, semCerteza, copias)

  const ficam = new Set<string>()
  const mudados: string[] = []
  for (const [rel, { tamanho, hora }] of la) {
    const [velho, novo] = [antes.get(rel), novos.get(rel)]
    // What others have put beside the site stays.
    if (!velho && !novo) continue
    const lido = lidos.get(rel)
    const intacto = velho?.tamanho === tamanho && (lido === undefined || lido === velho.resumo)
    const comCerteza = FECHADO.test(rel) || lido !== undefined || (hora !== undefined && velho?.hora === hora)
    if (velho && deVisitantes(rel)) {
      ficam.add(rel)
      novos.set(rel, velho)
    } else if (velho && intacto && comCerteza && velho.resumo === novo?.resumo) {
      ficam.add(rel)
      novos.set(rel, { ...velho, hora })
    }
    // An empty file holds nothing that could be lost. Some hosts don't tell sizes, either.
    else if (!intacto && tamanho && velho?.resumo !== '') mudados.push(rel)
  }
  // A page may have the name of a client's folder, or a folder that of a file.
  for (const { rel, existe, direta } of partes)
    if (existe && !direta && !antes.has(rel) && !pastasDeAntes.has(rel)) mudados.push(rel)
  return {
    novos: [...novos.values()],
    ficam,
    partes: partes.filter(({ rel }) => !ficam.has(rel)),
    mudados,
    listas,
  }
}

type NoHost = Pick<Enviado, 'tamanho' | 'hora'>

/** What tells the contents of these files from others, as the host has them now. */
async function lerNoHost(
  host: PastaNoHost,
  arquivos: readonly Enviado[],
  copias: string,
): Promise<ReadonlyMap<string, string>> {
  const lidos: string[] = []
  await host.comCada(arquivos, async ({ rel }, linha) => {
    if (!(await recusaDe(host.buscar(rel, join(copias, rel), linha)))) lidos.push(rel)
  })
  return new Map((await resumir(copias, lidos)).map(({ rel, resumo }) => [rel, resumo]))
}

/** Some hosts tell the times only one by one. */
const perguntarHoras = (host: PastaNoHost, la: Map<string, NoHost>, arquivos: readonly Enviado[]) =>
  host.comCada(
    arquivos.filter(({ rel }) => la.get(rel)!.hora === undefined),
    async ({ rel, tamanho }, linha) => la.set(rel, { tamanho, hora: await host.hora(rel, linha) }),
  )

/** What the host tells of the files in the folders that both sites have. */
function arquivosLa(partes: readonly Parte[], listas: Diferenca['listas']): Map<string, NoHost> {
  const la = new Map<string, NoHost>()
  for (const [pasta, lista] of listas)
    for (const { name, isFile, size, modifiedAt } of lista)
      if (isFile) la.set(relDe(pasta, name), { tamanho: size, hora: modifiedAt?.getTime() || undefined })
  // Hosts don't list all that they have.
  for (const { rel, direta, tamanho } of partes)
    if (direta && tamanho !== undefined && !la.has(rel)) la.set(rel, { tamanho })
  return la
}

/**
 * Notes when each file has arrived, by the host's clock: another time will tell of somebody else's change. To be called as soon
 * as they are in place. Nothing more is known of what has stayed there, and nobody edits photographs.
 */
export const comHoras = (host: PastaNoHost, { novos, ficam }: Diferenca): Promise<Enviado[]> =>
  host.ateOFim(async () => {
    const chegados = novos.filter(({ rel }) => !ficam.has(rel) && !FECHADO.test(rel))
    const listas = new Map<string, FileInfo[]>()
    await host.comCada([...new Set(chegados.map(({ rel }) => pastaDe(rel)))], async (pasta, linha) =>
      listas.set(pasta, await host.listarSePuder(pasta, linha)),
    )
    const la = arquivosLa([], listas)
    const inteiros = chegados.filter(({ rel, tamanho }) => la.get(rel)?.tamanho === tamanho)
    await perguntarHoras(host, la, inteiros)
    const comHora = new Map(inteiros.map(novo => [novo.rel, { ...novo, hora: la.get(novo.rel)!.hora }]))
    return novos.map(novo => comHora.get(novo.rel) ?? novo)
  })
