import type { ProgressoDaBusca } from '../../../shared/registros/scrapper'
import { Botao } from '../../base/controles/Botao'
import { Andamento } from '../../base/controles/Sinais'
import { useAVista } from '../../base/controles/useAVista'
import { useObservavel } from '../../base/observavel'
import { parando, pararBusca } from './busca'
import { textoDoProgresso } from './textoDoProgresso'

/** How far the search is, in the colour of what costs tokens while Claude reads or researches. */
export function Progresso(progresso: ProgressoDaBusca) {
  const caixa = useAVista<HTMLDivElement>()
  const { fase, feitos, total, achados } = progresso
  const terminando = useObservavel(parando)
  const comIa = fase === 'lendo' || fase === 'pesquisando'
  return (
    <div ref={caixa} className="progresso" data-ia={comIa}>
      {/* The button is first: at the right, notices would lie over it. */}
      <Botao ocupado={terminando} onClick={pararBusca}>
        parar
      </Botao>
      <p>
        {terminando && 'terminando · '}
        {textoDoProgresso(progresso)}
        {achados > 0 && ` · ${achados} até aqui`}
      </p>
      <Andamento nome="busca" pct={(100 * feitos) / Math.max(1, total)} tom={comIa ? 'ia' : 'acento'} />
    </div>
  )
}
