import type { Analise } from '../../../shared/registros/scrapper'

type Props = {
  analise: Analise
  ate: number
  /** What stands there when there is nothing to say against the site. */
  senao?: string
}

/** What is wrong with a site, the worst first. */
export function Problemas({ analise, ate, senao }: Props) {
  const problemas = analise.achados.filter(({ ruim }) => ruim).slice(0, ate)
  if (problemas.length)
    return (
      <ul className="problemas">
        {problemas.map(({ id, texto }) => (
          <li key={id}>{texto}</li>
        ))}
      </ul>
    )
  return (
    senao && (
      <ul className="problemas" data-nenhum>
        <li>{senao}</li>
      </ul>
    )
  )
}
