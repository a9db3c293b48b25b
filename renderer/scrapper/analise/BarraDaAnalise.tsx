import type { ProgressoDoLote } from '../../../shared/registros/scrapper'
import { Botao } from '../../base/controles/Botao'
import { Andamento } from '../../base/controles/Sinais'
import { useObservavel } from '../../base/observavel'
import { analises } from './analises'

/** How many sites of a batch have been analysed. "parar" still lets the one in hand be finished. */
export function BarraDaAnalise({ feitos, total, atual }: ProgressoDoLote) {
  const terminando = useObservavel(analises.parando)
  return (
    <div className="barra-do-scan">
      <Andamento nome="análise dos sites" pct={(100 * feitos) / Math.max(1, total)} tom="livre" />
      <p className="uma-linha">{terminando ? 'terminando…' : `abrindo ${atual} · ${feitos} de ${total}`}</p>
      <Botao ocupado={terminando} onClick={analises.parar}>
        parar
      </Botao>
    </div>
  )
}
