/*
 * Lists the downloaded models with their size and origin, and hands the one whose button is
 * clicked to `onLevar`, or tells how to get a first one when the list is empty.
 */
import { useId } from 'react'
import { pl, tamanho } from '../../../shared/formatos'
import type { Baixado3D } from '../../../shared/registros/tresd'
import { mostrarInteiro } from '../../base/catalogo/Catalogo'
import { Botao } from '../../base/controles/Botao'
import { Selo } from '../../base/controles/Sinais'

/**
 * Keyed by every possible `fonte`, so a new origin doesn't compile until it has a label here.
 */
const ORIGENS: Readonly<Record<Baixado3D['fonte'], string>> = {
  polyhaven: 'Poly Haven · CC0',
  sketchfab: 'Sketchfab',
  desconhecida: 'origem não registrada',
}

type Props = {
  objetos: readonly Baixado3D[]
  /** Asks into which site it goes. */
  onLevar: (objeto: Baixado3D) => void
}

/** The models on this machine. */
export const ListaDeBaixados = ({ objetos, onLevar }: Props) =>
  objetos.length ? (
    <ul className="baixados-3d">
      {objetos.map(objeto => (
        <Linha key={objeto.id} objeto={objeto} onLevar={onLevar} />
      ))}
    </ul>
  ) : (
    <p role="status">
      nenhum modelo no disco ainda. no catálogo, clique em <strong>baixar</strong> — os do Poly Haven vêm na
      hora, sem token.
    </p>
  )

/**
 * A component of its own because `useId` is a hook: called inside the `map` it would run a
 * different number of times as the list grows.
 */
function Linha({ objeto, onLevar }: { objeto: Baixado3D; onLevar: Props['onLevar'] }) {
  const id = useId()
  const { nome, arquivos, bytes, fonte } = objeto
  return (
    <li>
      <strong id={id} className="uma-linha" onPointerEnter={mostrarInteiro}>
        {nome}
      </strong>
      <span>
        {pl(arquivos, 'arquivo', 'arquivos')} · {tamanho(bytes)}
      </span>
      <Selo tom={fonte === 'polyhaven' ? 'ok' : 'neutro'}>{ORIGENS[fonte]}</Selo>
      <Botao sobre={id} onClick={() => onLevar(objeto)}>
        usar num site
      </Botao>
    </li>
  )
}
