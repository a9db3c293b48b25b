// Attributes of one element that change together. A new picture has to be what the page then shows: what else offered the old
// one goes with it.
import type { EnderecoDoNo } from '../../shared/registros/editor'
import { filhosDe } from '../../shared/secoes'
import type { ElementoDaPagina } from './leitura'
import { editarAtributoNo, noEm } from './nos'
import { type Edicao, type Troca, trocar } from './trocas'

/** An empty value takes its attribute away. */
export function editarAtributosNo(
  html: string,
  onde: EnderecoDoNo,
  atributos: Readonly<Record<string, string>>,
): Edicao {
  const trocas: Troca[] = []
  for (const [nome, valor] of Object.entries(atributos)) {
    const edicao = editarAtributoNo(html, onde, nome, valor)
    if (!edicao.ok) return edicao
    trocas.push(...edicao.trocas)
  }
  const no = noEm(html, onde)
  if (atributos.src && no?.localName === 'img') trocas.push(...semAFotoAntiga(html, no))
  return trocar(...trocas)
}

/** The picture in other sizes, which browsers prefer, or for a script that puts it in when it comes into view. */
const OUTRA_FORMA = /^(?:srcset|sizes|data-(?:lazy|original|.*src).*)$/

function semAFotoAntiga(html: string, img: ElementoDaPagina): Troca[] {
  const { parentElement: pai } = img
  const irmaos = pai?.localName === 'picture' ? filhosDe(pai) : []
  return [img, ...irmaos.filter(({ localName }) => localName === 'source')].flatMap(({ tag }) =>
    Object.entries(tag?.atributos ?? {})
      .filter(([nome]) => OUTRA_FORMA.test(nome))
      .map(([, { inicio, fim }]) => ({
        inicio: html.slice(0, inicio).trimEnd().length,
        fim,
        // Careless markup has nothing between two attributes.
        texto: /[\s/>]/.test(html[fim]!) ? '' : ' ',
      })),
  )
}
