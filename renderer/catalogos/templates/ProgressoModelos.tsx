/*
 * Turns a progress report into a bar and a line of text: 8 of 32 gives 25 percent, and a total of
 * 0 gives 0 without dividing.
 */
import type { ProgressoDeModelos } from '../../../shared/registros/mercado'
import { AndamentoDoDownload } from '../../base/catalogo/AndamentoDoDownload'

export function ProgressoModelos({ topico, feitos, total, achados }: ProgressoDeModelos) {
  const oQue = topico ? `buscando "${topico}"` : 'começando…'
  return (
    <AndamentoDoDownload
      nome="catálogo de modelos"
      pct={total && (100 * feitos) / total}
      texto={`${oQue} — ${feitos} de ${total}${achados ? ` · ${achados} modelos até aqui` : ''}`}
    />
  )
}
