// What this machine has of the public catalog. A download goes on when the screen that began it is closed.
import { formatarNumero } from '../../shared/formatos'
import { recusa } from '../../shared/registros/resultado'
import type { EstadoDoCatalogo, ProgressoDoCatalogo } from '../../shared/registros/skills'
import { avisar } from '../avisos/avisos'
import { semPerderFoco } from '../controles/foco'
import { Observavel } from '../observavel'

/** Null until it has been read for the first time. */
export const doCatalogo = new Observavel<EstadoDoCatalogo | null>(null)
/** Null when no download is under way. */
export const progresso = new Observavel<ProgressoDoCatalogo | null>(null)

export async function lerEstado(): Promise<void> {
  const lido = await mivo.catalogo.estado().catch(() => null)
  if (lido) semPerderFoco(() => doCatalogo.mudar(lido))
  else avisar('não deu para ler o catálogo', 'erro')
}

export async function sincronizar(): Promise<void> {
  if (progresso.valor) return
  semPerderFoco(() => progresso.mudar({ fase: 'resumo', feitos: 0, total: 0, indexadas: 0 }))
  const parar = mivo.catalogo.onProgresso(novo => progresso.mudar(novo))
  const feito = await mivo.catalogo.sincronizar().catch(() => recusa('não deu para guardar o catálogo'))
  parar()
  if (feito.ok) {
    // Until then the button that began the download would be there again.
    await lerEstado()
    avisar(`o catálogo está na máquina: ${formatarNumero(doCatalogo.valor?.guardadas ?? 0)} skills`)
  } else avisar(feito.motivo, 'erro')
  semPerderFoco(() => progresso.mudar(null))
}
