import { IconeDesfazer } from './icones'

type Props = {
  rotulo: string
  dica: string
  /** The field is empty: the button is seen only under the pointer, or with the focus. */
  vazio: boolean
  onVoltar: () => void
}

/** Inside a field, at its end: takes its value away, and the site's own styles hold again. */
export const VoltarAoSite = ({ rotulo, dica, vazio, onVoltar }: Props) => (
  <button
    type="button"
    className="volta"
    aria-label={`${rotulo}: ${dica}`}
    data-dica={dica}
    data-vazio={vazio || undefined}
    onClick={onVoltar}
  >
    <IconeDesfazer />
  </button>
)
