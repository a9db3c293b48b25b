import type { EstadoDeModelos } from '../../../shared/registros/mercado'
import { AndamentoDoDownload } from '../../base/catalogo/AndamentoDoDownload'
import { Botao } from '../../base/controles/Botao'
import { useObservavel } from '../../base/observavel'
import { indice, vistoria } from './estado'
import { ProgressoModelos } from './ProgressoModelos'

/** Which sites still open is worth asking once for each catalog. After that, a new one shows again what was hidden. */
export function Vistoria({ estado }: { estado: EstadoDeModelos }) {
  const conferindo = useObservavel(vistoria.progresso)
  const vindo = useObservavel(indice.progresso)
  if (!estado.temIndice || estado.incompleto) return null
  if (vindo)
    return (
      <div className="modelos-vistoria" tabIndex={-1}>
        <ProgressoModelos {...vindo} />
      </div>
    )
  if (conferindo) {
    const { feitos, total, achados } = conferindo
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
  return (
    <p className="modelos-vistoria miudo" tabIndex={-1}>
      {estado.vistoriados ? (
        <>
          <Botao tom="elo" onClick={indice.sincronizar}>
            atualizar o catálogo
          </Botao>{' '}
          · leva uns três minutos, traz os modelos novos e mostra de novo os que foram escondidos
        </>
      ) : (
        <>
          <Botao tom="elo" onClick={vistoria.sincronizar}>
            conferir quais sites ainda abrem
          </Botao>{' '}
          · leva alguns minutos e esconde da vitrine o que não responde
        </>
      )}
    </p>
  )
}
