import { type MouseEvent, useState } from 'react'
import { flushSync } from 'react-dom'
import { Botao } from '../../base/controles/Botao'
import { Segmentado } from '../../base/controles/Segmentado'

/** A state of the site to which the person can return. */
export interface Destino {
  sha: string
  /** What tells it from the row's other one. */
  nome: string
  /** What the return discards. */
  perde: string
}

export interface PropsDaVolta {
  /** The person has asked to return, and still has to confirm. */
  aberta: boolean
  onAberta: (abrir: boolean) => void
  agenteTrabalha: boolean
  onVoltar: (sha: string) => Promise<void>
}

type Props = PropsDaVolta & {
  /** Ids of what names the row. */
  sobre: string
  destinos: readonly Destino[]
}

/** The way back from a row of the history, with the question that goes before it. */
export function Volta({ sobre, destinos, aberta, onAberta, agenteTrabalha, onVoltar }: Props) {
  function alternar({ currentTarget }: MouseEvent) {
    flushSync(() => onAberta(!aberta))
    // Scrolls, as the question needs room below the row.
    currentTarget.scrollIntoView({ block: 'nearest' })
  }

  return (
    <div className="checkpoints-volta" data-aberta={aberta || undefined}>
      {aberta &&
        (agenteTrabalha ? (
          <p className="miudo">o agente está mexendo no site. espere ele terminar para voltar</p>
        ) : (
          <Pergunta destinos={destinos} onVoltar={onVoltar} />
        ))}
      {/* "voltar" and "cancelar" are one button, so that the focus stays where a second press does no harm. */}
      <Botao tom={aberta ? 'simples' : 'quieto'} sobre={sobre} onClick={alternar}>
        {aberta ? 'cancelar' : 'voltar'}
      </Botao>
    </div>
  )
}

function Pergunta({ destinos, onVoltar }: Pick<Props, 'destinos' | 'onVoltar'>) {
  const [sha, setSha] = useState(destinos.length === 1 ? destinos[0]!.sha : undefined)
  const [estado, setEstado] = useState<'parado' | 'voltando' | 'falhou'>('parado')
  const destino = destinos.find(destino => destino.sha === sha)
  return (
    <>
      {destinos.length > 1 && (
        <>
          <p className="miudo" aria-hidden="true">
            voltar para como o site estava
          </p>
          <Segmentado
            nome="voltar para como o site estava"
            opcoes={destinos.map(({ sha, nome }) => ({ valor: sha, texto: nome }))}
            valor={sha}
            onEscolher={setSha}
            disabled={estado === 'voltando'}
          />
        </>
      )}
      {destino && <p className="miudo">{destino.perde}, com as fotos enviadas nesse tempo</p>}
      {estado === 'falhou' && (
        <p className="texto-erro" role="alert">
          não foi possível voltar para este ponto
        </p>
      )}
      {destino && (
        <Botao
          tom="perigo"
          ocupado={estado === 'voltando'}
          onClick={() => {
            setEstado('voltando')
            onVoltar(destino.sha).catch(() => setEstado('falhou'))
          }}
        >
          descartar o que veio depois
        </Botao>
      )}
    </>
  )
}
