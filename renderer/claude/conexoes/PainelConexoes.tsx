/*
 * Joins two shared readings, the connectors that are on for every site and those on for this one,
 * into the single list that `Conectores` shows. A switch is routed by origin: one from the public
 * registry changes for all sites, another is asked for this site.
 */
import { useEffect } from 'react'
import type { ProjectSummary } from '../../../shared/registros/sites'
import { Painel } from '../../base/controles/Painel'
import { useObservavel } from '../../base/observavel'
import { Conectores } from './Conectores'
import { alternarEmTodos, alternarNoSite, daMaquina, doSite, lerConexoes } from './daMaquina'

type Props = {
  projeto: ProjectSummary
  onAbrirTela: (id: string) => void
  onFechar: () => void
}

/** The connectors as one site has them. */
export function PainelConexoes({ projeto: { id }, onAbrirTela, onFechar }: Props) {
  const lidas = useObservavel(daMaquina)
  // Null until this site has been read; `ligadas` then stays undefined, which shows as loading and
  // not as everything switched off.
  const daqui = useObservavel(doSite(id))
  useEffect(() => void lerConexoes(id), [id])

  return (
    <Painel
      titulo="conexões"
      subtitulo="dão ferramenta nova ao agente. valem só para este site, menos as marcadas “em todos os sites”"
      largo
      onFechar={onFechar}
    >
      <Conectores
        // One that the person has added is on for all sites or for none.
        ligadas={lidas && daqui ? [...lidas.ativas, ...daqui] : undefined}
        emTodos={lidas?.ativas}
        onLer={() => lerConexoes(id)}
        onAlternar={(conexao, ligar) =>
          conexao.grupo === 'registro' ? alternarEmTodos(conexao, ligar) : alternarNoSite(id, conexao, ligar)
        }
        onAbrirTela={onAbrirTela}
      />
    </Painel>
  )
}
