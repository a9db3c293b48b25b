import casario from './casario.svg?raw'
import './rua.css'

/** The street of small doors, by day and by night; inline, so that it takes the colours of the theme. */
export const Rua = () => (
  // biome-ignore lint/security/noDangerouslySetInnerHtml: a drawing that ships with the page
  <div className="rua" aria-hidden="true" dangerouslySetInnerHTML={{ __html: casario }} />
)
