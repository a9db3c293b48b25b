// The elements below a section, each of them a `no`, by the address that they have on both sides of the editor.
import { cortar } from '../../../shared/letras'
import { LIMITES } from '../../../shared/limites'
import type { EnderecoDoNo, NoDoArquivo, SecaoDaArvore } from '../../../shared/registros/editor'
import { recusa } from '../../../shared/registros/resultado'
import { filhosDe, MAX_ROTULO } from '../../../shared/secoes'
import { EDITAVEIS, ehProibido, emAspas } from './atributos'
import { type ElementoDaPagina, lerSecoes, todosEm } from './leitura'
import {
  duplicar,
  escreverAtributos,
  escreverTexto,
  escreverTrecho,
  inserirNoComeco,
  remover,
  reordenar,
  soTemTexto,
} from './mudancas'
import { rotuloDe } from './secoes'
import { type Conteudo, comoEscrito, ehTexto, lerTexto, lerTudo } from './texto'
import { tipoDoNo } from './tipos'
import type { Edicao } from './trocas'

/** How many levels below a section are listed. What lies deeper has an address all the same. */
const NIVEIS = 7

const NAO_ENCONTRADO = 'elemento não encontrado'

/** The element at an address. A section itself is no `no`. */
export function noEm(html: string, { secao, caminho }: EnderecoDoNo): ElementoDaPagina | undefined {
  const raiz = lerSecoes(html)[secao]
  const no = caminho.reduce((pai, indice) => pai && filhosDe(pai)[indice], raiz)
  return no === raiz ? undefined : no
}

function registrar(no: ElementoDaPagina, caminho: number[]): NoDoArquivo {
  const { localName: tag, atributos, inicio, fim } = no
  const texto = lerTexto(no.dentro, comoEscrito(no))
  const { alt, id, class: classes } = atributos
  return {
    caminho,
    nivel: caminho.length - 1,
    tag,
    tipo: tipoDoNo(tag),
    rotulo:
      cortar(
        texto.replaceAll('\n', ' ') || lerTudo(no, ' ', MAX_ROTULO.no) || alt?.trim() || '',
        MAX_ROTULO.no,
      ) ||
      (id && `#${id}`) ||
      (classes?.trim() && `.${classes.trim().split(/\s/)[0]}`) ||
      tag,
    texto,
    atributos,
    inicio,
    fim,
    temFilhos: !soTemTexto(no),
  }
}

function listar(pai: ElementoDaPagina, caminho: number[], nos: NoDoArquivo[] = []): NoDoArquivo[] {
  // Addresses only count so far: what stands further back in a long list has none.
  for (const [indice, filho] of filhosDe(pai)
    .slice(0, LIMITES.indice + 1)
    .entries()) {
    const no = registrar(filho, [...caminho, indice])
    nos.push(no)
    if (no.temFilhos && no.nivel < NIVEIS - 1) listar(filho, no.caminho, nos)
  }
  return nos
}

export const arvoreDaPagina = (html: string): SecaoDaArvore[] =>
  lerSecoes(html).map((raiz, secao) => ({
    secao,
    rotulo: rotuloDe(raiz),
    tag: raiz.localName,
    nos: listar(raiz, []),
  }))

export function lerNo(html: string, onde: EnderecoDoNo): NoDoArquivo | null {
  const no = noEm(html, onde)
  return no ? registrar(no, onde.caminho) : null
}

export function editarTextoNo(html: string, onde: EnderecoDoNo, novo: string): Edicao {
  const no = noEm(html, onde)
  return no ? escreverTexto(html, no, novo) : recusa(NAO_ENCONTRADO)
}

/** The runs of text between the elements in another one. */
function trechosDe(conteudo: Conteudo): Conteudo[] {
  const trechos: Conteudo[number][][] = [[]]
  for (const parte of conteudo)
    if (ehTexto(parte)) trechos.at(-1)!.push(parte)
    else trechos.push([])
  return trechos.filter(trecho => trecho.length)
}

