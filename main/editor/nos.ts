// The elements below a section, by the address that they have on both sides of the editor.
import type { EnderecoDoNo, NoDoArquivo, SecaoDaArvore } from '../../shared/registros/editor'
import { filhosDe, secoesDe } from '../../shared/secoes'
import { recusa } from './arquivo'
import { type ElementoDaPagina, lerPagina } from './leitura'
import { type Edicao, trocar } from './trocas'

/** A section itself is no node. */
export function noEm(html: string, { secao, caminho }: EnderecoDoNo): ElementoDaPagina | undefined {
  const raiz = secoesDe(lerPagina(html))[secao]
  const no = caminho.reduce((pai, indice) => pai && filhosDe(pai)[indice], raiz)
  return no === raiz ? undefined : no
}

export const arvoreDaPagina = (_html: string): SecaoDaArvore[] => []

export const lerNo = (_html: string, _onde: EnderecoDoNo): NoDoArquivo | null => null

export function editarTextoNo(html: string, onde: EnderecoDoNo, novo: string): Edicao {
  const no = noEm(html, onde)
  if (!no) return recusa('elemento não encontrado')
  if (filhosDe(no).some(({ localName }) => localName !== 'br'))
    return recusa('este elemento tem outros dentro — selecione o de dentro para editar o texto')
  if (!no.conteudo) return recusa('elemento sem conteúdo de texto')
  return trocar({ ...no.conteudo, texto: emHtml(novo) })
}

/** A text that was typed in the site itself. `antes` is what the person saw there. */
export const digitarNo = (html: string, onde: EnderecoDoNo, novo: string, _antes: string): Edicao =>
  editarTextoNo(html, onde, novo)

export const editarAtributoNo = (_html: string, _onde: EnderecoDoNo, _nome: string, _valor: string): Edicao =>
  recusa('ainda não')
export const moverNo = (_html: string, _onde: EnderecoDoNo, _delta: number): Edicao => recusa('ainda não')
export const duplicarNo = (_html: string, _onde: EnderecoDoNo): Edicao => recusa('ainda não')
export const removerNo = (_html: string, _onde: EnderecoDoNo): Edicao => recusa('ainda não')

export const emHtml = (texto: string) =>
  texto.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;').replaceAll('\n', '<br>')
