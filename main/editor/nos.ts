// The elements below a section, by the address that they have on both sides of the editor.
import type { EnderecoDoNo } from '../../shared/registros/editor'
import { filhosDe, secoesDe } from '../../shared/secoes'
import { type Edicao, recusa } from './arquivo'
import { type ElementoDoTexto, lerElementos } from './elementos'

/** A section itself is no node. */
export function noEm(html: string, { secao, caminho }: EnderecoDoNo): ElementoDoTexto | undefined {
  const raiz = secoesDe(lerElementos(html))[secao]
  const no = caminho.reduce((pai, indice) => pai && filhosDe(pai)[indice], raiz)
  return no === raiz ? undefined : no
}

/**
 * Writes a plain text in place of an element's own. `antes` is what the person saw there: when the file says something
 * else, a script of the page has changed it, or the browser counts the elements of careless markup in another way, and
 * the text would land where nobody meant it.
 */
export function editarTextoNo(html: string, onde: EnderecoDoNo, novo: string, antes: string): Edicao {
  const no = noEm(html, onde)
  if (!no) return recusa('elemento não encontrado')
  if (filhosDe(no).some(({ localName }) => localName !== 'br'))
    return recusa('este elemento tem outros dentro — selecione o de dentro para editar o texto')
  if (no.inicioDoConteudo === no.fim) return recusa('elemento sem conteúdo de texto')
  if (!mostra(html.slice(no.inicioDoConteudo, no.fimDoConteudo), antes))
    return recusa(
      'o texto na tela não é o do arquivo (algum script da página o escreve) — peça a mudança no chat',
    )
  return {
    ok: true,
    html: html.slice(0, no.inicioDoConteudo) + emHtml(novo) + html.slice(no.fimDoConteudo),
  }
}

const emHtml = (texto: string) =>
  texto.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;').replaceAll('\n', '<br>')

/** Compares without white space, and lets any sign stand for a character reference. */
function mostra(html: string, texto: string): boolean {
  const forma = html
    .replace(/<!--.*?-->|<br[^>]*>|\s/gis, '')
    .replace(/[\\^$.*+?()[\]{}|]/g, '\\$&')
    .replace(/&#?\w+;/g, '.{0,2}')
  return new RegExp(`^${forma}$`, 's').test(texto.replace(/\s/g, ''))
}
