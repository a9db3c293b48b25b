/*
 * Shows the settings screen: a row of tabs, a search that narrows it, and the body of the chosen
 * tab. The settings come from the shared store and are handed down through `CORPOS`, which picks
 * the body by tab id. Only the chosen tab and the search text are kept here.
 */
import { type ReactNode, useState } from 'react'
import type { Ajustes } from '../../shared/registros/aplicacao'
import { Abas } from '../pecas/Abas'
import { Busca } from '../pecas/Campos'
import { AbaAvancado } from './AbaAvancado'
import { AbaConta } from './AbaConta'
import { AbaFeatures } from './AbaFeatures'
import { AbaGeral } from './AbaGeral'
import { AbaUso } from './AbaUso'
import { type AbaId, procurarAba } from './abas'
import { useAjustes } from './ajustes'
import './ajustes.css'

/** Every change is in force at once; there is no button to save. */
export function VisaoAjustes() {
  const ajustes = useAjustes()
  const [aba, setAba] = useState<AbaId>('geral')
  const [busca, setBusca] = useState('')
  const achadas = procurarAba(busca)

  // Searches again with the new text, because `achadas` still belongs to the last render. The open
  // tab stays if it is among the matches, otherwise the first match opens. With no match the open
  // tab keeps its body, under an empty row of tabs.
  function procurar(texto: string) {
    setBusca(texto)
    const [primeira, ...resto] = procurarAba(texto)
    if (primeira && ![primeira, ...resto].some(({ id }) => id === aba)) setAba(primeira.id)
  }

  // Stands after the hooks, which must run in the same order on every render.
  if (!ajustes) return <p className="ajustes-dica">carregando…</p>
  return (
    <>
      <div className="ajustes-barra">
        <Abas nome="ajustes" abas={achadas} atual={aba} onTrocar={setAba} />
        <Busca placeholder="procurar um ajuste" valor={busca} onMudar={procurar} />
      </div>
      <p className="ajustes-dica" role="status">
        {!achadas.length && 'nada com esse nome por aqui.'}
      </p>
      <div key={aba} className="ajustes-aba" role="tabpanel" aria-label={aba}>
        {CORPOS[aba](ajustes)}
      </div>
    </>
  )
}

/** Each is made anew when its tab is chosen, and reads again what it shows. */
const CORPOS: Record<AbaId, (ajustes: Ajustes) => ReactNode> = {
  geral: ajustes => <AbaGeral ajustes={ajustes} />,
  conta: () => <AbaConta />,
  features: ({ features }) => <AbaFeatures ligadas={features} />,
  uso: () => <AbaUso />,
  avancado: ({ zoom }) => <AbaAvancado zoom={zoom} />,
}
