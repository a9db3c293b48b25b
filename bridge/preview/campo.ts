// Makes a text of the site editable where it stands, and puts it back as the site had it.
import { tipoDe } from '../../shared/secoes'
import { semNomes } from '../../shared/semNomes'
import { documento, estaSob, textosDe } from './dom'
import { ehSoTexto, foiReescrito, gemeosDe, type Lugar, TRECHO } from './enderecos'

export interface Campo {
  /** Holds plain text and line breaks, nothing else. */
  editavel: HTMLElement
  antes: string
  /** What the text says by now. */
  ler: () => string
  fechar: (texto: string) => void
}

/** Whether the blanks and line ends of an element count as they are written. */
const comoEscrito = (elemento: Element): boolean => semNomes(elemento).closest('pre') !== null

/** Elements that have their own way of being written in, or none. */
const CAMPOS = 'textarea, select, option, iframe, object, video, audio, canvas'

/** In these kinds of element, a click beside the text means the text as well. */
const SE_DIGITA = ['titulo', 'texto', 'botao']

/** The text in an element that a click means, if there is one. */
export function campoEm(lugar: Lugar, clique: MouseEvent): Campo | null {
  const { elemento, no, onde, temEndereco } = lugar
  if (!no || !(elemento instanceof HTMLElement) || semNomes(elemento).matches(CAMPOS)) return null
  if (foiReescrito(lugar)) return null
  // A section itself has no place in a section: its text is found by its words, like everything without an
  // address.
  const temNo = temEndereco && onde!.caminho.length > 0
  const seDigita = SE_DIGITA.includes(tipoDe(semNomes(elemento).localName))
  const textos = textosDe(elemento)
  // An icon beside the words stays where it is.
  const comIcone = textos.length === 1 && semNomes(elemento).querySelector('svg') !== null
  if (temNo && ehSoTexto(no) && !comIcone)
    return semNomes(elemento).textContent?.trim() || seDigita ? inteiro(elemento, gemeosDe(lugar)) : null
  const texto =
    textos.find(texto => estaSob(texto, clique)) ?? (temNo && seDigita && textos.length === 1 && textos[0])
  return texto ? trecho(texto) : null
}

function inteiro(editavel: HTMLElement, gemeos: Element[]): Campo {
  const filhos = [...semNomes(editavel).childNodes]
  const escrito = comoEscrito(editavel)
  const arrumar = (texto: string) => (escrito ? texto : texto.replace(/[^\S\n]+/g, ' ')).trim()
  const antes = arrumar(textoDe(editavel, escrito))
  // Until it is closed, the text keeps its white space (see the style sheet), so that a new line shows at once.
  semNomes(editavel).textContent = antes
  return {
    editavel,
    antes,
    ler: () => arrumar(textoDe(editavel, true)),
    fechar(texto) {
      if (texto === antes) semNomes(editavel).replaceChildren(...filhos)
      else
        for (const um of [editavel, ...gemeos])
          semNomes(um).replaceChildren(...(escrito ? [texto] : comQuebras(texto)))
    },
  }
}

/** A piece of text between other elements, as beside a link. */
function trecho(texto: Text): Campo {
  // A comment parts a text in two, and nobody sees it.
  const nos = [texto as ChildNode]
  const doTexto = (no: ChildNode | null | undefined) => no instanceof Text || no instanceof Comment
  while (doTexto(nos[0]!.previousSibling)) nos.unshift(nos[0]!.previousSibling!)
  while (doTexto(nos.at(-1)!.nextSibling)) nos.push(nos.at(-1)!.nextSibling!)
  const data = nos.map(no => (no instanceof Text ? no.data : '')).join('')
  const escrito = comoEscrito(texto.parentElement!)
  // A line break would be an element of its own, which this piece of text can't hold.
  const arrumar = (texto: string) => (escrito ? texto : texto.replace(/\s+/g, ' ')).trim()
  const antes = arrumar(data)
  const inicio = data.slice(0, data.length - data.trimStart().length)
  const fim = data.slice(data.trimEnd().length)

  const editavel = documento.createElement(TRECHO)
  editavel.textContent = antes
  const postos = [new Text(inicio), editavel, new Text(fim)]
  nos[0]!.before(...postos)
  for (const no of nos) no.remove()
  return {
    editavel,
    antes,
    ler: () => arrumar(editavel.textContent ?? ''),
    fechar(novo) {
      if (novo !== antes) texto.data = inicio + novo + fim
      editavel.before(...(novo === antes ? nos : [texto]))
      for (const posto of postos) posto.remove()
    },
  }
}

const ehQuebra = (no: Node) => no instanceof HTMLBRElement

/**
 * The text as it is read on the page: other white space is only a blank there, unless it counts as written.
 */
const textoDe = (elemento: Element, escrito: boolean): string =>
  [...semNomes(elemento).childNodes]
    .map(no => {
      if (ehQuebra(no)) return '\n'
      if (no instanceof Text) return escrito ? no.data : no.data.replace(/\s/g, ' ')
      return no instanceof Element ? textoDe(no, escrito) : ''
    })
    .join('')

const comQuebras = (texto: string) =>
  texto.split('\n').flatMap((linha, i) => (i ? [documento.createElement('br'), linha] : [linha]))
