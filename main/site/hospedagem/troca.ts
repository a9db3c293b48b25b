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
// So the host itself tells how far a swap got. Should the application be ended meanwhile, the next upload goes on there.
import { stat } from 'node:fs/promises'
import { join } from 'node:path'
import type { Client, FTPError } from 'basic-ftp'
import type { Diferenca } from './diferenca'
import { type PastaNoHost, recusaDe } from './ftp'
import { type Parte, PRIMEIRA_PAGINA, pastasDe, porVez, relDe, verPartes } from './partes'
import type { Remessa } from './releases'

export const ENVIO = 'mivo-envio'
const NOVO = `${ENVIO}/novo`
const INTEIRO = `${ENVIO}/inteiro`
export const ANTIGO = `${ENVIO}/antigo`
const VOLTA = `${ENVIO}/volta`
export const PRESOS = 'presos-'

/** Many hosts list only the first thousands of what a folder holds. */
export const MAX_LISTAS = 20

/** Waits for a move without which nothing can go on. */
async function exigir(mudanca: Promise<FTPError | null>): Promise<void> {
  const recusa = await mudanca
  if (recusa) throw recusa
}

/** Uploads the new site beside what is in place. Visitors see nothing of this. */
export async function subir(
  host: PastaNoHost,
  { pasta, arquivos }: Remessa,
  { ficam }: Diferenca,
  aoEnviar: (rel: string) => void,
): Promise<void> {
  for (const rel of ficam) aoEnviar(rel)
  const criar = (pasta: string, linha = host.linha) => linha.send(`MKD ${host.em(pasta)}`)
  // The folder may be there already. If it isn't, this refusal tells more than those that follow from it.
  const recusa = await recusaDe(criar(ENVIO))
  await criar(NOVO).catch(erro => {
    throw recusa ?? erro
  })
  const faltam = arquivos.filter(rel => !ficam.has(rel))
  const pastas = [...pastasDe(faltam)]
  const noFundo = (fundo: number) => pastas.filter(rel => rel.split('/').length === fundo)
  const pedidas = new Set<string>()
  for (let fundo = 1; noFundo(fundo).length; fundo++)
    await host.comCada(noFundo(fundo), async (rel, linha) => {
      // A line that was lost may have made it already.
      const outraVez = pedidas.has(rel)
      pedidas.add(rel)
      const recusa = await recusaDe(criar(`${NOVO}/${rel}`, linha))
      if (recusa && !outraVez) throw recusa
    })
  // Until a first file has arrived, people read that Mivo is still connecting: a film mustn't be that file.
  const vez = (rel: string) => (rel === PRIMEIRA_PAGINA ? 0 : 1)
  const fila = faltam.sort((a, b) => vez(a) - vez(b))
  await host.comCada(fila, async (rel, linha) => {
    const recusa = await recusaDe(host.enviar(join(pasta, rel), `${NOVO}/${rel}`, linha))
    if (!recusa) return aoEnviar(rel)
    if (!recusa.message.includes(rel)) recusa.message = `${recusa.message.replace(/\.$/, '')}: ${rel}`
    throw recusa
  })
  await exigir(host.mover(NOVO, INTEIRO))
}

/**
 * Has ready what could be needed to undo a swap: a copy, on this machine, of each file that will be replaced. Most are in
 * `anterior`, the release that visitors see; `copias` is a folder for the others.
 */
export async function guardarCopias(
  host: PastaNoHost,
  { partes, mudados }: Diferenca,
  anterior: Remessa | null,
  copias: string,
): Promise<void> {
  const deOutros = new Set(mudados)
  const aBuscar: Parte[] = []
  for (const parte of partes) {
    // Once the first page is replaced, nothing is put back any more.
    if (!parte.existe || !parte.direta || parte.rel === PRIMEIRA_PAGINA) continue
    const guardada = anterior && !deOutros.has(parte.rel) && join(anterior.pasta, parte.rel)
    if (guardada && (await tamanhoDe(guardada)) === parte.tamanho) parte.copia = guardada
    else aBuscar.push(parte)
  }
  await host.comCada(aBuscar, async (parte, linha) => {
    const copia = join(copias, parte.rel)
    if (await recusaDe(host.buscar(parte.rel, copia, linha))) parte.direta = false
    else parte.copia = copia
  })
}

