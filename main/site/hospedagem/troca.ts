// How a new site takes the place of the old one at a host, where nothing but renaming is quick. It is uploaded into a folder
// of its own inside the site's folder, as beside that there is often no room, and then put in place entry by entry:
//
//   mivo-envio/novo      what has been uploaded so far
//   mivo-envio/inteiro   the same folder once it is whole; what is in place has left it
//   mivo-envio/antigo    what had to make room; until there is one, the old site is untouched
//   mivo-envio/presos-*  what of that the host doesn't let anybody delete
//
// So the host itself tells how far a swap got. Should the application be ended meanwhile, the next upload brings it to its
// end. Until the first page is in place, it can also be undone.
import { join } from 'node:path'
import type { Client, FTPError } from 'basic-ftp'
import { type PastaNoHost, recusaDe } from './ftp'
import type { Remessa } from './releases'

export const ENVIO = 'mivo-envio'
const NOVO = `${ENVIO}/novo`
const INTEIRO = `${ENVIO}/inteiro`
const ANTIGO = `${ENVIO}/antigo`
const PRESOS = 'presos-'

/** Many hosts list only the first thousands of what a folder holds. */
const MAX_LISTAS = 20

const PRIMEIRA_PAGINA = 'index.html'

/** The folders on the way to these files, each after the one around it. */
const pastasDe = (arquivos: readonly string[]) =>
  new Set(arquivos.flatMap(rel => [...rel.matchAll(/\//g)].map(({ index }) => rel.slice(0, index))))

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
  const criar = (pasta: string) => host.linha.send(`MKD ${host.em(pasta)}`)
  // The folder may be there already. If it isn't, this refusal tells more than those that follow from it.
  const recusa = await recusaDe(criar(ENVIO))
  await criar(NOVO).catch(erro => {
    throw recusa ?? erro
  })
  for (const rel of pastasDe(arquivos)) await criar(`${NOVO}/${rel}`)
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

/**
 * Puts the uploaded site in place, and out of it what the old one had. Answers null, or why the host wouldn't have it: then
 * the old site is as it was. Fails when the host can't be reached any more: visitors may see a part of each.
 */
export async function trocar(
  host: PastaNoHost,
  arquivos: readonly string[],
  fica: (nome: string) => boolean,
): Promise<FTPError | null> {
  const nossas = new Set(arquivos.map(rel => rel.split('/')[0]!))
  const recusa = await porNoLugar(host, nossas)
  if (recusa) return recusa
  // What only the old site had has to go, or visitors may still be shown its "index.php". The host may keep files of its
  // own there.
  let saiu = true
  for (let vez = 0; saiu && vez < MAX_LISTAS; vez++) {
    saiu = false
    for (const nome of await host.ateOFim(() => host.nomes()))
      if (
        nome !== ENVIO &&
        !nossas.has(nome) &&
        !fica(nome) &&
        !(await host.mover(nome, `${ANTIGO}/${nome}`))
      )
        saiu = true
  }
  await host.ateOFim(() => host.tentar('RMD', INTEIRO))
  return null
}

/** Whether visitors may see a part of each site. */
export async function trocaCortada(host: PastaNoHost): Promise<boolean> {
  const dentro = await host.nomes(ENVIO)
  return dentro.has('inteiro') && dentro.has('antigo')
}

/** Brings a swap that was cut off in another run to its end, or undoes it. What only one of the sites had may stay. */
export async function terminarTroca(host: PastaNoHost): Promise<void> {
  const listar = () => host.nomes(INTEIRO)
  for (let nomes = await listar(); nomes.size; nomes = await listar())
    if (await porNoLugar(host, nomes)) return
}

/** Answers null, or why the host wouldn't have one of these entries of the new site. Then the old ones are back. */
async function porNoLugar(host: PastaNoHost, nomes: ReadonlySet<string>): Promise<FTPError | null> {
  const semLugar = await host.ateOFim(() => recusaDe(host.linha.send(`MKD ${host.em(ANTIGO)}`)))
  // A refusal may only mean that the folder is there already, from a swap that was cut off.
  if (semLugar && !(await host.ateOFim(() => trocaCortada(host)))) return semLugar
  /** The names in the site's folder now, and whether each is a folder. When there are very many, hosts list only a part. */
  const la = new Map((await host.ateOFim(() => host.listar())).map(um => [um.name, um.isDirectory]))
  // What the new site alone has comes first, as its pages ask for it. The old first page needs the old folders longest.
  const vez = (nome: string) => {
    if (nome === PRIMEIRA_PAGINA) return 3
    if (!la.has(nome)) return 0
    return la.get(nome) ? 2 : 1
  }
  const trocados: string[] = []
  for (const nome of [...nomes].sort((a, b) => vez(a) - vez(b))) {
    const por = () => host.mover(`${INTEIRO}/${nome}`, nome)
    // Most hosts put a file in the place of another in one step, so that nobody meets a site without its first page.
    if (nome === PRIMEIRA_PAGINA && !(await por())) continue
    // The host also refuses when there is no old entry that has to make room.
    const fica = await host.mover(nome, `${ANTIGO}/${nome}`)
    if (!fica) trocados.push(nome)
    const recusa = (la.has(nome) && fica) || (await por())
    if (recusa) {
      await voltar(host, trocados)
      // Few hosts say what they refuse.
      recusa.message = `o host não deixou trocar "${nome}": ${recusa.message}`
      return recusa
    }
    if (fica) trocados.push(nome)
  }
  return null
}

/** Takes out what the new site has in place, and puts back what had to make room. */
async function voltar(host: PastaNoHost, trocados: readonly string[]): Promise<void> {
  const devolver = async (nome: string) => {
    await host.mover(nome, `${INTEIRO}/${nome}`)
    return host.mover(`${ANTIGO}/${nome}`, nome)
  }
  // The host refuses to put back what the old site didn't have.
  for (const nome of trocados) await devolver(nome)
  // More may be left there by an earlier run, which began this swap.
  const listar = () => host.ateOFim(() => host.nomes(ANTIGO))
  for (let antigas = await listar(); antigas.size; antigas = await listar())
    for (const nome of antigas) await exigir(devolver(nome))
  await exigir(host.mover(INTEIRO, NOVO))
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
