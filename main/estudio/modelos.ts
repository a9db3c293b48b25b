// Studies that the person has kept, for any site of this machine.
import { mkdir, readdir, readFile, rm, stat } from 'node:fs/promises'
import { basename, join } from 'node:path'
import type { ModeloDoEstudio } from '../../shared/registros/estudio'
import { type Resultado, recusa } from '../../shared/registros/resultado'
import { emDados } from '../disco/dados'
import { criarArquivo } from '../disco/disco'
import { tituloDoEstudo } from './estudos'
import { nomeDePagina, nomesPara } from './nomes'

/**
 * Narrower than the test for studies: a page ending in `.htm` is no template, and is neither
 * listed, read nor removed here.
 */
const ehModelo = (nome: string) => /\.html$/i.test(nome)

/** Null for a name that no template can have. */
function lugarDe(id: string): string | null {
  // Folders in an id are dropped, so `../x.html` becomes `x.html` and reading or removing stays
  // directly in the templates folder.
  const nome = basename(id)
  return ehModelo(nome) ? join(emDados('modelosDoEstudio'), nome) : null
}

/** Two that are called the same stay two. */
export async function salvar(html: string, nome: string): Promise<Resultado<{ id: string }>> {
  // The first that isn't empty wins: the name given, the page's title, then "modelo". A title of
  // more than 120 characters counts as empty.
  const base = nomeDePagina(nome || tituloDoEstudo(html) || 'modelo')
  if (!base) return recusa('esse nome nao vira arquivo')
  await mkdir(emDados('modelosDoEstudio'), { recursive: true })
  for (const id of nomesPara(base))
    if (await criarArquivo(join(emDados('modelosDoEstudio'), id), html)) return { ok: true, id }
  return recusa('não consegui guardar este modelo')
}

async function apresentar(id: string): Promise<ModeloDoEstudio> {
  const arquivo = join(emDados('modelosDoEstudio'), id)
  const [{ mtime }, html] = await Promise.all([stat(arquivo), readFile(arquivo, 'utf8')])
  return { id, titulo: tituloDoEstudo(html) || id.replace(/\.html$/, ''), em: mtime.toISOString() }
}

/** Never fails: what can't be read is left out. */
export async function listar(): Promise<ModeloDoEstudio[]> {
  // Before the first template is saved there may be no folder yet, which gives an empty list.
  const nomes: string[] = await readdir(emDados('modelosDoEstudio')).catch(() => [])
  const lidos = nomes
    .filter(ehModelo)
    .sort()
    .map(id => apresentar(id).catch(() => []))
  // A template that failed to load is an empty list by now, and flattening drops it. The others
  // keep the order of their file names.
  return (await Promise.all(lidos)).flat()
}

/**
 * Null for a wrong name and for an unreadable file alike; an empty template gives an empty string.
 */
export async function ler(id: string): Promise<string | null> {
  const lugar = lugarDe(id)
  return lugar && readFile(lugar, 'utf8').catch(() => null)
}

export async function remover(id: string): Promise<boolean> {
  const lugar = lugarDe(id)
  if (!lugar) return false
  // A file that is already gone counts as a failure too, and answers false.
  return rm(lugar).then(
    () => true,
    () => false,
  )
}
