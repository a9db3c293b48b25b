// The catalog of site templates on this machine: what is chosen by hand is there from the start, the rest comes when the person
// asks for it.
import { formatarNumero } from '../../../shared/formatos'
import { type Resultado, recusa } from '../../../shared/registros/resultado'
import type { EstadoDosTemplates, ProgressoDosTemplates } from '../../../shared/registros/templates'
import { quantos } from '../../base/catalogo/contagem'
import { download } from '../../base/catalogo/download'
import { semPerderFoco } from '../../base/controles/foco'
import { Observavel } from '../../base/observavel'

/** Null until it has been read for the first time. */
export const templates = new Observavel<EstadoDosTemplates | 'falhou' | null>(null)

export async function lerTemplates(): Promise<void> {
  const lido = await mivo.mercado.modelosEstado().catch(() => null)
  if (lido) semPerderFoco(() => templates.mudar(lido))
  else if (!templates.valor) templates.mudar('falhou')
}

const BUSCAS = 32
const acompanhar = (ouvinte: (novo: ProgressoDosTemplates) => void) =>
  mivo.mercado.onModelosProgresso(ouvinte)

export const indice = download({
  comeco: { topico: '', feitos: 0, total: BUSCAS, achados: 0 },
  trazer: () => mivo.mercado.sincronizarModelos(),
  acompanhar,
  aoChegar: async ({ estado: { guardados, continuaEm } }) => {
    await lerTemplates()
    const todos = `${formatarNumero(guardados)} ${guardados === 1 ? 'modelo' : 'modelos'}`
    return continuaEm !== null
      ? `uma parte do catálogo ficou para depois. por enquanto, ${todos}`
      : `o catálogo está na máquina: ${todos}`
  },
  falhou: 'não deu para baixar o catálogo',
})

/** Asks every template's site whether it still opens. */
export const vistoria = download({
  comeco: { topico: 'conferindo os sites', feitos: 0, total: 0, achados: 0 },
  trazer: async (): Promise<Resultado<{ vistoriados: number; vivos: number }>> => {
    const feito = await mivo.mercado.vistoriarModelos()
    return feito.vistoriados
      ? { ok: true, ...feito }
      : recusa('sem internet não dá para conferir os sites — nenhum saiu da vitrine')
  },
  acompanhar,
  aoChegar: async ({ vistoriados, vivos }) => {
    await lerTemplates()
    const mudos = vistoriados - vivos
    const fora = mudos ? ` · ${quantos(mudos, 'saiu', 'saíram')} da vitrine` : ''
    return quantos(vivos, 'site abre', 'sites abrem') + fora
  },
  falhou: 'não deu para conferir os sites',
})
