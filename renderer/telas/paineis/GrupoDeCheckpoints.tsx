import { type ReactNode, useId, useState } from 'react'
import { pl } from '../../../shared/formatos'
import { IconeDivisa } from '../../base/controles/icones'
import { nomeDoGrupo, type Ponto } from './dobrar'
import { perdaDe, Quando, SeloDoPonto } from './LinhaDoCheckpoint'
import { type Destino, type PropsDaVolta, Volta } from './Volta'

type Props = PropsDaVolta & {
  /** Newest first. */
  pontos: readonly [Ponto, ...Ponto[]]
  /** The checkpoint before all of them. */
  anterior: Ponto | undefined
  /** Their own rows, for when the person wants to see them. */
  children: ReactNode
}

/** Changes by hand that were made one after the other, in one row that opens. */
export function GrupoDeCheckpoints({ pontos, anterior, children, ...volta }: Props) {
  const [mostra, setMostra] = useState(false)
  const id = useId()
  const [ultimo] = pontos
  const primeiro = pontos.at(-1)!
  const { depois } = ultimo
  /** Two groups may have the same name. */
  const nome = `${id} ${id}quando`
  const estas = `estas ${pontos.length} alterações`
  const destinos: Destino[] = []
  if (anterior)
    destinos.push({
      sha: anterior.sha,
      nome: 'antes delas',
      perde: `${estas}${depois ? ` e ${pl(depois, 'feita', 'feitas')} depois` : ''} serão descartadas`,
    })
  if (depois) destinos.push({ sha: ultimo.sha, nome: 'depois delas', perde: perdaDe(depois) })

  return (
    <li className="painel-linha checkpoints-ponto checkpoints-grupo" tabIndex={-1}>
      <button
        type="button"
        id={id}
        aria-labelledby={nome}
        aria-expanded={mostra}
        onClick={() => setMostra(!mostra)}
      >
        <IconeDivisa />
        {nomeDoGrupo(pontos)}
      </button>
      <SeloDoPonto publicado={ultimo.publicado} />
      <Quando id={`${id}quando`} de={primeiro.at} ate={ultimo.at} />
      {destinos.length > 0 && <Volta {...volta} sobre={nome} destinos={destinos} />}
      {mostra && <ul>{children}</ul>}
    </li>
  )
}
