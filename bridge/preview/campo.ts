// Makes a text of the site editable where it stands, and puts it back as the site had it.
import { tipoDe } from '../../shared/secoes'
import { semNomes } from '../../shared/semNomes'
import { documento, estaSob, textosDe, todosOsFilhos } from './dom'
import { ehSoTexto, foiReescrito, gemeosDe, type Lugar, lembrarTexto, TRECHO } from './enderecos'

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

/** Whether the lines into which a text is broken in its file are seen. */
const temLinhas = (elemento: Element): boolean =>
  /^(preserve|preserve-breaks|break-spaces)$/.test(getComputedStyle(elemento).whiteSpaceCollapse)

/** Elements that have their own way of being written in, or none. */
const CAMPOS = 'textarea, select, option, iframe, object, video, audio, canvas'

/** In these kinds of element, a click beside the text means the text as well. */
const SE_DIGITA = ['titulo', 'texto', 'botao']

const FONTE_DE_ICONES = /icons?\b|symbols/i

/** Some fonts draw an icon in the place of its name, such as "favorite", or of a letter that no language has. */
const ehIcone = (elemento: Element): boolean =>
  FONTE_DE_ICONES.test(getComputedStyle(elemento).fontFamily.split(',')[0]!) ||
  // The font itself may not have come, as from an outside host.
  elemento.matches('[class*="material-icons"], [class*="material-symbols"]') ||
  /^\s*\p{Co}+\s*$/u.test(elemento.textContent ?? '')

/** The text in an element that a click means, if there is one. */
export function campoEm(lugar: Lugar, clique: MouseEvent): Campo | null {
  const { elemento, no, onde, temEndereco } = lugar
  if (!no || !(elemento instanceof HTMLElement) || semNomes(elemento).matches(CAMPOS)) return null
  if (foiReescrito(lugar) || ehIcone(elemento)) return null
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

const semBrancos = (texto: string | null) => (texto ?? '').replace(/\s/g, '')

/** Shows what the editor's column has written in the place of `antes`. The page will load again, but not at once. */
export function mostrarEscrito(lugar: Lugar, antes: string, texto: string): void {
  const { elemento } = lugar
  const soTexto = elemento instanceof HTMLElement && todosOsFilhos(elemento).every(ehQuebra)
  if (!soTexto || semBrancos(elemento.textContent) !== semBrancos(antes)) return
  inteiro(elemento, gemeosDe(lugar)).fechar(texto)
  lembrarTexto(lugar)
}

function inteiro(editavel: HTMLElement, gemeos: Element[]): Campo {
  const filhos = [...semNomes(editavel).childNodes]
  const escrito = comoEscrito(editavel)
  const brancos = temLinhas(editavel) ? /[^\S\n]/g : /\s/g
  const arrumar = (texto: string) =>
    (escrito ? texto : texto.replace(/[^\S\n]+/g, ' ').replace(/ ?\n ?/g, '\n')).trim()
  const antes = arrumar(textoDe(editavel, escrito ? null : brancos))
  // Until it is closed, the text keeps its white space (see the style sheet), so that a new line shows at once.
  semNomes(editavel).textContent = antes
  return {
    editavel,
    antes,
    ler: () => arrumar(textoDe(editavel, null)),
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

/** The text as it is read on the page, where some white space is only a blank. */
const textoDe = (elemento: Element, brancos: RegExp | null): string =>
  [...semNomes(elemento).childNodes]
    .map(no => {
      if (ehQuebra(no)) return '\n'
      if (no instanceof Text) return brancos ? no.data.replace(brancos, ' ') : no.data
      return no instanceof Element ? textoDe(no, brancos) : ''
    })
    .join('')

const comQuebras = (texto: string) =>
  texto.split('\n').flatMap((linha, i) => (i ? [documento.createElement('br'), linha] : [linha]))
