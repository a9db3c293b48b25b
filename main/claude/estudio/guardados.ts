// Studies that the person has kept, for any site of this machine.
import { mkdir } from 'node:fs/promises'
import { basename, join } from 'node:path'
import type { EstudoGuardado } from '../../../shared/registros/estudio'
import { type Resultado, recusa } from '../../../shared/registros/resultado'
import { emDados } from '../../base/disco/dados'
import { criarArquivo } from '../../base/disco/disco'
import {
  apagarPagina,
  ehHtml,
  lerPagina,
  listarPaginas,
  nomeDePagina,
  nomesPara,
  tituloDoEstudo,
} from './paginas'

/**
 * Only the last part of an id counts: "../a.html" becomes a.html in this folder.
 */
const lugarDe = (id: string) => join(emDados('modelosDoEstudio'), basename(id))

/** Keeps a study. Two that are called the same stay two. */
export async function guardar(html: string, nome: string): Promise<Resultado<{ id: string }>> {
  // The page's title, and after it "modelo", are used only when the name is empty. "???" isn't
  // empty, so it goes on alone and ends in the refusal below.
  const base = nomeDePagina(nome || tituloDoEstudo(html) || 'modelo')
  if (!base) return recusa('esse nome não vira arquivo')
  await mkdir(emDados('modelosDoEstudio'), { recursive: true })
  // Creating the file is itself the test of whether a name is free, with no look beforehand that a
  // second save could slip past. For a.html it goes on to a-2.html, up to a-499.html.
  for (const id of nomesPara(base)) if (await criarArquivo(lugarDe(id), html)) return { ok: true, id }
  return recusa('não consegui guardar este modelo')
}

export const listar = async (): Promise<EstudoGuardado[]> =>
  (await listarPaginas(emDados('modelosDoEstudio'))).map(({ id, titulo, em }) => ({ id, titulo, em }))

export const ler = async (id: string): Promise<string | null> => (ehHtml(id) ? lerPagina(lugarDe(id)) : null)

export const remover = async (id: string): Promise<boolean> => ehHtml(id) && apagarPagina(lugarDe(id))
