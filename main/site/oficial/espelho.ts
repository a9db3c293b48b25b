// Makes one folder equal to another, touching only what differs. Publishing mirrors the working copy onto the official
// folder this way, and undoing a publication mirrors a snapshot. What publishing doesn't manage stays where it is.
import { link, lstat, mkdir, readdir, rm, rmdir, stat, unlink, utimes } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { andar, arquivosEm, copiarParaNova, DE_GERENCIADORES } from '../../base/disco/arvore'
import { apagarTudo, insistir, mover } from '../../base/disco/disco'
import { diferentes, parecemIguais } from '../../base/disco/emMassa'
import { PARCIAL } from '../../base/disco/pastaInteira'
import { aosPoucos } from '../../base/processos/vagas'
import { NAO_PUBLICAR } from '../projetos/pastas'

/** The files that publishing manages. */
const arvore = async (raiz: string) => (await arquivosEm(raiz, NAO_PUBLICAR)).sort()

/** Whether there seems to be anything to publish. What can't be read can't be called equal. */
export const temPendencia = (realRoot: string, oficial: string): Promise<boolean> =>
  parecemIguais(realRoot, oficial, [...NAO_PUBLICAR]).then(
    iguais => !iguais,
    () => true,
  )

/**
 * Removes empty folders, from the inside out. What a file manager has left in a folder that somebody looked into is no
 * reason to keep it: what comes may need its name.
 */
async function limparVazias(raiz: string): Promise<void> {
  const pastas: string[] = []
  for await (const { caminho, tipo } of andar(raiz, { pular: NAO_PUBLICAR }))
    if (tipo === 'pasta') pastas.push(caminho)
  for (const pasta of pastas.reverse()) {
    const dentro = await readdir(pasta).catch(() => [])
    if (!dentro.every(nome => DE_GERENCIADORES.includes(nome))) continue
    for (const nome of dentro) await unlink(join(pasta, nome)).catch(() => {})
    await rmdir(pasta).catch(() => {})
  }
}

/** Removes the links on the way to these files: writing through one would change some other place. */
async function soltarAtalhos(raiz: string, arquivos: readonly string[]): Promise<void> {
  const lugares = arquivos.flatMap(rel => {
    const partes = rel.split('/')
    return partes.map((_, i) => join(raiz, ...partes.slice(0, i + 1)))
  })
  for (const lugar of new Set(lugares)) {
    const achado = await lstat(lugar).catch(() => null)
    if (achado?.isSymbolicLink()) await unlink(lugar)
  }
}

/** Gives a file that nobody changes a second name. False where the disk has no such names. */
const ligar = (arquivo: string, novo: string): Promise<boolean> =>
  mkdir(dirname(novo), { recursive: true })
    .then(() => link(arquivo, novo))
    .then(
      () => true,
      () => false,
    )

/**
 * A new folder with a copy of everything that publishing manages in another. What is as in an earlier snapshot takes up no
 * more room: a site's packages alone may be hundreds of megabytes. Copies keep their file's time, so that it and the size
 * tell what has changed.
 */
export async function fotografar(de: string, para: string, anterior: string | null): Promise<void> {
  await mkdir(para)
  await aosPoucos(await arvore(de), async rel => {
    const [arquivo, novo] = [join(de, rel), join(para, rel)]
    const { size, mtime } = await stat(arquivo)
    const antigo = anterior && join(anterior, rel)
    const antes = antigo && (await stat(antigo).catch(() => null))
    const igual = antes && antes.size === size && +antes.mtime === +mtime
    if (igual && (await ligar(antigo, novo))) return
    await copiarParaNova(arquivo, novo)
    // Without that time, the next snapshot has a copy of its own.
    await utimes(novo, mtime, mtime).catch(() => {})
  })
}

async function porNoLugar(de: string, para: string): Promise<void> {
  await insistir(() => mkdir(dirname(para), { recursive: true }))
  await mover(de, para)
}

/** What has to happen in one folder to make it equal to another. */
export interface Mudancas {
  /** Files that both folders have in the end. */
  arquivos: number
  escrever: string[]
  remover: string[]
}

export async function comparar(de: string, para: string): Promise<Mudancas> {
  const [nova, atual] = await Promise.all([arvore(de), arvore(para)])
  const [fica, tem] = [new Set(nova), new Set(atual)]
  // By their exact names: where letter case doesn't count, the old Logo.png would answer for a new logo.png.
  const novos = nova.filter(rel => !tem.has(rel))
  const mudados = await diferentes(
    de,
    para,
    nova.filter(rel => tem.has(rel)),
  )
  return {
    arquivos: nova.length,
    escrever: [...novos, ...mudados],
    remover: atual.filter(rel => !fica.has(rel)),
  }
}

/**
 * Stops at the first failure, or with `ateOFim` fails only once all the rest is done. Copies are made beside the folder:
 * a full disk or a file that can't be read is found out before anything in it changes.
 */
export async function espelhar(
  de: string,
  para: string,
  { escrever, remover }: Mudancas,
  ateOFim = false,
): Promise<void> {
  const falhas: unknown[] = []
  const cadaUm = (arquivos: readonly string[], passo: (rel: string) => Promise<void>) =>
    aosPoucos(arquivos, rel =>
      passo(rel).catch(erro => {
        if (!ateOFim) throw erro
        falhas.push(erro)
      }),
    )
  const copias = para + PARCIAL
  const limpar = () => apagarTudo(copias)
  await limpar()
  try {
    await cadaUm(escrever, rel => copiarParaNova(join(de, rel), join(copias, rel)))
    // Deleting comes first: what goes may stand in the way of what comes, as a file of the name of a new folder does.
    await cadaUm(remover, rel => insistir(() => rm(join(para, rel), { force: true })))
    await limparVazias(para)
    await soltarAtalhos(para, escrever)
    await cadaUm(escrever, rel => porNoLugar(join(copias, rel), join(para, rel)))
  } finally {
    await limpar().catch(() => {})
  }
  if (falhas.length) throw falhas[0]
}
