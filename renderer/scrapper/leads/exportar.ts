import { pl } from '../../../shared/formatos'
import { avisar } from '../../base/avisos/avisos'

/** Offers all leads as a table, which the person saves where they like. */
export async function exportarCsv(): Promise<void> {
  const csv = await mivo.scrapper.csv().catch(() => null)
  if (!csv) return avisar('não deu para exportar os leads', 'erro')
  if (!csv.linhas) return avisar('nenhum lead para exportar', 'erro')
  const elo = document.createElement('a')
  elo.href = URL.createObjectURL(new Blob([csv.texto], { type: 'text/csv;charset=utf-8;' }))
  elo.download = `leads-${new Date().toISOString().slice(0, 10)}.csv`
  elo.click()
  URL.revokeObjectURL(elo.href)
  // The notice says "ready": whether the file gets saved is between the person and the system.
  avisar(pl(csv.linhas, 'lead pronto para salvar', 'leads prontos para salvar'))
}
