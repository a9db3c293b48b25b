// What the measurements ask of an element and the DOM doesn't answer in one word.
import { semNomes } from '../../../../shared/semNomes'

export const documento = semNomes(document)
export const raiz = documento.documentElement
export const corpo = documento.querySelector('body') ?? raiz

export const todos = (seletor: string, dentroDe = raiz as Element) => [
  ...semNomes(dentroDe).querySelectorAll(seletor),
]

export const casa = (elemento: Element, seletor: string) => semNomes(elemento).matches(seletor)

export const areaDe = (elemento: Element) => semNomes(elemento).getBoundingClientRect()

export const paiDe = (elemento: Element) => semNomes(elemento).parentElement

export const filhos = (elemento: Element) => todos(':scope > *', elemento)

/** The same elements are asked about many times, and while they're measured nothing changes. */
export function lembrar<T>(ler: (elemento: Element) => T): (elemento: Element) => T {
  const lidos = new Map<Element, T>()
  return elemento => {
    let lido = lidos.get(elemento)
    if (lido === undefined) lidos.set(elemento, (lido = ler(elemento)))
    return lido
  }
}

export const estilo = lembrar(elemento => getComputedStyle(elemento))

export const numero = (valor: string) => Number.parseFloat(valor) || 0

/** The ::before and ::after that exist. */
export const pseudos = lembrar(elemento =>
  ['::before', '::after']
    .map(qual => getComputedStyle(elemento, qual))
    .filter(({ content }) => content !== 'none' && content !== 'normal'),
)

/** Takes room on the page: neither hidden nor in a closed part of it. */
export const presente = (elemento: Element) => semNomes(elemento).checkVisibility()

export const visivel = (elemento: Element) =>
  semNomes(elemento).checkVisibility({ opacityProperty: true, visibilityProperty: true })

const limpo = (texto: string | null) => (texto ?? '').replace(/\s+/g, ' ').trim()

export const texto = (elemento: Element) => limpo(semNomes(elemento).textContent)

/** The text that is drawn in this element's own colour and size, without that of the elements in it. */
export const textoProprio = lembrar(elemento =>
  limpo(Array.from(semNomes(elemento).childNodes, no => (no instanceof Text ? no.data : '')).join(' ')),
)

/** Dashes and dots alone say nothing. */
export const LETRAS = /[\p{L}\p{N}]/u

/** Where the contents are drawn, which for a text is only its lines and not the whole width of its block. */
export function areaDoConteudo(elemento: Element): DOMRect {
  const trecho = new Range()
  trecho.selectNodeContents(elemento)
  return trecho.getBoundingClientRect()
}

function comClasse(elemento: Element): string {
  const { localName } = semNomes(elemento)
  const classe = semNomes(elemento).getAttribute('class')?.trim().split(/\s+/)[0]
  return localName + (classe && classe.length < 30 ? `.${classe}` : '')
}

function comId(elemento: Element): string {
  const { id } = semNomes(elemento)
  return /^[a-z][\w-]{1,29}$/i.test(id) ? `id=${id}` : comClasse(elemento)
}

const PARTES = 'header, nav, main, section, footer'

let nomes: Map<string, number> | undefined

/** Wrappers share their class all over the page. */
function ehUnico(nome: string): boolean {
  if (!nomes) {
    nomes = new Map()
    for (const um of todos('*').map(comId)) nomes.set(um, (nomes.get(um) ?? 0) + 1)
  }
  return nomes.get(nome) === 1
}

/** The nearest named element around this one, within its part of the page. */
function lugarDe(elemento: Element): string {
  const lugares: string[] = []
  for (let atual = paiDe(elemento); atual && atual !== raiz; atual = paiDe(atual)) {
    if (casa(atual, `[id], [class], ${PARTES}`)) lugares.push(comId(atual))
    if (casa(atual, PARTES)) break
  }
  return lugares.find(ehUnico) ?? lugares[0] ?? ''
}

/**
 * How the agent is told which element is meant. A bare "a" could be any link of the page, so an element without a class is
 * named with what it is in; with `soEste`, so is one that shares its class.
 */
export function seletor(elemento: Element, soEste = false): string {
  const nome = soEste ? comId(elemento) : comClasse(elemento)
  if (/[.=]/.test(nome) && (!soEste || ehUnico(nome))) return nome
  return `${lugarDe(elemento)} ${nome}`.trim()
}

// The body's overflow counts for the window when the root has none of its own.
const daJanela = [raiz, corpo].map(elemento => estilo(elemento).overflowX)

/** Whether the person can drag the page to the side when something is too wide for it. */
export const rolaDeLado = !/hidden|clip/.test(daJanela.find(valor => valor !== 'visible') ?? '')
