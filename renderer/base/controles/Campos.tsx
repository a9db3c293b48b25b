/*
 * Form controls that keep no state of their own: what they show comes in as props, and a change
 * goes out through a callback. The thin ones hand their props on to the native element, so its own
 * `onChange` reports there. The search field, the checkbox and the switch unpack the event first
 * and report a bare string or boolean. The search field is built on the plain text field and
 * shares its defaults.
 */
import { type ComponentProps, type ReactNode, useId, useRef } from 'react'
import { Botao } from './Botao'
import { IconeFechar, IconeLupa, IconeSeta } from './icones'
import './campos.css'

type PropsDoCampo = ComponentProps<'input'> & {
  /** 32 and 36 high. */
  tamanho?: 'normal' | 'grande'
  recusado?: boolean
}

/**
 * `resto` is spread last, so a caller can replace a default, as `Busca` does with `type`.
 * `className` is taken out before, and so adds to the field's own classes.
 */
export function Campo({ tamanho = 'normal', recusado, className = '', ...resto }: PropsDoCampo) {
  return (
    <input
      type="text"
      className={`campo campo-${tamanho} ${className}`}
      aria-invalid={recusado || undefined}
      autoComplete="off"
      spellCheck={false}
      {...resto}
    />
  )
}

/** Never resized by hand. */
export const AreaDeTexto = (resto: ComponentProps<'textarea'>) => (
  <textarea className="campo campo-texto" {...resto} />
)

type PropsDaBusca = {
  placeholder: string
  valor: string
  autoFocus?: boolean
  onMudar: (valor: string) => void
}

export function Busca({ placeholder, valor, autoFocus, onMudar }: PropsDaBusca) {
  const campo = useRef<HTMLInputElement>(null)
  // Emptying the value takes the button that was pressed out of the page, so the focus is put into
  // the field.
  const limpar = () => {
    onMudar('')
    campo.current?.focus()
  }
  return (
    <div className="busca">
      <IconeLupa />
      <Campo
        ref={campo}
        type="search"
        aria-label={placeholder}
        placeholder={placeholder}
        value={valor}
        autoFocus={autoFocus}
        onChange={evento => onMudar(evento.target.value)}
      />
      {valor && (
        <Botao tom="quieto" aria-label="limpar a busca" onClick={limpar}>
          <IconeFechar />
        </Botao>
      )}
    </div>
  )
}

export const Selecao = (resto: ComponentProps<'select'>) => (
  <span className="selecao">
    <select className="campo" {...resto} />
    <IconeSeta />
  </span>
)

type PropsDaOpcao = { texto: string; marcada: boolean; onMudar: (marcada: boolean) => void }

export const Opcao = ({ texto, marcada, onMudar }: PropsDaOpcao) => (
  <label className="opcao">
    <input type="checkbox" checked={marcada} onChange={evento => onMudar(evento.target.checked)} />
    {texto}
  </label>
)

type PropsDaChave = {
  titulo: string
  nota?: ReactNode
  ligada: boolean
  onMudar: (ligada: boolean) => void
  disabled?: boolean
}

/** The whole row is the switch's label; its name, for who listens, is the title alone. */
export function LinhaDeChave({ titulo, nota, ligada, onMudar, disabled }: PropsDaChave) {
  // Title and note both lie inside the label; the ids let the note be read as a description, apart
  // from the name.
  const id = useId()
  return (
    <label className="linha-de-chave">
      <span>
        <strong id={id}>{titulo}</strong>
        {nota && <small id={`${id}-nota`}>{nota}</small>}
      </span>
      <input
        type="checkbox"
        role="switch"
        aria-checked={ligada}
        aria-labelledby={id}
        aria-describedby={nota ? `${id}-nota` : undefined}
        className="chave"
        checked={ligada}
        disabled={disabled}
        onChange={evento => onMudar(evento.target.checked)}
      />
    </label>
  )
}
