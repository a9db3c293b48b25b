/*
 * Shows the progress of the check while one runs, and otherwise the button that begins it, or
 * nothing. Progress lives in the shared `vistoria`, not in this component, so it can be drawn
 * again after the component was away.
 */
import type { EstadoDeModelos } from '../../shared/registros/mercado'
import { AndamentoDoDownload } from '../catalogo/PrimeiroDownload'
import { Botao } from '../controles/Botao'
import { useObservavel } from '../observavel'
import { vistoria } from './estado'

/** Which sites still open is worth asking once everything is here, and once for each catalog. */
export function Vistoria({ estado }: { estado: EstadoDeModelos }) {
  const vindo = useObservavel(vistoria.progresso)
  if (vindo) {
    // With a `total` of 0 the percentage is 0 and the counts are left out, which avoids 0 / 0.
    // With 30 of 120 done it is 25.
    const { feitos, total, achados } = vindo
    return (
      <div className="modelos-vistoria" tabIndex={-1}>
        <AndamentoDoDownload
          nome="conferência dos sites"
          pct={total && (100 * feitos) / total}
          texto={`conferindo os sites…${total ? ` ${feitos} de ${total} · ${achados} abrem` : ''}`}
        />
      </div>
    )
  }
  // Looked at only when no check is running, so progress shows whatever the catalog's state says.
  if (!estado.temIndice || estado.incompleto || estado.vistoriados) return null
  return (
    <p className="modelos-vistoria miudo" tabIndex={-1}>
      <Botao tom="elo" onClick={vistoria.sincronizar}>
        conferir quais sites ainda abrem
      </Botao>{' '}
      · leva alguns minutos e esconde da vitrine o que não responde
    </p>
  )
}
