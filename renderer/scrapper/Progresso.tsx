/*
 * Shows how far a running search has come: a line of text, the number found so far and a bar.
 */
import type { ProgressoDaBusca } from '../../shared/registros/scrapper'
import { Andamento } from '../controles/Sinais'
import { useAVista } from '../controles/useAVista'
import { textoDoProgresso } from './textoDoProgresso'

/** In the colour of what costs tokens while Claude reads or researches. */
export function Progresso(progresso: ProgressoDaBusca) {
  const caixa = useAVista<HTMLDivElement>()
  const { fase, feitos, total, achados } = progresso
  // One answer for the whole box, so that data-ia and the tone of the bar agree.
  const comIa = fase === 'lendo' || fase === 'pesquisando'
  // 3 of 12 gives 25. With a total of 0 the divisor becomes 1, or 0/0 would hand NaN to the bar.
  return (
    <div ref={caixa} className="progresso" data-ia={comIa}>
      <p>
        {textoDoProgresso(progresso)}
        {achados > 0 && ` · ${achados} até aqui`}
      </p>
      <Andamento nome="busca" pct={(100 * feitos) / Math.max(1, total)} tom={comIa ? 'ia' : 'acento'} />
    </div>
  )
}
