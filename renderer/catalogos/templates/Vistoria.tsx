/*
 * Shows one line about the upkeep of a complete catalog: a running download, a running check of
 * the sites, or a button that starts one of the two. What runs is read from the progress
 * observables of indice and vistoria, and what to offer from estado.
 */
import type { EstadoDosTemplates } from '../../../shared/registros/templates'
import { AndamentoDoDownload } from '../../base/catalogo/AndamentoDoDownload'
import { Botao } from '../../base/controles/Botao'
import { useObservavel } from '../../base/observavel'
import { AndamentoDosTemplates } from './AndamentoDosTemplates'
import { indice, vistoria } from './estado'

/**
 * Offers to check which templates' sites still open, once for each downloaded catalog. After that it offers
 * to download a new catalog, in which the hidden ones show again.
 */
export function Vistoria({ estado }: { estado: EstadoDosTemplates }) {
  const conferindo = useObservavel(vistoria.progresso)
  const vindo = useObservavel(indice.progresso)
  // The reverse of the condition under which MercadoDeTemplates shows its invitation, so the two
  // don't offer a download at the same time.
  if (!estado.temIndice || estado.incompleto) return null
  // A catalog download comes before a check, should both have progress to show.
  if (vindo)
    return (
      <div className="templates-vistoria" tabIndex={-1}>
        <AndamentoDosTemplates {...vindo} />
      </div>
    )
  if (conferindo) {
    // total is 0 when a check begins: the bar then stands at 0 and the counts are left out. Later,
    // 120 of 480 gives 25 percent.
    const { feitos, total, achados } = conferindo
    return (
      <div className="templates-vistoria" tabIndex={-1}>
        <AndamentoDoDownload
          nome="conferência dos sites"
          pct={total && (100 * feitos) / total}
          texto={`conferindo os sites…${total ? ` ${feitos} de ${total} · ${achados} abrem` : ''}`}
        />
      </div>
    )
  }
  return (
    <p className="templates-vistoria miudo" tabIndex={-1}>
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
