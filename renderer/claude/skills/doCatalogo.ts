// What this machine has of the public catalog.
import { formatarNumero } from '../../../shared/formatos'
import type { EstadoDoCatalogo, ProgressoDoCatalogo } from '../../../shared/registros/skills'
import { avisar } from '../../base/avisos/avisos'
import { download } from '../../base/catalogo/download'
import { semPerderFoco } from '../../base/controles/foco'
import { Observavel } from '../../base/observavel'

/** Null until it has been read for the first time. */
export const doCatalogo = new Observavel<EstadoDoCatalogo | null>(null)
export async function lerEstado(): Promise<void> {
  const lido = await mivo.catalogo.estado().catch(() => null)
  if (lido) semPerderFoco(() => doCatalogo.mudar(lido))
  else avisar('não deu para ler o catálogo', 'erro')
}

export const { progresso, sincronizar } = download({
  comeco: { fase: 'resumo', feitos: 0, total: 0, indexadas: 0 } as ProgressoDoCatalogo,
  trazer: () => mivo.catalogo.sincronizar(),
  acompanhar: ouvinte => mivo.catalogo.onProgresso(ouvinte),
  aoChegar: async () => {
    await lerEstado()
    return `o catálogo está na máquina: ${formatarNumero(doCatalogo.valor?.guardadas ?? 0)} skills`
  },
  falhou: 'não deu para guardar o catálogo',
})
