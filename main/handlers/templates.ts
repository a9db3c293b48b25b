/*
 * Answers the page's requests about site templates: the catalogue, the live preview and the
 * download. The catalogue's modules are imported only when a request needs them. The preview alone
 * keeps state here: opening one takes several waits, during which the page may move it, close it
 * or ask for another, and those requests meet in the one variable `previa`.
 */
import type { Rectangle } from 'electron'
import type { Atendentes } from '../../shared/contrato'
import { recusa } from '../../shared/registros/resultado'
import {
  type ProgressoDosTemplates,
  SEM_INTERNET,
  type TemplateDeSite,
} from '../../shared/registros/templates'
import { enviar } from '../base/eventos'
import { temRede } from '../base/rede/conectado'
import { baixar } from '../catalogos/biblioteca/baixados'
import type { HandlerDeps } from './deps'
import { abrirDeFora } from './ferramentas'

const catalogo = () => import('../catalogos/templates/templates')

/** Requests about templates of whole sites. */
export const templates = (deps: HandlerDeps) => {
  const { mainWindow, ferramenta } = deps
  const avisar = (progresso: ProgressoDosTemplates) =>
    enviar(mainWindow(), 'MERCADO_MODELOS_PROGRESSO', progresso)
  const achar = async (id: string) => (await catalogo()).acharTemplate(id)
  /** The preview that is open, or for which a demo is still being found: the person may close it before that. */
  let previa: { lugar: Rectangle } | null = null

  async function abrirDemo(template: TemplateDeSite, esta: { lugar: Rectangle }) {
    const { destinoDe, ondeRodaOTemplate } = await import('../catalogos/templates/demos')
    const { alvo, ehFicha } = await ondeRodaOTemplate(template)
    if (!alvo) return recusa('este modelo não publica uma demo ao vivo')
    const destino = await destinoDe(alvo)
    if (!destino) return recusa('a demo deste modelo saiu do ar')
    // Compares the object itself, not its place. Closing leaves null here and a newer request
    // leaves another object, so an older one that was slow to find its demo can't open over what
    // the person asked for since.
    if (previa !== esta) return recusa('a prévia foi fechada')
    const aberta = await abrirDeFora(deps, destino, esta.lugar)
    return aberta.ok ? { ...aberta, ehFicha } : aberta
  }

  return {
    MERCADO_MODELOS_ESTADO: async () => (await catalogo()).estadoDosTemplates(),
    MERCADO_SINCRONIZAR_MODELOS: async () => (await catalogo()).sincronizarTemplates(avisar),
    MERCADO_VISTORIAR_MODELOS: async () => (await catalogo()).vistoriarTemplates(avisar),
    MERCADO_MODELOS: async pedido => (await catalogo()).buscarTemplates(pedido),
    MERCADO_AUTOR: async ({ id }) =>
      (await import('../catalogos/templates/cartao')).cartaoDoTemplate(id, await achar(id)),

    MERCADO_PREVIA: async ({ id, bounds }) => {
      // The same object goes into `previa` and on to `abrirDemo`. A move that comes during the
      // search changes its `lugar`, and the demo opens where the page last wanted it; a copy would
      // open at the old place.
      const esta = { lugar: bounds }
      previa = esta
      const template = await achar(id)
      if (!template) return recusa('modelo fora do catálogo')
      const aberta = await abrirDemo(template, esta)
      // The network is checked only after a failure, and being offline then replaces whatever
      // reason the refusal gave.
      return aberta.ok || (await temRede()) ? aberta : recusa(SEM_INTERNET)
    },
    MERCADO_PREVIA_BOUNDS: lugar => {
      if (previa) previa.lugar = lugar
      ferramenta()?.setBounds(lugar)
      return { ok: true }
    },
    MERCADO_PREVIA_FECHAR: () => {
      previa = null
      ferramenta()?.esconder()
      return { ok: true }
    },

    MERCADO_BAIXAR_MODELO: async ({ id }) => {
      const template = await achar(id)
      if (!template) return recusa('modelo fora do catálogo')
      const baixado = await (await import('../catalogos/templates/baixar')).baixarTemplate(template)
      // Entered only once the download has succeeded; a failed one goes back to the page with its
      // own reason.
      if (baixado.ok) await baixar(id, 'modelo')
      return baixado
    },
    MERCADO_NOVO_PROJETO_DE_MODELO: async pedido =>
      (await import('./siteDeTemplate')).siteDeTemplate(deps, pedido, achar),
  } satisfies Partial<Atendentes>
}
