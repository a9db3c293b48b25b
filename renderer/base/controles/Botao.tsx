import { type ComponentProps, isValidElement, type MouseEvent, useId } from 'react'
import { Giro } from './Sinais'
import './botoes.css'

/**
 * What the balloon says: `dica`, shown by `Dicas`. A `title` in its place is the system's own tooltip, for controls beside
 * the preview, over which the page can draw nothing.
 */
type ComDica = { dica?: string }

const dicaDe = (dica: string | undefined, nome?: string) => ({
  'data-dica': dica,
  // A screen reader has just said the name.
  'aria-description': dica === nome ? undefined : dica?.replace(`${nome} — `, ''),
})

type Props = ComponentProps<'button'> &
  ComDica & {
    /** "zap" goes on in WhatsApp. */
    tom?: 'simples' | 'principal' | 'perigo' | 'quieto' | 'elo' | 'zap'
    /** 28, 32 and 34 high. */
    tamanho?: 'normal' | 'medio' | 'grande'
    /** Takes no click and shows the spinner in place of the label, or before the word given here, at the same width. */
    ocupado?: boolean | string
    /** Ids of texts that tell it, for who listens or speaks, from other buttons with the same word. */
    sobre?: string
  }

export function Botao(props: Props) {
  const {
    tom = 'simples',
    tamanho = 'normal',
    ocupado,
    sobre,
    dica,
    className = '',
    children,
    ...resto
  } = props
  const id = useId()
  const palavra = typeof ocupado === 'string' && ocupado
  return (
    <button
      type="button"
      className={`botao botao-${tom} botao-${tamanho} ${className}`}
      {...(sobre && { id, 'aria-labelledby': `${id} ${sobre}` })}
      {...dicaDe(dica)}
      {...resto}
      {...(ocupado && OCUPADO)}
    >
      {ocupado ? (
        <>
          <span className="botao-rotulo" aria-hidden={!!palavra}>
            {children}
          </span>
          <span className="botao-espera">
            <Giro />
            {palavra}
          </span>
        </>
      ) : (
        children
      )}
    </button>
  )
}

/** A button that is disabled outright would drop the keyboard's focus. */
const OCUPADO = {
  'aria-busy': true,
  'aria-disabled': true,
  onClick: (evento: MouseEvent) => evento.preventDefault(),
} as const

type PropsDoIcone = ComponentProps<'button'> &
  ComDica & {
    /** For screen readers, and for the balloon where `dica` says no more. */
    nome: string
    /** Stands for something that is on or open now. */
    marcado?: boolean
  }

/** A quiet square with a drawing. */
export function BotaoIcone({ nome, dica = nome, marcado, className = '', ...resto }: PropsDoIcone) {
  return (
    <Botao
      tom="quieto"
      className={`botao-icone ${className}`}
      aria-label={nome}
      aria-pressed={marcado}
      {...(!resto.title && dicaDe(dica, nome))}
      {...resto}
    />
  )
}

type PropsDoChip = ComponentProps<'button'> &
  ComDica & {
    aberto?: boolean
    /** For a measure that warns. */
    tom?: 'ambar' | 'erro'
  }

/** What opens a popover or a panel from a bar. */
export function Chip({ aberto, tom, dica, className = '', ...resto }: PropsDoChip) {
  const soDesenho = isValidElement(resto.children)
  return (
    <Botao
      tom="quieto"
      className={`chip ${soDesenho ? 'chip-icone' : ''} ${tom ? `chip-${tom}` : ''} ${className}`}
      aria-expanded={aberto}
      {...dicaDe(dica, resto['aria-label'])}
      {...resto}
    />
  )
}

type PropsDaOpcao = Omit<Props, 'tom' | 'children'> & { escolhido: boolean; children: string }

/** One of any number of choices, each chosen or not by itself: 26 high, and 32 in a toolbar. */
export const ChipDeOpcao = ({ escolhido, className = '', ...resto }: PropsDaOpcao) => (
  <Botao
    tom="quieto"
    className={`chip-de-opcao ${className}`}
    aria-pressed={escolhido}
    // Keeps the room of the bold word, so that the others stand still.
    data-texto={resto.children}
    {...resto}
  />
)
