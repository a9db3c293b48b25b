// Whose site is being edited in the preview, and why a page can't be. What the site's page reports counts for that one, or
// for nobody.
import { setTimeout as pausa } from 'node:timers/promises'
import type { Resultado } from '../../shared/registros/resultado'
import { ler, recusa } from '../editor/arquivo'
import { listarSecoes } from '../editor/secoes'
import { ehPagina } from '../projetos/paginas'
import type { Preview } from './preview'

const MOMENTO_MS = 1_000

/** For who can't wait longer: a site that hangs must keep neither a window open nor another page away. */
export const umMomento = (entrega: Promise<void>): Promise<void> =>
  Promise.race([entrega, pausa(MOMENTO_MS, undefined, { ref: false })])

let projeto: string | null = null
let saida: Promise<void> | null = null

export const projetoDoPreview = (): string | null => projeto

export function marcarProjetoDoPreview(id: string | null): void {
  projeto = id
  saida = null
}

/**
 * Ends the edit mode. What was being typed is on its way to the site's files when this ends, unless the site hangs: from
 * one that recovers it's still taken later.
 */
export async function sairDaEdicao(vista: Preview | null, projectId = projeto): Promise<void> {
  if (!projeto || projeto !== projectId) return
  if (!saida) {
    const esta = (vista?.setModoEdicao(false, 0) ?? Promise.resolve()).then(() => {
      // By now the person may edit again.
      if (saida === esta) marcarProjetoDoPreview(null)
    })
    saida = esta
  }
  await umMomento(saida)
}

export const RECUSAS = {
  semSecoes: 'esta página não tem <section> — o editor visual trabalha por seção',
  divergiu: 'as seções da página não batem com as do arquivo (algum script cria seção em tempo de execução)',
  outroCodigo:
    'as letras desta página estão num código antigo, que o editor visual não grava — peça ao agente para passá-la para UTF-8',
  foraDoSite: 'este endereço não é uma página do site — o editor visual trabalha nos arquivos dele',
} as const

/** How many sections there are to edit in the page that the preview shows; null for none of the site's pages. */
export async function secoesEditaveis(
  realRoot: string,
  pagina: string | null,
): Promise<Resultado<{ secoes: number }>> {
  if (!pagina) return recusa(RECUSAS.foraDoSite)
  const secoes = (await listarSecoes(realRoot, pagina)).length
  if (secoes) return { ok: true, secoes }
  const ilegivel = (await ler(realRoot, pagina)) === null && (await ehPagina(realRoot, pagina))
  return recusa(ilegivel ? RECUSAS.outroCodigo : RECUSAS.semSecoes)
}
