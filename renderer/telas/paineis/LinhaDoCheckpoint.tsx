import { type MouseEvent, useId, useState } from 'react'
import { flushSync } from 'react-dom'
import { diaEHora } from '../../../shared/formatos'
import type { Checkpoint } from '../../../shared/registros/sites'
import { Botao } from '../../base/controles/Botao'
import { Selo } from '../../base/controles/Sinais'

type Props = Checkpoint & {
  /** Whether it is published; null while that isn't known. */
  publicado: boolean | null
  /** The newest checkpoint, to which nobody has to return. */
  atual: boolean
  /** The person has asked to return to it, and still has to confirm. */
  aberto: boolean
  onAberto: (abrir: boolean) => void
  agenteTrabalha: boolean
  onVoltar: () => Promise<void>
}

/** A checkpoint of the site. Its label may be as long as the request that led to it. */
export function LinhaDoCheckpoint(props: Props) {
  const { sha, label, at, publicado, atual, aberto, onAberto, agenteTrabalha, onVoltar } = props
  const id = useId()

  function alternar({ currentTarget }: MouseEvent) {
    flushSync(() => onAberto(!aberto))
    // Scrolls, as the question needs room below the row.
    currentTarget.scrollIntoView({ block: 'nearest' })
  }

  return (
    <li className="painel-linha checkpoints-ponto" tabIndex={-1}>
      <span id={`${id}sha`} className="mono">
        {sha}
      </span>
      <span id={id} className="recorte checkpoints-rotulo" title={label}>
        {label}
      </span>
      {publicado !== null && (
        <Selo tom={publicado ? 'ok' : 'ambar'}>{publicado ? 'publicado' : 'pendente'}</Selo>
      )}
      <time className="miudo" dateTime={at}>
        {diaEHora(at)}
      </time>
      {!atual && (
        <div className="checkpoints-volta" data-aberta={aberto || undefined}>
          {aberto &&
            (agenteTrabalha ? (
              <p className="miudo">o agente está mexendo no site. espere ele terminar para voltar</p>
            ) : (
              <Descartar onDescartar={onVoltar} />
            ))}
          {/* "voltar" and "cancelar" are one button, so that the focus stays where a second press does no harm. */}
          <Botao tom={aberto ? 'simples' : 'quieto'} sobre={`${id} ${id}sha`} onClick={alternar}>
            {aberto ? 'cancelar' : 'voltar'}
          </Botao>
        </div>
      )}
    </li>
  )
}

function Descartar({ onDescartar }: { onDescartar: () => Promise<void> }) {
  const [estado, setEstado] = useState<'parado' | 'voltando' | 'falhou'>('parado')
  return (
    <>
      {estado === 'falhou' && (
        <p className="texto-erro" role="alert">
          não foi possível voltar para este ponto
        </p>
      )}
      <Botao
        tom="perigo"
        ocupado={estado === 'voltando'}
        onClick={() => {
          setEstado('voltando')
          onDescartar().catch(() => setEstado('falhou'))
        }}
      >
        descartar o que veio depois
      </Botao>
    </>
  )
}
