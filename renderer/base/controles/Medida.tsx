/*
 * Edits one CSS measure through two inputs, a range slider and a text field, over the value that
 * `useMovimento` holds. That value is split into number and unit for display. Moving the slider
 * drops the typed draft and hands number plus unit to `mover`; typed text is checked first and
 * goes to `onMudar`. While a draft exists the knob follows it instead of the held value.
 */
import { type CSSProperties, type KeyboardEvent, useId } from 'react'
import { avisar } from '../avisos/avisos'
import { LinhaDeCampo, type Rotulado } from './LinhaDeCampo'
import { comVirgula, lerDigitado, lerMedida } from './numeros'
import { type Ligacao, useMovimento } from './useMovimento'
import { useRascunho } from './useRascunho'
import { VoltarAoSite } from './VoltarAoSite'

type Props = Rotulado &
  Ligacao & {
    min: number
    max: number
    passo?: number
    unidade?: string
    /** What holds without a value, where that is known. */
    padrao?: number
    /** Where the arrow keys start otherwise: from the slider's end, one step would be a leap on the page. */
    neutro?: number
  }

/** A slider with its number. What it writes has the slider's unit; a value in another one is shown as it is. */
export function Medida(props: Props) {
  const { rotulo, titulo, min, max, passo = 1, unidade = '', onMudar } = props
  const id = useId()
  const { visto, mover, escolher, eventos } = useMovimento(props)
  const medida = lerMedida(visto || String(props.padrao ?? ''))
  const suaUnidade = medida?.unidade || unidade
  const { texto, desistir, campo } = useRascunho(medida ? comVirgula(medida.numero) : '', digitado => {
    const numero = lerDigitado(digitado)
    // Empty text passes and clears the value. With min 0, "-3" is refused; with min -10 it is
    // accepted. Nothing is checked against max: 250 on a slider up to 100 is written, and only the
    // knob is clamped.
    if (digitado.trim() && (numero === null || (numero < 0 && min >= 0))) {
      avisar(min < 0 ? 'aqui vai um número, como 24 ou 1,5' : 'aqui vai um número a partir de 0', 'erro')
      return false
    }
    // Typing keeps the value's own unit: 3 typed over "2em" on a px slider writes "3em".
    return onMudar(numero === null ? '' : numero + suaUnidade)
  })

  const numero = texto === null ? medida?.numero : lerDigitado(texto)
  const temLugar = numero != null && suaUnidade === unidade
  /** Where the knob's middle stands for a number. */
  const lugar = (n: number) =>
    `calc(7px + (100% - 14px) * ${(Math.min(Math.max(n, min), max) - min) / (max - min)})`
  // The filled stretch runs between zero and the number. From -10 to 10, the number 5 fills from
  // 0.5 to 0.75 of the track, and -5 from 0.25 to 0.5.
  const cheio = temLugar && {
    '--de': min < 0 ? lugar(Math.min(numero, 0)) : '0px',
    '--ate': lugar(Math.max(numero, 0)),
  }

  function mudar(novo: number | string) {
    desistir()
    mover(novo + unidade)
  }
  // Without a place the input rests at min, so the browser would step from there. The first key
  // only sets the start: `neutro`, or else 0 for min -10 and 8 for min 8.
  function comecar(evento: KeyboardEvent) {
    if (temLugar || !/^(Arrow|Page)/.test(evento.key)) return
    evento.preventDefault()
    mudar(props.neutro ?? Math.max(min, 0))
  }
  function voltar() {
    desistir()
    escolher('')
  }

  return (
    <LinhaDeCampo rotulo={rotulo} titulo={titulo} para={id}>
      <div className="regua">
        <input
          type="range"
          aria-label={rotulo}
          aria-valuetext={temLugar ? `${comVirgula(numero)} ${unidade}` : 'do site'}
          data-vazia={!temLugar || undefined}
          min={min}
          max={max}
          step={passo}
          value={temLugar ? numero : min}
          style={{ ...cheio } as CSSProperties}
          onChange={({ target }) => mudar(target.value)}
          {...eventos}
          onKeyDown={evento => {
            // This handler replaces the one spread from `eventos`, so that one has to be called by
            // hand.
            eventos.onKeyDown()
            comecar(evento)
          }}
        />
        <div className="campo com-volta">
          <label>
            <input
              type="text"
              inputMode="decimal"
              id={id}
              aria-label={rotulo}
              placeholder="—"
              maxLength={9}
              {...campo}
            />
            {campo.value && suaUnidade}
          </label>
          <VoltarAoSite rotulo={rotulo} dica="voltar ao valor do site" vazio={!visto} onVoltar={voltar} />
        </div>
      </div>
    </LinhaDeCampo>
  )
}
