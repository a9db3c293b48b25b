// Which site is being edited in the preview, and why a page can't be edited. What the page reports changes that site, or
// none.
import { setTimeout as pausa } from 'node:timers/promises'
import type { BrowserWindow } from 'electron'
import type { Contorno } from '../../../shared/registros/editor'
import { type Resultado, recusa } from '../../../shared/registros/resultado'
import { secoesDe } from '../../../shared/secoes'
import { enviar } from '../../base/eventos'
import type { Retrato } from '../editor/arquivoDaPagina'
import type { ProjectRecord } from '../projetos/projeto'
import { planoDe } from '../servidor/plano'
import { paginaAberta } from './pagina'
import type { Preview } from './preview'

const MOMENTO_MS = 1_000
/** How long a closing window waits for the column to send what was changed there. */
const MAX_COLUNA_MS = 5_000

/**
 * Waits for what the page still has to hand over, but not long: a site that hangs must keep neither a window open nor
 * another page away.
 */
export const umMomento = (entrega: Promise<void>): Promise<void> =>
  Promise.race([entrega, pausa(MOMENTO_MS, undefined, { ref: false })])

let projeto: string | null = null
let retrato: Retrato | null = null
let saida: Promise<void> | null = null
let comecouASair = () => {}

/** Lasts from the first letter that the person types in the site until all of it is in the site's files. */
let escrita: { fim: Promise<void>; terminar: () => void } | null = null

export function comecarADigitar(): void {
  if (escrita) return
  let terminar = () => {}
  const fim = new Promise<void>(resolver => (terminar = resolver))
  escrita = { fim, terminar }
}

export function terminarDeDigitar(): void {
  escrita?.terminar()
  escrita = null
}

/** What is done beside the site comes after what was typed in it. Nobody waits for a person who is still there. */
export async function esperarDigitado(vista: Preview | null): Promise<void> {
  if (escrita && vista && !vista.view.webContents.isFocused()) await umMomento(escrita.fim)
}

export const projetoDoPreview = (): string | null => projeto

/** The page as the preview's script was last shown it. */
export const retratoDaTela = (): Retrato | null => retrato

export function marcarProjetoDoPreview(id: string | null, pagina: Retrato | null = null): void {
  projeto = id
  retrato = pagina
  saida = null
  terminarDeDigitar()
}

export function editarNaTela(vista: Preview, projectId: string, pagina: PaginaNaTela): Promise<void> {
  // In another page, the same address is another element's.
  if (projeto !== projectId || retrato?.pagina !== pagina.retrato.pagina) vista.lembrar(null)
  marcarProjetoDoPreview(projectId, pagina.retrato)
  return vista.setModoEdicao(pagina.corpo)
}

/**
 * Ends the edit mode. What was being typed is on its way to the site's files when this ends, unless the site hangs: from
 * one that recovers it's still taken later.
 */
export async function sairDaEdicao(vista: Preview | null, projectId = projeto): Promise<void> {
  if (!projeto || projeto !== projectId) return
  comecouASair()
  if (!saida) {
    const esta = (vista?.setModoEdicao(null) ?? Promise.resolve()).then(() => {
      // The person may have begun to edit again.
      if (saida === esta) marcarProjetoDoPreview(null)
    })
    saida = esta
  }
  await umMomento(saida)
}

/**
 * Ends the edit mode in a window that is about to close, once the window's page has sent what was changed in the editor's
 * column.
 */
export async function entregarEdicao(janela: BrowserWindow, vista: Preview | null): Promise<void> {
  if (!saida) {
    enviar(janela, 'PREVIEW_EDICAO', { tipo: 'fechando' })
    await Promise.race([
      new Promise<void>(resolver => (comecouASair = resolver)),
      pausa(MAX_COLUNA_MS, undefined, { ref: false }),
    ])
  }
  await sairDaEdicao(vista)
}

export const RECUSAS = {
  semSecoes: 'esta página não tem <section> — o editor visual trabalha por seção',
  divergiu: 'as seções da página não batem com as do arquivo (algum script cria seção em tempo de execução)',
  feitaNoNavegador:
    'um código monta esta página no navegador, e os textos dela não estão no arquivo — peça a mudança no chat',
  foraDoSite: 'este endereço não é uma página do site — o editor visual trabalha nos arquivos dele',
  montada:
    'as páginas deste site são montadas por um build, e o que aparece aqui não é o arquivo delas — peça a mudança no chat',
} as const

/** The page that the preview shows, when it is shown as its file has it. */
export async function paginaEditavel(site: ProjectRecord): Promise<Resultado<{ pagina: string }>> {
  if ((await planoDe(site)).modo === 'build-e-servir') return recusa(RECUSAS.montada)
  const pagina = paginaAberta(site)
  return pagina ? { ok: true, pagina } : recusa(RECUSAS.foraDoSite)
}

interface PaginaNaTela {
  secoes: number
  corpo: Contorno
  /** The addresses that the preview's script reports count here. */
  retrato: Retrato
}

export async function lerPaginaDaTela(site: ProjectRecord): Promise<Resultado<PaginaNaTela>> {
  const editavel = await paginaEditavel(site)
  if (!editavel.ok) return editavel
  const { contornoDe, lerPagina, retratar } = await import('../editor/editor')
  const lida = await retratar(site.realRoot, editavel.pagina)
  if (!lida.ok) return lida
  const corpo = contornoDe(lerPagina(lida.retrato.html))
  const secoes = secoesDe(corpo).length
  return secoes ? { ok: true, secoes, corpo, retrato: lida.retrato } : recusa(RECUSAS.semSecoes)
}
