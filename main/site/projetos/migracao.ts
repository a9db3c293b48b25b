// Sites of earlier versions, brought into today's arrangement when they are opened. At first the agent worked in the
// person's own folder; later in a working copy that lay among those of all sites, with the application's files about
// the site in a folder ".mivo" inside it.
//
// The machine may stop at any point: every step leaves either what was there before or the whole result, and the next
// opening finds out which.
import fs from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { ehPasta, ehPastaMesmo, existe } from '../../base/disco/caminhos'
import { mover } from '../../base/disco/disco'
import { porInteira } from '../../base/disco/pastaInteira'
import { lugares } from './lugares'
import { caminhos, garantirEsqueleto, nomeDePasta, SUFIXO_COPIA } from './pastas'
import type { Copiar, ProjectRecord } from './projeto'

const ARQUIVOS = ['publicacoes.json', 'paginas.json', 'settings.json', 'deploy.json', 'comentarios.json']
const DO_MIVO_NO_SITE = [...ARQUIVOS, 'releases']

export const estaArrumado = ({ root, origem, pasta }: ProjectRecord): boolean =>
  pasta === dirname(root) && pasta === (origem && dirname(origem.root))

/** The official folder that belongs to a site's working copy. Both keep the name that an earlier version gave them. */
function oficialDe(copia: string, nome: string): string | null {
  const oficial = copia.endsWith(SUFIXO_COPIA) ? copia.slice(0, -SUFIXO_COPIA.length) : null
  return oficial && nomeDePasta(basename(oficial)) === nomeDePasta(nome) ? oficial : null
}

/** The project folder around a working copy that is where it belongs, though its record doesn't say so. */
export const pastaEmVolta = ({ root, name, origem }: ProjectRecord): string | null =>
  origem && oficialDe(root, name) ? dirname(root) : null

/** Moves everything of a site into its project folder, and answers what changes in its record. */
export async function migrar(
  { root, realRoot, name, origem, importadoDe, tipo }: ProjectRecord,
  pasta: string,
  copiar: Copiar,
): Promise<Partial<ProjectRecord>> {
  const devidos = caminhos(pasta, name)
  const { essenciais } = devidos
  const copia = dirname(root) === pasta ? root : devidos.copia
  const oficial = oficialDe(copia, name) ?? devidos.oficial
  const chegou = await ehPastaMesmo(copia)
  if (!chegou && !(await ehPastaMesmo(realRoot)))
    throw new Error('a pasta de trabalho deste projeto não existe mais')

  await garantirEsqueleto(essenciais)
  // Without an official folder, the site is still the person's own folder, which is only read.
  if (!chegou) await (origem ? levar(realRoot, copia) : copiar(realRoot, copia, tipo))
  await trazerEssenciais(copia, essenciais)
  if (!(await existe(oficial))) {
    const fonte = origem && (await ehPasta(origem.realRoot)) ? origem.realRoot : copia
    await copiar(fonte, oficial, tipo)
  }

  const agora = await lugares(pasta, copia, oficial)
  const antes = origem?.realRoot ?? realRoot
  return { ...agora, ...(antes !== agora.origem.realRoot && { importadoDe: importadoDe ?? antes }) }
}

/**
 * Moves a folder. To another disk it is copied and the old one stays: order is no reason to remove anything.
 */
async function levar(de: string, para: string): Promise<void> {
  try {
    await mover(de, para)
  } catch (erro) {
    if ((erro as NodeJS.ErrnoException).code !== 'EXDEV') throw erro
    await porInteira(para, parcial => fs.cp(de, parcial, { recursive: true, verbatimSymlinks: true }))
  }
}

/**
 * Moves the application's files out of the site. Where the essentials folder has a file already, that one
 * counts, and the site's stays where it is.
 */
async function trazerEssenciais(copia: string, essenciais: string): Promise<void> {
  const antiga = join(copia, '.mivo')
  if (!(await ehPastaMesmo(antiga))) return
  for (const nome of DO_MIVO_NO_SITE) {
    const juntar = (await ehPastaMesmo(join(antiga, nome))) && (await ehPastaMesmo(join(essenciais, nome)))
    const itens = juntar ? (await fs.readdir(join(antiga, nome))).map(filho => join(nome, filho)) : [nome]
    for (const item of itens) {
      if ((await existe(join(antiga, item))) && !(await existe(join(essenciais, item))))
        await levar(join(antiga, item), join(essenciais, item))
    }
    if (juntar) await fs.rmdir(join(antiga, nome)).catch(() => {})
  }
  await fs.rmdir(antiga).catch(() => {})
}
