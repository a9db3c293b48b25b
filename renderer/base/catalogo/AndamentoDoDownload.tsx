/*
 * Hands a name and a percentage to the shared progress sign, with a small line of text below.
 */
import { Andamento } from '../controles/Sinais'
import './andamento-do-download.css'

type Props = { nome: string; pct: number; texto: string }

export const AndamentoDoDownload = ({ nome, pct, texto }: Props) => (
  <div className="andamento-do-download">
    <Andamento nome={nome} pct={pct} />
    <p className="miudo">{texto}</p>
  </div>
)
