import { useEffect, useRef } from 'react'
import { Marca } from '../../base/desenhos/Marca'
import { EntradaDaChave } from './EntradaDaChave'
import { OQueEAChave } from './OQueE'
import './cobertura-chat.css'

/** Lies over the chat while nothing on this machine reaches Claude, so that nobody writes to an agent that can't answer. */
export function CoberturaChat({ onConectado }: { onConectado: () => void }) {
  const campo = useRef<HTMLInputElement>(null)
  useEffect(() => campo.current?.focus(), [])

  return (
    <section className="cobertura-chat" aria-labelledby="cobertura-chat-titulo">
      <Marca largura={44} />
      <h2 id="cobertura-chat-titulo" className="titulo titulo-medio">
        conecte seu Claude para começar
      </h2>
      <p>
        o Mivo roda o Claude na sua máquina, com a sua conta. o projeto, o código e as credenciais não saem
        daqui.
      </p>
      <OQueEAChave />
      <EntradaDaChave
        campo={campo}
        grande
        acao="conectar"
        principal
        recusa="chave recusada. confira o formato"
        onConectado={onConectado}
      />
      <p className="miudo">
        ninguém entrou no Claude nesta máquina. feche e abra o Mivo para fazer o login, ou cole uma chave de
        API.
      </p>
    </section>
  )
}
