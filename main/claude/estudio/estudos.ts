// The studies: pages that a site's agent has drawn in the Studio. It can only write in the site, so it leaves them in a
// folder there, the inbox. Mivo takes them out, to where nothing is published and no agent writes.
import { mkdir, readFile, rm, rmdir } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { cortar } from '../../../shared/letras'
import type { Estudo } from '../../../shared/registros/estudio'
import { type Resultado, recusa } from '../../../shared/registros/resultado'
import { copiarArquivo, PASTA_NA_COPIA } from '../../base/disco/arvore'
import { ehPastaMesmo, existe } from '../../base/disco/caminhos'
import { apagarTudo, mover, naFila } from '../../base/disco/disco'
import { containPath } from '../../base/security/paths'
import { ESSENCIAIS } from '../../site/projetos/pastas'
import { apagarPagina, ehHtml, lerPagina, listarPaginas, nomesPara, paginasEm } from './paginas'

const PASTA_ESTUDOS = join(ESSENCIAIS, 'estudos')
export const pastaDeEstudos = (pastaDoProjeto: string): string => join(pastaDoProjeto, PASTA_ESTUDOS)

/** A folder in the inbox, with the studies that the agent is to go on from. */
const A_REFINAR = 'refinar'

const TETO_HTML = 800_000

/** What is done with a site's inbox happens one after the other. */
const naCaixa = <T>(realRoot: string, passo: (caixa: string) => Promise<T>): Promise<T> => {
  const caixa = join(realRoot, PASTA_NA_COPIA)
  return naFila(caixa, () => passo(caixa))
}

/** Makes the folder anew unless it is one: the agent may have put a link there, which could lead anywhere. */
async function garantirPasta(pasta: string): Promise<void> {
  if (!(await ehPastaMesmo(pasta))) await apagarTudo(pasta)
  await mkdir(pasta, { recursive: true })
}

/**
 * Readies the inbox, with copies of the studies to refine, since the agent can't reach the studies themselves. Then asks it to
 * draw, and tells where in the site the copies are.
 */
export const pedirDesenho = <T>(
  realRoot: string,
  refinar: readonly string[],
  pedir: (copias: string[]) => T,
): Promise<T> =>
  naCaixa(realRoot, async caixa => {
    await garantirPasta(caixa)
    if (refinar.length) await garantirPasta(join(caixa, A_REFINAR))
    const copias: string[] = []
    for (const id of refinar) {
      const estudo = await acharEstudo(dirname(realRoot), id, 'read')
      if (!estudo) continue
      const nome = basename(estudo)
      await copiarArquivo(estudo, join(caixa, A_REFINAR, nome))
      copias.push(`${PASTA_NA_COPIA}/${A_REFINAR}/${nome}`)
    }
    return pedir(copias)
  })

async function levar(de: string, para: string): Promise<void> {
  // The two may be on different disks.
  await mover(de, para).catch(async () => {
    await copiarArquivo(de, para)
    if (await apagarPagina(de)) return
    // The original is still in the inbox: if the copy stayed, each listing would bring one more.
    await rm(para)
    throw new Error('o estudo não saiu do site')
  })
}

async function trazer(de: string, estudos: string): Promise<boolean> {
  for (const nome of nomesPara(basename(de))) {
    const para = join(estudos, nome)
    if (await existe(para)) continue
    return levar(de, para).then(
      () => true,
      () => false,
    )
  }
  return false
}

/** The agent was asked to leave the copies as they are. If it has drawn in one all the same, that is a study too. */
async function copiasMudadas(copias: string, estudos: string): Promise<string[]> {
  const mudadas: string[] = []
  for (const nome of await paginasEm(copias)) {
    const [copia, estudo] = await Promise.all(
      [copias, estudos].map(pasta => readFile(join(pasta, nome)).catch(() => null)),
    )
    // If the person has thrown the study away, its copy doesn't bring it back.
    if (copia && estudo && !copia.equals(estudo)) mudadas.push(join(copias, nome))
  }
  return mudadas
}

/** Takes what the agent has drawn out of the site, unless it's still at it, and answers how many studies that are. */
export const colher = (realRoot: string, trabalhando = () => false): Promise<number> =>
  naCaixa(realRoot, async caixa => {
    if (trabalhando() || !(await ehPastaMesmo(caixa))) return 0
    const estudos = pastaDeEstudos(dirname(realRoot))
    await mkdir(estudos, { recursive: true })
    const copias = join(caixa, A_REFINAR)
    const novos = (await paginasEm(caixa)).map(nome => join(caixa, nome))
    let colhidos = 0
    for (const novo of [...novos, ...(await copiasMudadas(copias, estudos))])
      if (await trazer(novo, estudos)) colhidos += 1
    await apagarTudo(copias).catch(() => {})
    // This fails if the agent has put anything else there, which then stays.
    await rmdir(caixa).catch(() => {})
    return colhidos
  })

export const listar = (pastaDoProjeto: string): Promise<Estudo[]> =>
  listarPaginas(pastaDeEstudos(pastaDoProjeto))

/** The file of a study; null if there is none of that id. */
async function acharEstudo(
  pastaDoProjeto: string,
  id: string,
  intent: 'read' | 'write',
): Promise<string | null> {
  const nome = basename(id)
  if (!ehHtml(nome)) return null
  const candidate = join(PASTA_ESTUDOS, nome)
  const lugar = await containPath({ realRoot: pastaDoProjeto, candidate, intent })
  return lugar.ok && lugar.existed ? lugar.canonical : null
}

async function ler(pastaDoProjeto: string, id: string): Promise<string | null> {
  const estudo = await acharEstudo(pastaDoProjeto, id, 'read')
  return estudo && lerPagina(estudo)
}

/** The beginning of a study, which is mostly all of it. */
export async function lerHtml(pastaDoProjeto: string, id: string): Promise<string | null> {
  const html = await ler(pastaDoProjeto, id)
  return html && cortar(html, TETO_HTML)
}

/** A study that is to become something else: only whole. */
export async function lerParaUsar(pastaDoProjeto: string, id: string): Promise<Resultado<{ html: string }>> {
  const html = await ler(pastaDoProjeto, id)
  if (html === null) return recusa('não achei este estudo')
  if (!html.trim()) return recusa('este estudo está vazio')
  if (html.length > TETO_HTML)
    return recusa('este estudo é pesado demais para virar página. refine e peça uma versão mais leve')
  return { ok: true, html }
}

export async function remover(pastaDoProjeto: string, id: string): Promise<boolean> {
  const estudo = await acharEstudo(pastaDoProjeto, id, 'write')
  return estudo !== null && apagarPagina(estudo)
}
