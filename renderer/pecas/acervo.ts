// What there is to choose from: Mivo's own page blocks, and the public collection once it is on this machine. Bringing it goes
// on when the gallery is closed.
import { formatarNumero } from '../../shared/formatos'
import type { EstadoDasPecas, ProgressoDoMercado } from '../../shared/registros/mercado'
import { recusa } from '../../shared/registros/resultado'
import { avisar } from '../avisos/avisos'
import { semPerderFoco } from '../controles/foco'
import { Observavel } from '../observavel'

/** Null until it has been read for the first time. */
export const acervo = new Observavel<EstadoDasPecas | 'falhou' | null>(null)
/** Null when nothing is on its way. */
export const progresso = new Observavel<ProgressoDoMercado | null>(null)
/** The type that the gallery shows; empty for all. */
export const tipoDePeca = new Observavel('carga')

export async function lerAcervo(): Promise<void> {
  const lido = await mivo.mercado.estado().catch(() => null)
  if (!lido) {
    if (!acervo.valor) acervo.mudar('falhou')
    return
  }
  semPerderFoco(() => {
    acervo.mudar(lido)
    if (!tiposCom(lido).some(({ id }) => id === tipoDePeca.valor)) tipoDePeca.mudar('')
  })
}

export const tiposCom = ({ tipos }: EstadoDasPecas) => tipos.filter(({ quantas }) => quantas > 0)

export async function sincronizar(): Promise<void> {
  if (progresso.valor) return
  semPerderFoco(() => progresso.mudar({ fase: 'conferindo', feitos: 0, total: 0 }))
  const parar = mivo.mercado.onProgresso(novo => progresso.mudar(novo))
  const feito = await mivo.mercado.sincronizar().catch(() => recusa('não deu para guardar o acervo'))
  parar()
  if (feito.ok) {
    // Until then the button that began it would be there again.
    await lerAcervo()
    avisar(`o acervo está na máquina: ${formatarNumero(feito.estado.guardadas)} peças`)
  } else avisar(feito.motivo, 'erro')
  semPerderFoco(() => progresso.mudar(null))
}
