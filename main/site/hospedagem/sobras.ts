// What a publication leaves behind at a host: what only the old site had, and the folder that the new one came in.
import { setTimeout as pausa } from 'node:timers/promises'
import type { Client, FileInfo } from 'basic-ftp'
import type { Diferenca } from './diferenca'
import type { PastaNoHost } from './ftp'
import type { Enviado } from './lugares'
import { nomesPorPasta, PAGINA, pastasDe, relDe } from './partes'
import { ANTIGO, ENVIO, MAX_LISTAS, PRESOS, tirar } from './troca'

/** What hosts put into any folder, below the site's own. */
const DO_HOST = /^\.(well-known|ftpquota|htpasswd)/

/** How long a page that was opened just before the swap may take to load. */
const VISITA_MS = 3_000

/** Deletes what the old site had and the new one hasn't, and nothing that anybody else has put beside it. */
export async function tirarVelhos(
  host: PastaNoHost,
  velhos: readonly Enviado[],
  novos: readonly Enviado[],
): Promise<void> {
  const nomes = novos.map(({ rel }) => rel)
  // To some hosts, "Foto.jpg" is "foto.jpg".
  const ficam = new Set([...nomes, ...pastasDe(nomes)].map(rel => rel.toLowerCase()))
  const sai = (rel: string) => !ficam.has(rel.toLowerCase())
  const saem = velhos.map(({ rel }) => rel).filter(sai)
  if (!saem.length) return
  await pausa(VISITA_MS)
  const apagar = async (rel: string, linha: Client) => {
    if (!(await host.tentar('DELE', rel, linha))) await tirar(host, rel, ANTIGO, linha)
    return null
  }
  await host.comCadaAteOFim(
    saem.filter(rel => PAGINA.test(rel)),
    apagar,
  )
  await host.comCadaAteOFim(
    saem.filter(rel => !PAGINA.test(rel)),
    apagar,
  )
  // The host refuses where something else is left in a folder.
  for (const pasta of [...pastasDe(saem)].filter(sai).reverse())
    await host.ateOFim(() => host.tentar('RMD', pasta))
}

/**
 * Deletes all that the new site hasn't, or visitors may still be shown an old "index.php". Of that, `fica` says what stays at
 * the top whatever happens; the host may keep files of its own in any folder.
 */
export async function tirarSobras(
  host: PastaNoHost,
  { novos, listas }: Diferenca,
  fica: (nome: string) => boolean,
): Promise<void> {
  const pastas = nomesPorPasta(novos.map(({ rel }) => rel))
  const sobrasEm = ([pasta, lista]: [string, readonly FileInfo[]]) => {
    const nossos = pastas.get(pasta)!
    const la = new Set(lista.map(({ name }) => name))
    // Where the host lists "Foto.jpg" alone, that may be our "foto.jpg".
    const escondidos = new Set(
      [...nossos.keys()].filter(nome => !la.has(nome)).map(nome => nome.toLowerCase()),
    )
    return lista
      .filter(({ name }) => !nossos.has(name) && !escondidos.has(name.toLowerCase()))
      .filter(({ name }) => (pasta ? !DO_HOST.test(name) : name !== ENVIO && !fica(name)))
      .map(({ name, isDirectory }) => ({ pasta, rel: relDe(pasta, name), isDirectory }))
  }
  let sobras = [...listas].flatMap(sobrasEm)
  if (sobras.length) await pausa(VISITA_MS)
  for (let vez = 0; sobras.length && vez < MAX_LISTAS; vez++) {
    /** Of these the host may not have listed all. */
    const mudadas = new Set<string>()
    const sair = async ({ pasta, rel, isDirectory }: (typeof sobras)[number], linha: Client) => {
      const apagada = !isDirectory && (await host.tentar('DELE', rel, linha))
      if (apagada || !(await tirar(host, rel, ANTIGO, linha))) mudadas.add(pasta)
      return null
    }
    // Old pages go before what they load; a folder may have some.
    const ehPagina = ({ rel, isDirectory }: (typeof sobras)[number]) => isDirectory || PAGINA.test(rel)
    await host.comCadaAteOFim(sobras.filter(ehPagina), sair)
    await host.comCadaAteOFim(
      sobras.filter(sobra => !ehPagina(sobra)),
      sair,
    )
    sobras = []
    await host.comCadaAteOFim([...mudadas], async (pasta, linha) => {
      sobras.push(...sobrasEm([pasta, await host.listarSePuder(pasta, linha)]))
      return null
    })
  }
}

/** Deletes what was uploaded and isn't in place, and what had to make room. */
export async function limpar(host: PastaNoHost): Promise<void> {
  let resta = true
  for (let vez = 0; resta && vez < MAX_LISTAS; vez++) resta = await apagarListados(host)
  // What an old site's own programs have made often isn't the person's to delete, and some hosts don't list names that begin
  // with a dot. It would be in the way of the next upload.
  for (const { name } of await host.listarSePuder(ENVIO))
    if (!name.startsWith(PRESOS))
      await host.mover(`${ENVIO}/${name}`, `${ENVIO}/${PRESOS}${name}-${Date.now()}`)
}

/** Answers whether more may be left that can be deleted. */
async function apagarListados(host: PastaNoHost): Promise<boolean> {
  const niveis = [[ENVIO]]
  const arquivos: string[] = []
  let apagou = false
  for (const nivel of niveis) {
    const pastas: string[] = []
    await host.comCada(nivel, async (pasta, linha) => {
      for (const { name, isDirectory } of await host.listarSePuder(pasta, linha))
        if (pasta !== ENVIO || !name.startsWith(PRESOS))
          (isDirectory ? pastas : arquivos).push(`${pasta}/${name}`)
    })
    const cheias: string[] = []
    await host.comCada(pastas, async (rel, linha) => {
      // Some hosts show a link to a folder as that folder. What can be deleted like a file is one, and goes alone.
      if ((await host.tentar('DELE', rel, linha)) || (await host.tentar('RMD', rel, linha))) apagou = true
      else cheias.push(rel)
    })
    if (cheias.length) niveis.push(cheias)
  }
  const apagar = (comando: 'DELE' | 'RMD') => async (rel: string, linha: Client) => {
    if (await host.tentar(comando, rel, linha)) apagou = true
  }
  await host.comCada(arquivos, apagar('DELE'))
  for (const nivel of niveis.reverse()) await host.comCada(nivel, apagar('RMD'))
  return apagou && (await host.listarSePuder(ENVIO)).length > 0
}
