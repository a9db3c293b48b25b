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

/** Compares without white space, and lets a character reference stand for up to two signs. */
function mostra(html: string, texto: string): boolean {
  const visto = texto.replace(/\s/g, '')
  const [inicio = '', ...partes] = html.replace(/<!--.*?(?:-->|$)|<br[^>]*>|\s/gis, '').split(/&#?\w+;/)
  // Every place that the text may have been read up to. One regular expression for it all could take for ever.
  let lidos = visto.startsWith(inicio) ? [inicio.length] : []
  for (const parte of partes) {
    const proximos = new Set(lidos.flatMap(lido => [lido, lido + 1, lido + 2]))
    lidos = [...proximos].filter(de => visto.startsWith(parte, de)).map(de => de + parte.length)
  }
  return lidos.includes(visto.length)
}
