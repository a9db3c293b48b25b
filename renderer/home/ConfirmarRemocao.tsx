/*
 * Asks for a last yes before a site is taken off the list, with its name in the title and its path
 * in the body. Nothing is removed here: the confirm button calls `onConfirmar`, while the cancel
 * button and the dialog's own closing share `onFechar`.
 */
import { Botao } from '../controles/Botao'
import { BotoesDoDialogo, Dialogo } from '../controles/Dialogo'
import './dialogos.css'

type Props = {
  nome: string
  /** Its display path. */
  caminho: string
  /**
   * Confirming calls this alone and not `onFechar`, so taking the dialog away afterwards is up to
   * the caller.
   */
  onConfirmar: () => void
  onFechar: () => void
}

/** Before a site leaves the list. Its files stay. */
export const ConfirmarRemocao = ({ nome, caminho, onConfirmar, onFechar }: Props) => (
  <Dialogo
    titulo={`Tirar “${nome}” do Mivo?`}
    texto={
      <>
        O site sai desta lista e o Mivo esquece dele. <strong>Os arquivos ficam onde estão</strong> — nada é
        apagado do disco.
      </>
    }
    onFechar={onFechar}
  >
    <p className="confirmar-caminho mono">{caminho}</p>
    <BotoesDoDialogo>
      <Botao tom="perigo" tamanho="grande" onClick={onConfirmar}>
        tirar do Mivo
      </Botao>
      <Botao tamanho="grande" onClick={onFechar}>
        cancelar
      </Botao>
    </BotoesDoDialogo>
  </Dialogo>
)
