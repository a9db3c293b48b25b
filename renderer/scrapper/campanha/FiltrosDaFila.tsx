/*
 * Draws the controls that decide which leads a campaign's queue takes: type, required attributes,
 * segment, city, lowest score and a limit. It keeps no state and filters nothing itself. Each
 * control reports only the field it changed, and the new `filtros` come back as props. `Texto` and
 * `Regua` tie a label to its input, for the text boxes and the sliders.
 */
import { type ComponentProps, type CSSProperties, type ReactNode, useId } from 'react'
import { MAX_CAMPANHA } from '../../../shared/limites'
import { ChipDeOpcao } from '../../base/controles/Botao'
import { Campo } from '../../base/controles/Campos'
import { Segmentado } from '../../base/controles/Segmentado'
import '../../base/controles/valores.css'
import { alternar } from '../busca/escolhas'
import { ATRIBUTOS, type Filtros, TIPOS } from './fila'

/**
 * Shared by both sliders, so score and limit move in fives from 0.
 */
const PASSO = 5

type Props = {
  filtros: Filtros
  /** Whether more leads pass the filters than a campaign takes. */
  sobram: boolean
  /**
   * Gets only what changed, so the caller has to merge it into the current filters or the others
   * would be lost.
   */
  onMudar: (mudou: Partial<Filtros>) => void
}

/** Narrows the leads down to those that a campaign is for. */
export const FiltrosDaFila = ({ filtros, sobram, onMudar }: Props) => {
  // A `limite` of 0 stands for no limit of the person's own: the slider then reads "sem limite",
  // or names the campaign's maximum when `sobram` is set.
  const { tipo, exige, nicho, cidade, scoreMin, limite } = filtros
  return (
    <>
      <div className="campanha-bloco campanha-tipos">
        <h2>tipo de lead</h2>
        <Segmentado
          nome="tipo de lead"
          opcoes={TIPOS}
          valor={tipo}
          onEscolher={novo => onMudar({ tipo: novo })}
        />
        <fieldset>
          <legend className="campanha-rotulo">precisa ter</legend>
          {ATRIBUTOS.map(({ id, nome, dica }) => (
            <ChipDeOpcao
              key={id}
              escolhido={exige.includes(id)}
              dica={dica}
              onClick={() => onMudar({ exige: alternar(exige, id) })}
            >
              {nome}
            </ChipDeOpcao>
          ))}
        </fieldset>
      </div>
      <div className="campanha-bloco">
        <h2>filtros</h2>
        <div className="campanha-filtros">
          <Texto
            nome="segmento"
            placeholder="dentista, estética…"
            value={nicho}
            onChange={({ target }) => onMudar({ nicho: target.value })}
          />
          <Texto
            nome="cidade"
            placeholder="São Paulo"
            value={cidade}
            onChange={({ target }) => onMudar({ cidade: target.value })}
          />
          <Regua nome="score mínimo" valor={scoreMin} max={100} onMudar={novo => onMudar({ scoreMin: novo })}>
            {scoreMin}
          </Regua>
          <Regua
            nome="limite de leads"
            dica={
              sobram
                ? `uma campanha leva até ${MAX_CAMPANHA} leads. os outros ficam para a próxima`
                : undefined
            }
            valor={limite}
            max={MAX_CAMPANHA}
            onMudar={novo => onMudar({ limite: novo })}
          >
            {limite || (sobram ? `até ${MAX_CAMPANHA}` : 'sem limite')}
          </Regua>
        </div>
      </div>
    </>
  )
}

/**
 * Passes all other input props on to `Campo`. They are spread after `id`, so an `id` among them
 * would win and cut the label off from its box.
 */
function Texto({ nome, ...campo }: ComponentProps<'input'> & { nome: string }) {
  // Several of these are on the screen at once, and each needs its own id for its label to find
  // it.
  const id = useId()
  return (
    <div>
      <label className="campanha-rotulo" htmlFor={id}>
        {nome}
      </label>
      <Campo id={id} {...campo} />
    </div>
  )
}

type PropsDaRegua = {
  nome: string
  /**
   * Serves both as the hint on the whole block and as the slider's description for screen readers.
   */
  dica?: string
  valor: number
  /**
   * Must be above zero, since the slider's filled share is divided by it.
   */
  max: number
  onMudar: (valor: number) => void
  /** The slider's value, in words. */
  children: ReactNode
}

/**
 * `children` is shown beside the label and also read out as the slider's value, through `String`,
 * so it should be plain text or a number; an element would be read as "[object Object]". The style
 * gets the value as a share of the maximum: 25 of 100 gives 0.25. The input reports text, which
 * becomes a number before it goes out.
 */
function Regua({ nome, dica, valor, max, onMudar, children }: PropsDaRegua) {
  const id = useId()
  return (
    <div className="campanha-regua" data-dica={dica}>
      <label className="campanha-rotulo" htmlFor={id}>
        {nome}
      </label>
      <strong>{children}</strong>
      <span className="regua">
        <input
          type="range"
          id={id}
          aria-valuetext={String(children)}
          aria-description={dica}
          min={0}
          max={max}
          step={PASSO}
          value={valor}
          style={{ '--parte': valor / max } as CSSProperties}
          onChange={({ target }) => onMudar(Number(target.value))}
        />
      </span>
    </div>
  )
}
