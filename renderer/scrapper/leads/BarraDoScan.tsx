import { useState } from 'react'
import type { ProgressoDoLote } from '../../../shared/registros/scrapper'
import { Botao } from '../../controles/Botao'
import { Andamento } from '../../controles/Sinais'

/** How far a batch of sites is. The one in hand is finished when it is stopped. */
export function BarraDoScan({ feitos, total, atual }: ProgressoDoLote) {
  const [parando, setParando] = useState(false)
  function parar() {
    setParando(true)
    mivo.scrapper.scanParar().catch(() => setParando(false))
  }
  return (
    <div className="barra-do-scan">
      <Andamento nome="análise dos sites" pct={(100 * feitos) / Math.max(1, total)} tom="livre" />
      <p>{parando ? 'terminando…' : `abrindo ${atual} · ${feitos} de ${total}`}</p>
      <Botao ocupado={parando} onClick={parar}>
        parar
      </Botao>
    </div>
  )
}
