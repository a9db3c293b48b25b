// What a publication leaves behind at a host: what only the old site had, and the folder that the new one came in.
import { setTimeout as pausa } from 'node:timers/promises'
import type { Client, FileInfo } from 'basic-ftp'
import type { Diferenca } from './diferenca'
import type { PastaNoHost } from './ftp'
import type { Enviado } from './lugares'
import { ENTRADA, LISTA_LONGA, nomesPorPasta, PAGINA, PASTA, pastasDe, relDe } from './partes'
import { ANTIGO, ENVIO, MAX_LISTAS, PRESOS, tirar } from './troca'

/** What hosts put into any folder, below the site's own. */
const DO_HOST = /^\.(well-known|ftpquota|htpasswd)/

/** How long a page that was opened just before the swap may take to load. */
const VISITA_MS = 3_000

/** What only the old site has. */
export interface Sobras {
  /** Files, and whole folders. */
  achadas: readonly Enviado[]
  /** Finds more, as the host may not have listed all. */
  procurar: () => Promise<readonly Enviado[]>
  /** Folders that will be empty then, each before the one around it. */
  vazias: readonly string[]
}

/**
 * Where it's known what Mivo has put there, only that counts: the rest is somebody's, such as messages of visitors, or a blog.
 * Elsewhere all counts that the new site hasn't. Of that, `fica` says what stays at the top whatever happens; the host may keep
 * files of its own in any folder.
 */
export async function acharSobras(
  host: PastaNoHost,
  velhos: readonly Enviado[],
  { novos, listas }: Diferenca,
  fica: (nome: string) => boolean,
): Promise<Sobras> {
  const semCaixa = await host.ateOFim(() => host.ignoraCaixa(ENVIO))
  const chave = (nome: string) => (semCaixa ? nome.toLowerCase() : nome)
  const nomes = novos.map(({ rel }) => rel)
  if (velhos.length) {
    const ficam = new Set([...nomes, ...pastasDe(nomes)].map(chave))
    const achadas = velhos.filter(({ rel }) => !ficam.has(chave(rel)))
    const pastas = [...pastasDe(achadas.map(({ rel }) => rel))]
    const vazias = pastas.filter(rel => !ficam.has(chave(rel))).reverse()
    return { achadas, procurar: async () => [], vazias }
  }
  const pastas = nomesPorPasta(nomes)
  const sobrasEm = (pasta: string, lista: readonly FileInfo[]) => {
    const nossos = new Set([...pastas.get(pasta)!.keys()].map(chave))
    return lista
      .filter(({ name }) => !nossos.has(chave(name)))
      .filter(({ name }) => (pasta ? !DO_HOST.test(name) : name !== ENVIO && !fica(name)))
      .map(({ name, isDirectory, size }) => ({
        rel: relDe(pasta, name),
        tamanho: isDirectory ? PASTA : size,
        resumo: '',
      }))
  }
  // What comes into the others meanwhile is no old site's: a first visitor's message may.
  const longas = [...listas].filter(([, lista]) => lista.length >= LISTA_LONGA).map(([pasta]) => pasta)
  const procurar = async () => {
    const mais: Enviado[] = []
    await host.comCadaAteOFim(longas, async (pasta, linha) => {
      mais.push(...sobrasEm(pasta, await host.listarSePuder(pasta, linha)))
      return null
    })
    return mais
  }
  return { achadas: [...listas].flatMap(([pasta, lista]) => sobrasEm(pasta, lista)), procurar, vazias: [] }
}

/** Deletes these, or has them make room. Answers whether any has gone. */
async function tirarTodas(host: PastaNoHost, sobras: readonly Enviado[]): Promise<boolean> {
  let saiu = false
  const sair = async ({ rel, tamanho }: Enviado, linha: Client) => {
    const apagada = tamanho !== PASTA && (await host.tentar('DELE', rel, linha))
    if (apagada || !(await tirar(host, rel, ANTIGO, linha))) saiu = true
    return null
  }
  // Old pages go before what they load; a folder may have some.
  const ehPagina = ({ rel, tamanho }: Enviado) => tamanho === PASTA || PAGINA.test(rel)
  await host.comCadaAteOFim(sobras.filter(ehPagina), sair)
  await host.comCadaAteOFim(
    sobras.filter(sobra => !ehPagina(sobra)),
    sair,
  )
  return saiu
}

/** Takes the old site's pages and rules away: until then, visitors may still get those. Answers the rest. */
export async function abrirVista(host: PastaNoHost, sobras: Sobras): Promise<Sobras> {
  const ehVista = ({ rel, tamanho }: Enviado) => tamanho !== PASTA && (PAGINA.test(rel) || ENTRADA.test(rel))
  await tirarTodas(host, sobras.achadas.filter(ehVista))
  return { ...sobras, achadas: sobras.achadas.filter(sobra => !ehVista(sobra)) }
}

/** Deletes the rest, once whoever opened an old page has all of it. */
export async function tirarSobras(host: PastaNoHost, { achadas, procurar, vazias }: Sobras): Promise<void> {
  if (achadas.length) await pausa(VISITA_MS)
  await tirarTodas(host, achadas)
  let mais = await procurar()
  for (let vez = 0; mais.length && vez < MAX_LISTAS; vez++)
    mais = (await tirarTodas(host, mais)) ? await procurar() : []
  // The host refuses where something else is left in a folder.
  for (const pasta of vazias) await host.ateOFim(() => host.tentar('RMD', pasta))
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
