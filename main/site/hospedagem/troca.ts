// How a new site takes the place of the old one at a host, where nothing but renaming is quick. It is uploaded into a folder
// of its own inside the site's folder, as beside that there is often no room, and then put in place file by file, the first
// page last. Whoever visits meanwhile finds all that either first page loads: what only the old site had goes after that.
//
//   mivo-envio/novo      what has been uploaded so far, or needn't be put in place any more
//   mivo-envio/inteiro   the same folder once it is whole; what is in place has left it
//   mivo-envio/antigo    what had to make room; until there is one, the old site is untouched
//   mivo-envio/volta     what is being put back, as the host wouldn't have something of the new site
//   mivo-envio/presos-*  what of all that the host doesn't let anybody delete
//
// So the host itself tells how far a swap got. Should the application be ended meanwhile, the next upload goes on from there.
import { readFile, stat } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { setTimeout as pausa } from 'node:timers/promises'
import type { Client, FileInfo, FTPError } from 'basic-ftp'
import { type PastaNoHost, recusaDe } from './ftp'
import type { Remessa } from './releases'

export const ENVIO = 'mivo-envio'
const NOVO = `${ENVIO}/novo`
const INTEIRO = `${ENVIO}/inteiro`
const ANTIGO = `${ENVIO}/antigo`
const VOLTA = `${ENVIO}/volta`
const PRESOS = 'presos-'

/** Many hosts list only the first thousands of what a folder holds. */
const MAX_LISTAS = 20
const LISTA_LONGA = 1_000

const PRIMEIRA_PAGINA = 'index.html'
const ULTIMA_VEZ = 5
/** What visitors ask for first, and what says how it is answered. */
const PAGINA = /\.(html?|php|htaccess)$/i
const MAX_COMPARADO = 32e6
/** Nobody edits these at the host: of the same size as when they were sent, they are the same. */
const FECHADO = /\.(avif|gif|jpe?g|mp[34]|ogg|pdf|png|web[mp]|woff2?)$/i
/** What hosts put into any folder, below the site's own. */
const DO_HOST = /^\.(well-known|ftpquota|htpasswd)/

/** How long a page that was opened just before the swap may take to load. */
const VISITA_MS = 3_000

