// What the site's page reports from the preview: an element that the person points at, and what they do in the edit mode.
// Any of it may have been shaped by the site. So only the live preview is heard, only in the agreed form, and the files of
// no other site than the one being edited change.
import type { BrowserWindow } from 'electron'
import { stripControlChars } from '../../../shared/esquemas/base'
import { EdicaoPreviewSchema, InspectorSelectionSchema } from '../../../shared/esquemas/editor'
import type { Valor } from '../../../shared/leitores'
import { TEXTO_LONGO } from '../../../shared/limites'
import type { Mudanca } from '../../../shared/mudancas'
import type { EventoDeEdicao } from '../../../shared/registros/preview'
import type { Resultado } from '../../../shared/registros/resultado'
import type { ExternalContentTracker } from '../../aplicativo/ledger/conteudoExterno'
import { enviar } from '../../base/eventos'
import { definePreviewListener } from '../../base/security/ipc'
import { redact } from '../../base/security/redact'
import type { Retrato } from '../editor/arquivoDaPagina'
import type { ProjectRecord } from '../projetos/projeto'
import type { Sites } from '../sites'
import { comecarADigitar, projetoDoPreview, RECUSAS, retratoDaTela, terminarDeDigitar } from './edicao'
import { lugarDe } from './pagina'
import type { Preview } from './preview'

interface Deps {
  mainWindow: () => BrowserWindow | null
  preview: () => Preview | null
}

export function installInspectorBridge({ mainWindow, preview }: Deps, taint: ExternalContentTracker): void {
  const doPreview = (id: number) => id === preview()?.senderId
  definePreviewListener('SELECAO', InspectorSelectionSchema, doPreview, selecao => {
    // Only one element each time that the person asks for the inspector, as it writes into the chat box and moves the focus
    // there.
    if (!preview()?.inspecionando()) return
    preview()?.setInspectMode(false)
    taint.mark()
    enviar(mainWindow(), 'PREVIEW_SELECTION', {
      tag: stripControlChars(selecao.tag),
      id: stripControlChars(selecao.id),
      classes: selecao.classes.map(stripControlChars),
      cssPath: stripControlChars(selecao.cssPath),
      rect: selecao.rect,
      outerHTML: stripControlChars(selecao.outerHTML),
      provenance: 'external',
    })
    // The person goes on in the chat box, and their keys would still reach the site.
    mainWindow()?.webContents.focus()
  })
}

type Mensagem = Valor<typeof EdicaoPreviewSchema>

/** Why the page refuses the edit mode. */
const MOTIVOS = new Map<string, string>([
  ['sem-secoes', RECUSAS.semSecoes],
  ['feita-no-navegador', RECUSAS.feitaNoNavegador],
])

/** What the history calls a change. */
const ROTULOS = { mover: 'seção movida', texto: 'texto alterado' } satisfies Record<string, Mudanca>

export function installEdicaoBridge({
  mainWindow,
  preview,
  sites,
}: Deps & { sites: Pick<Sites, 'acompanhar'> }): void {
  const contar = (evento: EventoDeEdicao) => enviar(mainWindow(), 'PREVIEW_EDICAO', evento)
  const doPreview = (id: number) => id === preview()?.senderId
  /** The latest change; the next one reads what it has written. */
  let ultima = Promise.resolve()
  /** How many texts were opened to be typed in. */
  let abertas = 0

  definePreviewListener('EDICAO', EdicaoPreviewSchema, doPreview, mensagem => {
    const vista = preview()!
    // By the time of the change, the person may have gone on to another page.
    const lugar = lugarDe(vista.view.webContents.getURL())
    if (!lugar || lugar.site.id !== projetoDoPreview()) return
    const { acao, tipo: alvo, secao, indice, caminho, tag, texto } = mensagem
    switch (acao) {
      case 'recusar':
        contar({ tipo: 'recusado', motivo: MOTIVOS.get(texto) ?? RECUSAS.divergiu })
        break
      case 'selecionar':
        vista.lembrar(alvo === 'fora' ? null : { secao, caminho })
        contar({ tipo: 'selecionado', alvo, secao, indice, caminho, tag })
        break
      case 'digitar':
        comecarADigitar()
        contar({ tipo: 'digitando', onde: alvo === 'elemento' ? { secao, caminho } : null, texto })
        break
      // It stays open in the site, and nobody has to wait for it.
      case 'longo':
        terminarDeDigitar()
        contar({ tipo: 'aplicado', acao: 'texto', ok: false, motivo: TEXTO_LONGO })
        break
      // A site loads itself again with every change of its files. What is being typed into it would be cut short.
      case 'abrir':
        abertas++
        vista.segurar(true)
        break
      case 'fechar': {
        const ateAqui = abertas
        ultima = ultima.then(() => {
          // By the time that the text is in its file, the person may be typing in the next one.
          if (abertas !== ateAqui) return
          terminarDeDigitar()
          vista.segurar(false)
        })
        break
      }
      case 'mover':
      case 'texto': {
        const retrato = retratoDaTela()
        if (!retrato) return
        let rotulo: string = ROTULOS[acao]
        const editar = async ({ realRoot }: ProjectRecord) => {
          const { nomear } = await import('../editor/editor')
          const alvo = acao === 'mover' ? secao : { secao, caminho, dito: texto }
          rotulo = nomear(ROTULOS[acao], alvo, retrato.html)
          return aplicar(realRoot, retrato, mensagem)
        }
        const feita = sites.acompanhar(lugar.site, () => rotulo, ultima, editar, acao === 'texto')
        ultima = feita.catch(falhou).then(feito => {
          // The page shows what the file doesn't have.
          if (!feito.ok) vista.reload()
          contar({ tipo: 'aplicado', acao, ok: feito.ok, motivo: feito.ok ? null : feito.motivo })
        })
        break
      }
      case 'sair':
        vista.entregou()
        break
      default:
        acao satisfies never
    }
  })
}

/** The person has seen their change on the page: that it isn't in the file they must hear. */
function falhou(erro: unknown) {
  console.error(`[preview] a edição falhou: ${redact(erro)}`)
  return { ok: false, motivo: null } as const
}

async function aplicar(
  realRoot: string,
  retrato: Retrato,
  { acao, secao, indice, caminho, texto, antes }: Mensagem,
): Promise<Resultado> {
  const { editarPagina, gravarDigitado, moverSecao } = await import('../editor/editor')
  return acao === 'mover'
    ? editarPagina(realRoot, retrato, html => moverSecao(html, secao, indice))
    : gravarDigitado(realRoot, retrato, { secao, caminho }, stripControlChars(texto), antes)
}
