// What a feature refuses while it is switched off. The switch is read at every request, so it counts from the next one on.
import type { Pedido } from '../../shared/canais'
import type { Atendente, Resposta } from '../../shared/contrato'
import type { FeatureId } from '../../shared/features'
import { ler } from '../aplicativo/ajustes/ajustes'
import { comPortao, defineHandler } from '../base/security/ipc'

const ligada = async (id: FeatureId) => (await ler()).features[id]

/**
 * What the Scrapper refuses while it is switched off. All else, such as reading leads and stopping a
 * campaign, goes on working.
 */
const DO_SCRAPPER: ReadonlySet<Pedido> = new Set<Pedido>([
  'SCRAPPER_BUSCAR',
  'SCRAPPER_PALCO',
  'SCRAPPER_ABRIR',
  'SCRAPPER_HERO',
  'SCRAPPER_SCAN',
  'SCRAPPER_SCAN_LOTE',
  'SCRAPPER_ABORDAGEM',
  'SCRAPPER_ABORDAGEM_LOTE',
  'SCRAPPER_ZAP_ESTADO',
  'SCRAPPER_ZAP_ABRIR',
  'SCRAPPER_ZAP_ENVIAR_UM',
  'SCRAPPER_ZAP_INICIAR',
  'SCRAPPER_MOLDE_GRAVAR',
  'SCRAPPER_APAGAR',
  'SCRAPPER_RECUPERAR',
  'SCRAPPER_LUGAR',
  'SCRAPPER_CHAVE',
  'SCRAPPER_TESTAR',
])

const ESTUDIO = ['estudio', { ok: false, motivo: 'o Estúdio está desligado' }] as const

/** Requests whose refusal tells the person why. */
const RECUSAS: { readonly [P in Pedido]?: readonly [FeatureId, Resposta<P>] } = {
  ESTUDIO_ADICIONAR: ESTUDIO,
  ESTUDIO_POR_LINK: ESTUDIO,
  ESTUDIO_GERAR: ESTUDIO,
  ESTUDIO_APLICAR: ESTUDIO,
  ESTUDIO_USAR_MODELO: ESTUDIO,
  ESTUDIO_VIRAR_SITE: ESTUDIO,
  SCRAPPER_PROJETO: ['scrapper', { ok: false, motivo: 'o Scrapper está desligado nas Configurações' }],
}

const comScrapper = comPortao(() => ligada('scrapper'), 'E_FEATURE')

/** Registers a request behind its feature's switch, if it has one. */
export const definir: typeof defineHandler = (pedido, schema, allowedFrom, handler) =>
  DO_SCRAPPER.has(pedido)
    ? comScrapper(pedido, schema, allowedFrom, handler)
    : defineHandler(pedido, schema, allowedFrom, comRecusa(pedido, handler))

function comRecusa<P extends Pedido>(pedido: P, handler: Atendente<P>): Atendente<P> {
  const regra: readonly [FeatureId, Resposta<P>] | undefined = RECUSAS[pedido]
  if (!regra) return handler
  const [feature, recusa] = regra
  return async (dados, kind) => ((await ligada(feature)) ? handler(dados, kind) : recusa)
}
