import './caminho.css'

/** A path on one line. Where it is too long its beginning goes: the end is what tells two sites apart. */
export const Caminho = ({ texto }: { texto: string }) => (
  <span className="caminho mono" title={texto}>
    <bdi dir="ltr">{texto}</bdi>
  </span>
)
