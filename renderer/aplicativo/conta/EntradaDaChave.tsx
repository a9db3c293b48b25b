import { SEGREDO } from '../../../shared/segredos'
import { avisar } from '../../base/avisos/avisos'
import { EntradaDeSegredo, type PropsDaEntrada } from './EntradaDeSegredo'

type Props = Omit<PropsDaEntrada, 'segredo' | 'nome' | 'placeholder' | 'onGuardado'> & {
  onConectado: () => void
}

/** Takes an API key, and says whether it will outlast this session. */
export const EntradaDaChave = ({ onConectado, ...resto }: Props) => (
  <EntradaDeSegredo
    segredo={SEGREDO.claude}
    nome="chave de API da Anthropic"
    placeholder="sk-ant-…"
    onGuardado={modo => {
      avisar(
        modo === 'persisted'
          ? 'chave guardada no cofre do sistema'
          : 'chave aceita, mas sem cofre do sistema aqui — vale só nesta sessão',
      )
      onConectado()
    }}
    {...resto}
  />
)