/** The folders on the way to these files, each after the one around it. */
const pastasDe = (arquivos: readonly string[]) =>
  new Set(arquivos.flatMap(rel => [...rel.matchAll(/\//g)].map(({ index }) => rel.slice(0, index))))

const relDe = (pasta: string, nome: string) => (pasta ? `${pasta}/${nome}` : nome)

/** Waits for a move without which nothing can go on. */
async function exigir(mudanca: Promise<FTPError | null>): Promise<void> {
  const recusa = await mudanca
  if (recusa) throw recusa
}

/** Uploads the new site beside what is in place. Visitors see nothing of this. */
export async function subir(
  host: PastaNoHost,
  { pasta, arquivos }: Remessa,
  aoEnviar: (rel: string) => void,
): Promise<void> {
  const criar = (pasta: string, linha = host.linha) => linha.send(`MKD ${host.em(pasta)}`)
  // The folder may be there already. If it isn't, this refusal tells more than those that follow from it.
  const recusa = await recusaDe(criar(ENVIO))
  await criar(NOVO).catch(erro => {
    throw recusa ?? erro
  })
  let pastas = [...pastasDe(arquivos)]
  for (let fundo = 1; pastas.length; fundo++) {
    const nivel = pastas.filter(rel => rel.split('/').length === fundo)
    // The host refuses when a line that was lost has made the folder already.
    await host.comCada(nivel, (rel, linha) => recusaDe(criar(`${NOVO}/${rel}`, linha)))
    pastas = pastas.filter(rel => !nivel.includes(rel))
  }
  // Until a first file has arrived, people read that Mivo is still connecting: a film mustn't be that file.
  const vez = (rel: string) => (rel === PRIMEIRA_PAGINA ? 0 : 1)
  const fila = [...arquivos].sort((a, b) => vez(a) - vez(b))
  await host.comCada(fila, async (rel, linha) => {
    const recusa = await recusaDe(host.enviar(join(pasta, rel), `${NOVO}/${rel}`, linha))
    if (!recusa) return aoEnviar(rel)
    if (!recusa.message.includes(rel)) recusa.message = `${recusa.message.replace(/\.$/, '')}: ${rel}`
    throw recusa
  })
  await exigir(host.mover(NOVO, INTEIRO))
}

/** What is put in place in one go: a file, or a folder that the host doesn't have yet. */
interface Peca {
  rel: string
  /** Pieces of one turn are put in place side by side. */
  vez: number
  /** Whether the host has something of this name, and its size. */
  existe: boolean
  tamanho: number | undefined
  /** Whether the new one can take its place in one step. What isn't a file on both sides has to make room first. */
  direta: boolean
  /** The old file on this machine, for the case that it has to be put back. */
  copia?: string
  saiu?: boolean
  entrou?: boolean
}

/** What each folder of a site holds: the names, and whether they are folders. */
function nomesPorPasta(arquivos: readonly string[]): Map<string, Map<string, boolean>> {
  const pastas = new Map([['', new Map<string, boolean>()]])
  const anotar = (rel: string, ehPasta: boolean) =>
    pastas.get(rel.slice(0, Math.max(rel.lastIndexOf('/'), 0)))!.set(basename(rel), ehPasta)
  for (const pasta of pastasDe(arquivos)) {
    pastas.set(pasta, new Map())
    anotar(pasta, true)
  }
  for (const rel of arquivos) anotar(rel, false)
  return pastas
}

/**
 * Finds out what stands where these files are to go, and lists the folders that both sites have. Of `anteriores` the host is
 * thought to have most.
 */
async function olhar(host: PastaNoHost, arquivos: readonly string[], anteriores?: readonly string[]) {
  const pastas = nomesPorPasta(arquivos)
  const comPaginas = pastasDe(arquivos.filter(rel => PAGINA.test(rel)))
  const conhecidos = anteriores && new Set([...anteriores, ...pastasDe(anteriores)])
  const pecas: Peca[] = []
  const listas = new Map<string, FileInfo[]>()

  const olharPasta = async (pasta: string, linha: Client) => {
    const lista = await host.listarSePuder(pasta, linha)
    const la = new Map(lista.map(um => [um.name, um]))
    const semCaixa = new Set(lista.map(({ name }) => name.toLowerCase()))
    /** Hosts don't list all that they have, and to some "Foto.jpg" is "foto.jpg". */
    const podeHaver = (nome: string) =>
      nome.startsWith('.') ||
      semCaixa.has(nome.toLowerCase()) ||
      (conhecidos ? conhecidos.has(relDe(pasta, nome)) : lista.length >= LISTA_LONGA)
    const achadas: Peca[] = []
    const comuns: string[] = []
    for (const [nome, ehPasta] of pastas.get(pasta)!) {
      const rel = relDe(pasta, nome)
      const velho = la.get(nome)
      const procurar = velho ? velho.isDirectory : podeHaver(nome)
      if (ehPasta && procurar && (await host.ehPasta(rel, linha))) {
        comuns.push(rel)
        continue
      }
      const tamanho = velho?.size ?? (!ehPasta && procurar ? await host.tamanho(rel, linha) : undefined)
      const existe = !!velho || tamanho !== undefined
      const direta = !existe || (!ehPasta && velho?.isFile !== false)
      const pagina = ehPasta ? comPaginas.has(rel) : PAGINA.test(nome)
      const vez = rel === PRIMEIRA_PAGINA ? ULTIMA_VEZ : direta ? (pagina ? 2 : 0) + (existe ? 1 : 0) : 4
      achadas.push({ rel, vez, existe, tamanho, direta })
    }
    listas.set(pasta, lista)
    pecas.push(...achadas)
    return comuns
  }

  for (let nivel = ['']; nivel.length; ) {
    const abaixo: string[] = []
    await host.comCada(nivel, async (pasta, linha) => abaixo.push(...(await olharPasta(pasta, linha))))
    nivel = abaixo
  }
  return { pecas, listas }
}

export interface Troca {
  arquivos: readonly string[]
  pecas: readonly Peca[]
  /** What the host had in each folder that both sites have. */
  listas: ReadonlyMap<string, readonly FileInfo[]>
}

const tamanhoDe = (arquivo: string): Promise<number | null> =>
  stat(arquivo).then(
    ({ size }) => size,
    () => null,
  )

/** Whether two files hold the same. Not worth the memory for large ones. */
const mesmos = async (um: string, outro: string): Promise<boolean> => {
  const tamanho = await tamanhoDe(um)
  if (tamanho === null || tamanho > MAX_COMPARADO || tamanho !== (await tamanhoDe(outro))) return false
  return (await readFile(um)).equals(await readFile(outro))
}

/**
 * Has ready what the swap takes, so that it is short: which files the host has under the same names, and a copy of each on this
 * machine. Most are in `anterior`, the release that the host is thought to show; `copias` is a folder for the others.
 */
export async function prepararTroca(
  host: PastaNoHost,
  { pasta, arquivos }: Remessa,
  anterior: Remessa | null,
  copias: string,
): Promise<Troca> {
  const { pecas, listas } = await olhar(host, arquivos, anterior?.arquivos)
  const aBuscar: Peca[] = []
  const iguais = new Set<Peca>()
  for (const peca of pecas) {
    // Once the first page is replaced, nothing is put back any more.
    if (!peca.existe || !peca.direta || peca.rel === PRIMEIRA_PAGINA) continue
    const guardada = anterior && join(anterior.pasta, peca.rel)
    if (!guardada || (await tamanhoDe(guardada)) !== peca.tamanho) aBuscar.push(peca)
    else if (FECHADO.test(peca.rel) && (await mesmos(guardada, join(pasta, peca.rel)))) iguais.add(peca)
    else peca.copia = guardada
  }
  await host.comCada(aBuscar, async (peca, linha) => {
    const copia = join(copias, peca.rel)
    if (await recusaDe(host.buscar(peca.rel, copia, linha))) peca.direta = false
    else peca.copia = copia
  })
  return { arquivos, pecas: pecas.filter(peca => !iguais.has(peca)), listas }
}

/**
 * Puts the uploaded site in place, and out of it what the old one had; `fica` says which names at the top only seem to be the
 * old site's. Answers null, or why the host wouldn't have it: then the old site is as it was. Fails when the host can't be
 * reached any more: visitors may see a part of each.
 */
export async function trocar(
  host: PastaNoHost,
  { arquivos, pecas, listas }: Troca,
  fica: (nome: string) => boolean,
): Promise<FTPError | null> {
  const semLugar = await host.ateOFim(() => recusaDe(host.linha.send(`MKD ${host.em(ANTIGO)}`)))
  // A refusal may only mean that the folder is there already, and the answer to the first request got lost.
  if (semLugar && !(await host.ateOFim(() => trocaCortada(host)))) return semLugar
  const recusa = await porNoLugar(host, pecas, INTEIRO, ANTIGO)
  if (recusa) {
    await voltar(host, pecas)
    return recusa
  }
  // Only what the host had already is left there.
  await host.mover(INTEIRO, NOVO)
  await tirarSobras(host, arquivos, listas, fica)
  return null
}

/** Whether visitors may see a part of each site. */
export async function trocaCortada(host: PastaNoHost): Promise<boolean> {
  const la = await host.nomes(ENVIO)
  return la.has('volta') || (la.has('inteiro') && la.has('antigo'))
}

/**
 * Brings a swap that was cut off in another run to its end, or what was being put back. What only one of the sites had may
 * stay.
 */
export async function terminarTroca(host: PastaNoHost): Promise<void> {
  if ((await host.nomes(ENVIO)).has('volta')) await juntar(host, VOLTA, INTEIRO)
  else if (await juntar(host, INTEIRO, ANTIGO)) await juntar(host, ANTIGO, INTEIRO)
}

/** Puts in place whatever the host lists in a folder. */
async function juntar(host: PastaNoHost, de: string, saida: string): Promise<FTPError | null> {
  for (let vez = 0; vez < MAX_LISTAS; vez++) {
    const arquivos: string[] = []
    for (let nivel = ['']; nivel.length; ) {
      const abaixo: string[] = []
      await host.comCada(nivel, async (pasta, linha) => {
        for (const { name, isDirectory } of await host.listarSePuder(relDe(de, pasta), linha))
          (isDirectory ? abaixo : arquivos).push(relDe(pasta, name))
      })
      nivel = abaixo
    }
    if (!arquivos.length) return null
    const { pecas } = await olhar(host, arquivos)
    const recusa = await porNoLugar(host, pecas, de, saida)
    if (recusa) return recusa
  }
  return null
}

/** Moves pieces into the site's folder, and what has to make room for them to `saida`. Stops when the host refuses one. */
async function porNoLugar(
  host: PastaNoHost,
  pecas: readonly Peca[],
  de: string,
  saida: string,
): Promise<FTPError | null> {
  const por = async (peca: Peca, linha: Client) => {
    const { rel } = peca
    const entrar = () => host.mover(`${de}/${rel}`, rel, linha)
    let recusa: FTPError | null = null
    if (peca.direta) {
      const direto = await entrar()
      // Some hosts put no file in the place of another.
      if (!direto || direto.naOrigem) return direto
      recusa = direto
      peca.direta = false
    }
    if (!peca.saiu) {
      const presa = await tirar(host, rel, saida, linha)
      if (presa) return recusa ?? presa
      peca.saiu = true
    }
    return entrar()
  }
  for (let vez = 0; vez <= ULTIMA_VEZ; vez++) {
    const desta = pecas.filter(peca => peca.vez === vez)
    const recusa = await host.comCadaAteOFim(desta, async (peca, linha) => {
      const recusa = await por(peca, linha)
      if (!recusa) peca.entrou = true
      // Few hosts say what they refuse.
      else recusa.message = `o host não deixou trocar "${peca.rel}": ${recusa.message}`
      return recusa
    })
    if (recusa) return recusa
  }
  return null
}

async function tirar(host: PastaNoHost, rel: string, saida: string, linha: Client): Promise<FTPError | null> {
  await abrirCaminho(host, `${saida}/${rel}`, linha)
  return host.mover(rel, `${saida}/${rel}`, linha)
}

async function abrirCaminho(host: PastaNoHost, rel: string, linha: Client): Promise<void> {
  for (const pasta of pastasDe([rel])) await recusaDe(linha.send(`MKD ${host.em(pasta)}`))
}

/** Puts the old site back, and out of its place what only the new one has. */
async function voltar(host: PastaNoHost, pecas: readonly Peca[]): Promise<void> {
  const perdidas = pecas.filter(peca => peca.entrou && !peca.saiu && peca.copia)
  const semCopia = host.comCadaAteOFim(perdidas, async ({ rel, copia }, linha) => {
    await abrirCaminho(host, `${ANTIGO}/${rel}`, linha)
    return recusaDe(host.enviar(copia!, `${ANTIGO}/${rel}`, linha))
  })
  await exigir(semCopia)
  await exigir(host.mover(ANTIGO, VOLTA))
  const velhas = pecas.filter(peca => peca.saiu || perdidas.includes(peca))
  const volta = velhas.map(peca => ({ ...peca, direta: true, saiu: false }))
  await exigir(porNoLugar(host, volta, VOLTA, INTEIRO))
  const novas = pecas.filter(peca => peca.entrou && !velhas.includes(peca))
  await host.comCadaAteOFim(novas, async ({ rel }, linha) => {
    await tirar(host, rel, INTEIRO, linha)
    return null
  })
}

/** Deletes what only the old site had, or visitors may still be shown its "index.php". The host may keep files of its own. */
async function tirarSobras(
  host: PastaNoHost,
  arquivos: readonly string[],
  listas: ReadonlyMap<string, readonly FileInfo[]>,
  fica: (nome: string) => boolean,
): Promise<void> {
  const pastas = nomesPorPasta(arquivos)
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
    // Old pages go before what they load.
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
  for (const nivel of niveis) {
    const abaixo: string[] = []
    await host.comCada(nivel, async (pasta, linha) => {
      for (const { name, isDirectory } of await host.listarSePuder(pasta, linha)) {
        const rel = `${pasta}/${name}`
        if (pasta === ENVIO && name.startsWith(PRESOS)) continue
        if (!isDirectory) arquivos.push(rel)
        // Some hosts show a link to a folder as that folder. What can be deleted like a file is one, and goes alone.
        else if (!(await host.tentar('DELE', rel, linha))) abaixo.push(rel)
      }
    })
    if (abaixo.length) niveis.push(abaixo)
  }
  let apagou = false
  const apagar = (comando: 'DELE' | 'RMD') => async (rel: string, linha: Client) => {
    if (await host.tentar(comando, rel, linha)) apagou = true
  }
  await host.comCada(arquivos, apagar('DELE'))
  for (const nivel of niveis.reverse()) await host.comCada(nivel, apagar('RMD'))
  return apagou && (await host.listarSePuder(ENVIO)).length > 0
}
