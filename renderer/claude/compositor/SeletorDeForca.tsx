/*
 * Lets the person choose a force on a slider whose positions are the indexes of FORCAS. The chosen
 * id becomes an index on the way in, and the new position becomes an id again on the way out, so
 * the order of that list is the order on the slider.
 */
import { acharForca, economiaContraOTopo, FORCAS, type ForcaId } from '../../../shared/forca'
import { formatarTokens } from '../../../shared/formatos'
import { Deslizante } from '../../base/controles/Deslizante'
import { IconeForca } from '../../base/controles/icones'

type Props = { forca: ForcaId; onForca: (id: ForcaId) => void; desabilitado?: boolean }

/** How hard the agent works on the next message, and what each of its rounds costs to begin with. */
export function SeletorDeForca({ forca, onForca, desabilitado }: Props) {
  // Has to be the very object that stands in FORCAS: `indexOf` below compares by identity, and a
  // copy would give -1.
  const atual = acharForca(forca)
  // Shown only above 0: 35 reads "−35%", and with 0 the note has no such part.
  const economia = economiaContraOTopo(atual.id)
  // `|| undefined` takes the attribute away altogether. React would write a plain false into a
  // data attribute as the text "false", and the attribute would still be present.
  return (
    <div className="forca" data-desabilitada={desabilitado || undefined}>
      <IconeForca />
      <strong>Força</strong>
      <span className="forca-nota uma-linha">
        ({atual.nome} · {formatarTokens(atual.tokensDeBase)}/volta
        {economia > 0 && <span className="forca-economia"> −{economia}%</span>}
        {atual.subagentes && ' · agentes em paralelo'})
      </span>
      <Deslizante
        nome="força do agente"
        falado={`${atual.nome} — ${atual.nota}`}
        dica={atual.nota}
        valor={FORCAS.indexOf(atual)}
        ultimo={FORCAS.length - 1}
        disabled={desabilitado}
        onMudar={posicao => onForca(FORCAS[posicao]!.id)}
      />
    </div>
  )
}
