import { type FormEvent, type ReactNode, type Ref, useState } from 'react'
import type { SecretMode } from '../../../shared/registros/aplicacao'
import type { SEGREDO } from '../../../shared/segredos'
import { avisar } from '../../base/avisos/avisos'
import { Botao } from '../../base/controles/Botao'
import { Campo } from '../../base/controles/Campos'

export type PropsDaEntrada = {
  segredo: typeof SEGREDO.claude | typeof SEGREDO.sketchfab
  /** The field's name, for screen readers. */
  nome: string
  placeholder: string
  /** What the button says. */
  acao: string
  principal?: boolean
  /** Field and button are large, as on the screens that ask for nothing else. */
  grande?: boolean
  /** What the person reads when the value isn't taken. */
  recusa: string
  campo?: Ref<HTMLInputElement>
  onGuardado: (modo: SecretMode['mode']) => void
  /** More buttons of the row. */
  children?: ReactNode
}

/** Takes a secret into the system's vault. The page never sees it again. */
export function EntradaDeSegredo(props: PropsDaEntrada) {
  const { segredo, nome, placeholder, acao, principal, grande, recusa, campo, onGuardado, children } = props
  const [valor, setValor] = useState('')
  const [estado, setEstado] = useState<'guardando' | 'recusado' | null>(null)

  async function guardar(evento: FormEvent<HTMLFormElement>) {
    evento.preventDefault()
    const formulario = evento.currentTarget
    setEstado('guardando')
    try {
      const { mode } = await mivo.secrets.set(segredo, valor.trim())
      // Once the field is empty the button is disabled, and would drop the focus.
      if (formulario.contains(document.activeElement)) formulario.querySelector('input')?.focus()
      setValor('')
      setEstado(null)
      onGuardado(mode)
    } catch {
      setEstado('recusado')
      avisar(recusa, 'erro')
    }
  }

  function mudar(texto: string) {
    setValor(texto)
    setEstado(null)
  }

  return (
    <form className="fila entrada-de-segredo" onSubmit={guardar}>
      <Campo
        ref={campo}
        type="password"
        tamanho={grande ? 'grande' : 'normal'}
        aria-label={nome}
        placeholder={placeholder}
        value={valor}
        recusado={estado === 'recusado'}
        onChange={evento => mudar(evento.target.value)}
      />
      <Botao
        type="submit"
        tom={principal ? 'principal' : 'simples'}
        tamanho={grande ? 'grande' : 'medio'}
        disabled={!valor.trim()}
        ocupado={estado === 'guardando'}
      >
        {acao}
      </Botao>
      {children}
    </form>
  )
}