const emUmaLinha = (texto: string) => texto.replace(/\s+/g, ' ').trim()

const trechosDoNo = (no: ElementoDaPagina) => (soTemTexto(no) ? [no.dentro] : trechosDe(no.dentro))

/**
 * A text that was typed in the site itself: all of an element's, or one of the runs of text between the elements in it. What
 * lies too deep in a page to have an address is looked for in the last element around it that has one.
 * `antes` is what the person saw there. When the file says something else, a script of the page has changed it, and the text
 * would land where nobody meant it.
 */
export function digitarNo(html: string, onde: EnderecoDoNo, novo: string, antes: string): Edicao {
  const no = noEm(html, onde)
  if (!no) return recusa(NAO_ENCONTRADO)
  const visto = emUmaLinha(antes)
  // Of a long text, the preview tells only how it begins.
  const ehEle = (dito: string) => (antes.length < LIMITES.texto ? dito === visto : dito.startsWith(visto))
  const acharEm = (nos: readonly ElementoDaPagina[]) =>
    nos.flatMap(no =>
      trechosDoNo(no)
        .filter(trecho => ehEle(emUmaLinha(lerTexto(trecho))))
        .map(trecho => ({ no, trecho })),
    )
  const aqui = acharEm([no])
  const [achado, outro] = aqui.length ? aqui : acharEm(todosEm([no], filhosDe))
  if (!achado)
    return recusa(
      'o texto na tela não é o do arquivo (algum script da página o escreve) — peça a mudança no chat',
    )
  if (outro) return recusa('este texto aparece mais de uma vez aqui — peça a mudança no chat')
  return escreverTrecho(html, achado.no, achado.trecho, novo)
}

/** All of them change, or none. An empty value takes its attribute away. */
export function editarAtributosNo(
  html: string,
  onde: EnderecoDoNo,
  atributos: Readonly<Record<string, string>>,
): Edicao {
  const novos: Record<string, string> = {}
  for (const [nome, valor] of Object.entries(atributos)) {
    const atributo = nome.toLowerCase()
    if (!EDITAVEIS.has(atributo)) return recusa(`atributo ${nome} não é editável`)
    if (ehProibido(atributo, valor)) return recusa('endereço não permitido')
    if (/["<>]/.test(valor)) return recusa('valor com caractere que quebraria a tag')
    if (atributo === 'id' && /\s/.test(valor) && valor.trim())
      return recusa('o id não pode ter espaço. use hífen')
    novos[atributo] = valor
  }
  const no = noEm(html, onde)
  if (!no) return recusa(NAO_ENCONTRADO)
  // A `figure` with nothing but a caption waits for its photograph, which becomes an `img` in it.
  if (
    novos.src &&
    no.localName === 'figure' &&
    filhosDe(no).every(({ localName }) => localName === 'figcaption')
  )
    return inserirNoComeco(html, no, `<img src=${emAspas(novos.src)} alt="">`)
  return escreverAtributos(html, no, novos)
}

export function moverNo(html: string, onde: EnderecoDoNo, delta: number): Edicao {
  if (!onde.caminho.length) return recusa('seção não se move por aqui')
  const no = noEm(html, onde)
  if (!no) return recusa(NAO_ENCONTRADO)
  const irmaos = filhosDe(no.parentElement!)
  const de = onde.caminho.at(-1)!
  if (!irmaos[de + delta]) return recusa('não há para onde mover')
  return reordenar(html, irmaos, de, de + delta)
}

export function duplicarNo(html: string, onde: EnderecoDoNo): Edicao {
  const no = noEm(html, onde)
  return no ? duplicar(html, no, `\n${' '.repeat(6)}`) : recusa(NAO_ENCONTRADO)
}

export function removerNo(html: string, onde: EnderecoDoNo): Edicao {
  const no = noEm(html, onde)
  return no ? remover(html, no) : recusa(NAO_ENCONTRADO)
}
