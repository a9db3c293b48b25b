/*
 * Shows how far the download of the template catalog has come, and the topic being searched.
 */
import type { ProgressoDosTemplates } from '../../../shared/registros/templates'
import { AndamentoDoDownload } from '../../base/catalogo/AndamentoDoDownload'

/**
 * A total of 0 becomes the percentage itself, so nothing is divided by it; 3 of 12 gives 25.
 */
export function AndamentoDosTemplates({ topico, feitos, total, achados }: ProgressoDosTemplates) {
  const oQue = topico ? `buscando "${topico}"` : 'começando…'
  return (
    <AndamentoDoDownload
      nome="catálogo de modelos"
      pct={total && (100 * feitos) / total}
      texto={`${oQue} — ${feitos} de ${total}${achados ? ` · ${achados} modelos até aqui` : ''}`}
    />
  )
}
