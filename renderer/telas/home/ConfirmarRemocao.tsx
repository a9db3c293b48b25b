import { Confirmar } from '../../base/controles/Confirmar'
import './dialogos.css'

type Props = {
  nome: string
  /** The site's path, as the person reads it. */
  caminho: string
  onConfirmar: () => void
  onFechar: () => void
}

/** Asks before a site is taken off the list. Its files stay. */
export const ConfirmarRemocao = ({ nome, caminho, onConfirmar, onFechar }: Props) => (
  <Confirmar
    titulo={`Tirar “${nome}” do Mivo?`}
    texto={
      <>
        O site sai desta lista e o Mivo esquece dele. <strong>Os arquivos ficam onde estão</strong> — nada é
        apagado do disco.
      </>
    }
    acao="tirar do Mivo"
    onConfirmar={onConfirmar}
    onFechar={onFechar}
  >
    <p className="confirmar-volta">
      para trazê-lo de volta, com a conversa e o histórico, use “abrir site” e escolha esta pasta:
    </p>
    <p className="confirmar-caminho mono">{caminho}</p>
  </Confirmar>
)
