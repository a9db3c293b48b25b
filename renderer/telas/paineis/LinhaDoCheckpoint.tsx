import { useId } from 'react'
import { dia, diaDaSemana, diaEHora, hora } from '../../../shared/formatos'
import { Selo } from '../../base/controles/Sinais'
import type { Ponto } from './dobrar'
import { type PropsDaVolta, Volta } from './Volta'

/** A checkpoint of the site. Its label may be as long as the request that led to it. */
export function LinhaDoCheckpoint({ ponto, ...volta }: PropsDaVolta & { ponto: Ponto }) {
  const { sha, label, at, publicado, depois } = ponto
  const id = useId()
  return (
    <li className="painel-linha checkpoints-ponto" tabIndex={-1}>
      <span id={`${id}sha`} className="mono">
        {sha}
      </span>
      <span id={id} className="recorte checkpoints-rotulo" title={label}>
        {label}
      </span>
      <SeloDoPonto publicado={publicado} />
      <Quando de={at} />
      {/* Nobody has to return to the newest one. */}
      {depois > 0 && (
        <Volta
          {...volta}
          sobre={`${id} ${id}sha`}
          destinos={[{ sha, nome: label, perde: perdaDe(depois) }]}
        />
      )}
    </li>
  )
}

/** What a return discards, by how many checkpoints are newer. */
export const perdaDe = (depois: number) =>
  depois === 1
    ? 'a alteração feita depois será descartada'
    : `as ${depois} alterações feitas depois serão descartadas`

/** With the day of the week, by which people remember what they did. */
export function Quando({ id, de, ate = de }: { id?: string; de: string; ate?: string }) {
  const [comeco, fim] = [diaEHora(de), dia(de) === dia(ate) ? hora(ate) : diaEHora(ate)]
  return (
    <span id={id} className="miudo checkpoints-quando">
      <time dateTime={de}>{comeco}</time>
      {!comeco.endsWith(fim) && (
        <>
          {' – '}
          <time dateTime={ate}>{fim}</time>
        </>
      )}
      {` · ${diaDaSemana(ate)}`}
    </span>
  )
}

export const SeloDoPonto = ({ publicado }: Pick<Ponto, 'publicado'>) =>
  publicado !== null && <Selo tom={publicado ? 'ok' : 'ambar'}>{publicado ? 'publicado' : 'pendente'}</Selo>