const tamanhoDe = (arquivo: string): Promise<number | null> =>
  stat(arquivo).then(
    ({ size }) => size,
    () => null,
  )

/**
 * Puts the uploaded site in place, beside what only the old one had. Answers null, or why the host wouldn't have it: then the
 * old site is as it was. Fails when the host can't be reached any more: visitors may see a part of each.
 */
export async function trocar(
  host: PastaNoHost,
  { partes }: Diferenca,
  aoPor: (rel: string) => void,
): Promise<FTPError | null> {
  const semLugar = await host.ateOFim(() => recusaDe(host.linha.send(`MKD ${host.em(ANTIGO)}`)))
  // A refusal may only mean that the folder is there already, and the answer to the first request got lost.
  if (semLugar && !(await host.ateOFim(() => trocaCortada(host)))) return semLugar
  const recusa = await porNoLugar(host, partes, INTEIRO, ANTIGO, aoPor)
  if (recusa) {
    await voltar(host, partes)
    return recusa
  }
  // Only what the host had already is left there.
  await host.mover(INTEIRO, NOVO)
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
    const { partes } = await verPartes(host, arquivos)
    const recusa = await porNoLugar(host, partes, de, saida)
    if (recusa) return recusa
  }
  return null
}

/** Puts files of the folder `de` in place, and what has to make room for them into `saida`, until the host refuses one. */
async function porNoLugar(
  host: PastaNoHost,
  partes: readonly Parte[],
  de: string,
  saida: string,
  aoPor?: (rel: string) => void,
): Promise<FTPError | null> {
  const por = async (parte: Parte, linha: Client) => {
    const { rel } = parte
    const entrar = () => host.mover(`${de}/${rel}`, rel, linha)
    let recusa: FTPError | null = null
    if (parte.direta) {
      const direto = await entrar()
      // Some hosts put no file in the place of another.
      if (!direto || direto.naOrigem) return direto
      recusa = direto
      parte.direta = false
    }
    if (!parte.saiu) {
      const presa = await tirar(host, rel, saida, linha)
      if (presa) return recusa ?? presa
      parte.saiu = true
    }
    return entrar()
  }
  for (const desta of porVez(partes)) {
    const recusa = await host.comCadaAteOFim(desta, async (parte, linha) => {
      const recusa = await por(parte, linha)
      if (recusa) {
        // Few hosts say what they refuse.
        recusa.message = `o host não deixou trocar "${parte.rel}": ${recusa.message}`
        return recusa
      }
      parte.entrou = true
      aoPor?.(parte.rel)
      return null
    })
    if (recusa) return recusa
  }
  return null
}

/** Has something make room, into the folder `saida`. */
export async function tirar(
  host: PastaNoHost,
  rel: string,
  saida: string,
  linha: Client,
): Promise<FTPError | null> {
  await abrirCaminho(host, `${saida}/${rel}`, linha)
  return host.mover(rel, `${saida}/${rel}`, linha)
}

async function abrirCaminho(host: PastaNoHost, rel: string, linha: Client): Promise<void> {
  for (const pasta of pastasDe([rel])) await recusaDe(linha.send(`MKD ${host.em(pasta)}`))
}

/** Puts the old site back, and out of its place what only the new one has. */
async function voltar(host: PastaNoHost, partes: readonly Parte[]): Promise<void> {
  const perdidas = partes.filter(parte => parte.entrou && !parte.saiu && parte.copia)
  const semCopia = host.comCadaAteOFim(perdidas, async ({ rel, copia }, linha) => {
    await abrirCaminho(host, `${ANTIGO}/${rel}`, linha)
    return recusaDe(host.enviar(copia!, `${ANTIGO}/${rel}`, linha))
  })
  await exigir(semCopia)
  await exigir(host.mover(ANTIGO, VOLTA))
  const velhas = partes.filter(parte => parte.saiu || perdidas.includes(parte))
  const volta = velhas.map(parte => ({ ...parte, direta: true, saiu: false }))
  await exigir(porNoLugar(host, volta, VOLTA, INTEIRO))
  const novas = partes.filter(parte => parte.entrou && !velhas.includes(parte))
  await host.comCadaAteOFim(novas, async ({ rel }, linha) => {
    await tirar(host, rel, INTEIRO, linha)
    return null
  })
}
