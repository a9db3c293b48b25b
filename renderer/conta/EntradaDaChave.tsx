import { type FormEvent, type Ref, useState } from 'react'
import { avisar } from '../avisos/avisos'
import { Botao } from '../pecas/Botao'
import { Campo } from '../pecas/Campos'
import './entrada-da-chave.css'

type Props = {
  /** What the button says. */
  acao: string
  principal?: boolean
  /** What the person reads when the key isn't taken. */
  recusa: string
  campo?: Ref<HTMLInputElement>
  onConectado: () => void
}

/** Takes an API key into the system's vault. The page never sees it again. */
export function EntradaDaChave({ acao, principal, recusa, campo, onConectado }: Props) {
  const [chave, setChave] = useState('')
  const [estado, setEstado] = useState<'guardando' | 'recusada' | null>(null)

  async function guardar(evento: FormEvent) {
    evento.preventDefault()
    setEstado('guardando')
    try {
      const { mode } = await mivo.secrets.set('anthropic.apiKey', chave.trim())
      setChave('')
      setEstado(null)
      avisar(
        mode === 'persisted'
          ? 'chave guardada no cofre do sistema'
          : 'chave aceita, mas sem cofre do sistema aqui — vale só nesta sessão',
      )
      onConectado()
    } catch {
      setEstado('recusada')
      avisar(recusa, 'erro')
    }
  }

  function mudar(texto: string) {
    setChave(texto)
    setEstado(null)
  }

  return (
    <form className="entrada-da-chave" onSubmit={guardar}>
      <Campo
        ref={campo}
        type="password"
        tamanho="grande"
        aria-label="chave de API da Anthropic"
        placeholder="sk-ant-…"
        value={chave}
        recusado={estado === 'recusada'}
        onChange={evento => mudar(evento.target.value)}
      />
      <Botao
        type="submit"
        tom={principal ? 'principal' : 'simples'}
        tamanho="grande"
        disabled={!chave.trim()}
        ocupado={estado === 'guardando'}
      >
        {acao}
      </Botao>
    </form>
  )
}
