import { CHAT_MAX, CHAT_MIN, CHAT_PADRAO } from '../../../shared/larguraDoChat'
import { Separador } from '../../base/controles/Separador'
import { useObservavel } from '../../base/observavel'
import { guardarLargura, larguraDoChat, larguraPossivel } from './larguraDoChat'

const mudar = (pedida: number) => larguraDoChat.mudar(larguraPossivel(pedida, window.innerWidth))

/** The divider between conversation and preview. */
export function Divisor() {
  // In a narrow window the column is narrower than the person chose.
  const atual = larguraPossivel(useObservavel(larguraDoChat), window.innerWidth)
  return (
    <Separador
      vertical
      className="divisor"
      nome="largura da coluna do chat"
      valor={atual}
      min={CHAT_MIN}
      max={CHAT_MAX}
      onMudar={mudar}
      onSoltar={guardarLargura}
      onDoubleClick={() => {
        mudar(CHAT_PADRAO)
        guardarLargura()
      }}
    />
  )
}
