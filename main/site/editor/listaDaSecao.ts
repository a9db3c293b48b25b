// The older way to name an element: by its place in a flat list of its section, without the groups that add nothing of their
// own. Only that place is found here. What the element then goes through is in `mudancas`, as for those in `nos`.
import { cortar } from '../../../shared/letras'
import type { ElementoDaLista } from '../../../shared/registros/editor'
import { recusa } from '../../../shared/registros/resultado'
import { filhosDe, MAX_ROTULO } from '../../../shared/secoes'
import { DE_LINKS_E_IMAGENS, ehProibido } from './atributos'
import { type ElementoDaPagina, lerSecoes, todosEm } from './leitura'
import { escreverAtributos, escreverTexto, inserirDepois, inserirNoFim, remover, reordenar } from './mudancas'
import { lerTexto, lerTudo } from './texto'
import { GRUPOS, PARTES, tipoDoNo } from './tipos'
import type { Edicao } from './trocas'

const SEM_SECAO = 'seção não encontrada'
const SEM_ELEMENTO = 'elemento não encontrado'

/** A part of a list or a table that stands in a section by itself is of no kind here. */
function tipoDoElemento(tag: string): ElementoDaLista['tipo'] {
  const tipo = PARTES.has(tag) ? 'outro' : tipoDoNo(tag)
  return tipo === 'container' ? 'grupo' : tipo
}

/**
 * The element that the list has in the place of `no`: a group with a single element in it, and no text of its own, gives
 * way to that element.
 */
function semGrupo(no: ElementoDaPagina): ElementoDaPagina {
  let este = no
  for (;;) {
    const [filho, ...outros] = GRUPOS.has(este.localName) ? filhosDe(este) : []
    if (!filho || outros.length || lerTexto(este.textos)) return este
    este = filho
  }
}

const elementosDe = (secao: ElementoDaPagina) => filhosDe(secao).map(semGrupo)

export function listarElementos(html: string, secao: number): ElementoDaLista[] {
  const raiz = lerSecoes(html)[secao]
  if (!raiz) return []
  return elementosDe(raiz).map(no => {
    const { localName: tag, atributos } = no
    const texto = lerTudo(no, ' ')
    const classe = atributos.class?.trim().split(/\s/)[0]
    return {
      tag,
      tipo: tipoDoElemento(tag),
      rotulo: cortar(texto || atributos.alt?.trim() || '', MAX_ROTULO.no) || (classe ? `.${classe}` : tag),
      texto,
      atributos,
    }
  })
}

function com(
  html: string,
  secao: number,
  indice: number,
  editar: (no: ElementoDaPagina, elementos: readonly ElementoDaPagina[]) => Edicao,
): Edicao {
  const raiz = lerSecoes(html)[secao]
  if (!raiz) return recusa(SEM_SECAO)
  const elementos = elementosDe(raiz)
  const no = elementos[indice]
  return no ? editar(no, elementos) : recusa(SEM_ELEMENTO)
}

export const moverElemento = (html: string, secao: number, de: number, para: number): Edicao =>
  com(html, secao, de, (_no, elementos) =>
    elementos[para] ? reordenar(html, elementos, de, para) : recusa(SEM_ELEMENTO),
  )

export const removerElemento = (html: string, secao: number, indice: number): Edicao =>
  com(html, secao, indice, no => remover(html, no))

/** Puts markup after an element of the list; null stands for the last one. */
export function inserirElemento(
  html: string,
  secao: number,
  markup: string,
  depoisDe: number | null,
): Edicao {
  const raiz = lerSecoes(html)[secao]
  if (!raiz) return recusa(SEM_SECAO)
  const linha = `\n${' '.repeat(6)}${markup}`
  // Inside a menu nobody would see the new element: it would be folded away with the links.
  if (raiz.localName === 'nav') return inserirDepois(html, raiz, linha)
  const anterior = elementosDe(raiz).at(depoisDe ?? -1)
  return anterior ? inserirDepois(html, anterior, linha) : inserirNoFim(html, raiz, linha)
}

export const editarTextoDoElemento = (html: string, secao: number, indice: number, novo: string): Edicao =>
  com(html, secao, indice, no =>
    tipoDoElemento(no.localName) === 'imagem'
      ? recusa('imagem não tem texto')
      : escreverTexto(html, no, novo),
  )

export const editarAtributo = (
  html: string,
  secao: number,
  indice: number,
  nome: string,
  valor: string,
): Edicao => {
  const atributo = nome.toLowerCase()
  if (!DE_LINKS_E_IMAGENS.has(atributo)) return recusa(`${nome} não pode ser editado aqui`)
  if (ehProibido(atributo, valor)) return recusa('endereço não permitido')
  return com(html, secao, indice, no =>
    escreverAtributos(html, (DA_IMAGEM.has(atributo) && imagemEm(no)) || no, { [atributo]: valor }),
  )
}

const DA_IMAGEM = new Set(['src', 'srcset', 'sizes', 'alt'])

/** The list names a `picture` or a `figure`, and browsers show what the `img` in it says. */
function imagemEm(no: ElementoDaPagina): ElementoDaPagina | undefined {
  if (no.localName !== 'picture' && no.localName !== 'figure') return undefined
  return todosEm([no]).find(({ localName }) => localName === 'img')
}
