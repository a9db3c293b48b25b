// What there is to choose from: Mivo's own page blocks, and the public collection once it is on this machine.
import { formatarNumero } from '../../../shared/formatos'
import type { EstadoDasPecas, ProgressoDasPecas } from '../../../shared/registros/pecas'
import { download } from '../../base/catalogo/download'
import { semPerderFoco } from '../../base/controles/foco'
import { Observavel } from '../../base/observavel'

/** Null until it has been read for the first time. */
export const colecao = new Observavel<EstadoDasPecas | 'falhou' | null>(null)
/** The type that the gallery shows; empty for all. */
export const tipoDePeca = new Observavel('carga')

export async function lerColecao(): Promise<void> {
  const lido = await mivo.mercado.estado().catch(() => null)
  if (!lido) {
    if (!colecao.valor) colecao.mudar('falhou')
    return
  }
  semPerderFoco(() => {
    colecao.mudar(lido)
    if (!tiposCom(lido).some(({ id }) => id === tipoDePeca.valor)) tipoDePeca.mudar('')
  })
}

export const tiposCom = ({ tipos }: EstadoDasPecas) => tipos.filter(({ quantas }) => quantas > 0)

export const { progresso, sincronizar } = download({
  comeco: { fase: 'conferindo', feitos: 0, total: 0 } as ProgressoDasPecas,
  trazer: () => mivo.mercado.sincronizar(),
  acompanhar: ouvinte => mivo.mercado.onProgresso(ouvinte),
  aoChegar: async ({ estado }) => {
    await lerColecao()
    return `o acervo está na máquina: ${formatarNumero(estado.guardadas)} peças`
  },
  falhou: 'não deu para guardar o acervo',
})
