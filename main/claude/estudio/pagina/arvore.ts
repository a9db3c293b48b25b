// The page's elements as they are drawn: the contents of a web component count as its children, and wrappers without a box
// of their own are skipped.
import { semNomes } from '../../../../shared/semNomes'
import { casa, estilo, filhos, lembrar, presente } from '../../../aplicativo/vistas/pagina/leitura'

const NAO_SE_VE = 'script, style, noscript, template, link, meta, br'

function diretas(elemento: Element): Element[] {
  const { shadowRoot } = semNomes(elemento)
  if (shadowRoot) return [...shadowRoot.children]
  const dadas = elemento instanceof HTMLSlotElement ? elemento.assignedElements() : []
  return dadas.length ? dadas : filhos(elemento)
}

export const partes = lembrar((elemento): Element[] =>
  semNomes(elemento).localName === 'svg'
    ? []
    : diretas(elemento)
        .filter(parte => !casa(parte, NAO_SE_VE))
        .flatMap(parte => {
          if (estilo(parte).display === 'contents') return partes(parte)
          return presente(parte) ? [parte] : []
        }),
)

export const dentroDe = lembrar((elemento): Element[] =>
  partes(elemento).flatMap(parte => [parte, ...dentroDe(parte)]),
)

export const paiDe = (elemento: Element): Element | null => {
  const { assignedSlot, parentElement } = semNomes(elemento)
  const raiz = semNomes(elemento).getRootNode()
  return assignedSlot ?? parentElement ?? (raiz instanceof ShadowRoot ? raiz.host : null)
}

/** What is written in the element's own letters. */
export const escrito = lembrar(elemento =>
  (semNomes(elemento).shadowRoot ? [] : [...semNomes(elemento).childNodes])
    .flatMap(no => (no instanceof HTMLSlotElement ? no.assignedNodes() : [no]))
    .map(no => (no instanceof Text ? no.data : ' '))
    .join('')
    .trim(),
)
