import type { ComponentProps } from 'react'
import type { EnderecoDoNo, NoDoArquivo } from '../../../shared/registros/editor'
import { MAX_ROTULO, TIPOS } from '../../../shared/secoes'

export const comReticencias = (rotulo: string, de: keyof typeof MAX_ROTULO) =>
  rotulo.length < MAX_ROTULO[de] ? rotulo : `${rotulo.trimEnd()}…`

type Props = ComponentProps<'button'> & {
  /** Null for a whole section. */
  tipo: NoDoArquivo['tipo'] | null
  rotulo: string
  /** Stands at the right end of the row. */
  nota: string
}

/** An element of the page, as one of many to choose from. */
export const LinhaDoNo = ({ tipo, rotulo, nota, ...resto }: Props) => (
  <button type="button" className="linha-do-no" {...resto}>
    <span className="linha-do-no-sinal" aria-hidden="true">
      {tipo ? TIPOS[tipo].sinal : '▤'}
    </span>
    <span className="linha-do-no-rotulo uma-linha">{tipo ? comReticencias(rotulo, 'no') : rotulo}</span>
    <span className="linha-do-no-nota">{nota}</span>
  </button>
)

type PropsDasLinhas = {
  secao: number
  nos: readonly NoDoArquivo[]
  onAlvo: (alvo: EnderecoDoNo) => void
}

/** What lies directly in an element or a section. */
export const LinhasDentro = ({ secao, nos, onAlvo }: PropsDasLinhas) =>
  nos.map(({ caminho, tipo, rotulo }) => (
    <LinhaDoNo
      key={caminho.join()}
      tipo={tipo}
      rotulo={rotulo}
      nota={TIPOS[tipo].nome}
      onClick={() => onAlvo({ secao, caminho })}
    />
  ))
