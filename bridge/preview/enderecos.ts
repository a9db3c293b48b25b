// Which element of the page's file each one on the screen is. Addresses count in the file, whatever the site's scripts have
// made of the page since.
import { LIMITES } from '../../shared/limites'
import type { Contorno, EnderecoDoNo } from '../../shared/registros/editor'
import { comecoDoTexto, conta, secoesDe } from '../../shared/secoes'
import { semNomes } from '../../shared/semNomes'
import { alinhar, ehCopia } from './alinhamento'
import { documento, todosOsFilhos } from './dom'

/** What the person points at, or has chosen. */
export interface Lugar {
  elemento: Element
  /** The element that it is in the page's file. Null for what a script of the site has made. */
  no: Contorno | null
  /** The address of the element or of the nearest one around it that has any. Null beside the sections. */
  onde: EnderecoDoNo | null
  /** The tag of what stands at that address now, by which the column notices the work of a script. */
  tag: string
  temEndereco: boolean
}

export const SEM_ENDERECO: EnderecoDoNo = { secao: 0, caminho: [] }

interface NoDaTela extends Contorno {
  elemento: Element
  children: NoDaTela[]
}

/** Stands around a piece of text while it is typed in. No site has styles for it. */
export const TRECHO = 'mivo-trecho'

let corpo: Contorno | null = null
let secoes: Contorno[] = []
/** The element that each section stands in. */
let pais = new Map<Contorno, Contorno>()
let enderecos = new Map<Contorno, EnderecoDoNo>()

interface Pares {
  naTela: Map<Contorno, NoDaTela>
  noArquivo: Map<Element, Contorno>
  /** Some words or a picture of the file are on the screen. */
  reconhecida: boolean
}
/** Which elements of the screen and of the file belong together. Forgotten whenever one comes or goes. */
let pares: Pares | null = null

const observador = new MutationObserver(esquecer)

/** Takes the body of the page's file, in which addresses count; null when nobody asks any more. */
export function conhecer(pagina: Contorno | null): void {
  corpo = pagina
  secoes = pagina ? secoesDe(pagina).slice(0, LIMITES.indice + 1) : []
  enderecos = new Map()
  for (const [secao, no] of secoes.entries()) enderecar(no, { secao, caminho: [] })
  pais = new Map()
  if (pagina) anotarPais(pagina)
  pares = null
  observador.disconnect()
  if (pagina) observador.observe(document, { childList: true, subtree: true })
}

function enderecar(no: Contorno, onde: EnderecoDoNo): void {
  enderecos.set(no, onde)
  if (onde.caminho.length < LIMITES.passos)
    for (const [i, filho] of no.children.slice(0, LIMITES.indice + 1).entries())
      enderecar(filho, { ...onde, caminho: [...onde.caminho, i] })
}

function anotarPais(pai: Contorno): void {
  for (const filho of pai.children)
    if (enderecos.has(filho)) pais.set(filho, pai)
    else anotarPais(filho)
}

function esquecer(mudancas: MutationRecord[]): void {
  const conta = (no: Node) => no instanceof Element && !['br', TRECHO].includes(semNomes(no).localName)
  if (mudancas.some(({ addedNodes, removedNodes }) => [...addedNodes, ...removedNodes].some(conta)))
    pares = null
}

function parear(): Pares {
  esquecer(observador.takeRecords())
  if (pares) return pares
  pares = { naTela: new Map(), noArquivo: new Map(), reconhecida: false }
  if (corpo && documento.body)
    for (const [naTela, no] of alinhar(corpo, ler(documento.body))) {
      const { elemento, texto } = naTela
      pares.naTela.set(no, naTela)
      pares.noArquivo.set(elemento, no)
      if (texto && texto === no.texto && enderecos.has(no)) pares.reconhecida = true
    }
  return pares
}

function ler(elemento: Element): NoDaTela {
  const lido = semNomes(elemento)
  const textos: string[] = []
  const children: NoDaTela[] = []
  for (const no of lido.childNodes)
    if (no instanceof Text) textos.push(no.data)
    else if (no instanceof Element && conta(semNomes(no))) children.push(ler(no))
  return {
    elemento,
    localName: lido.localName,
    id: lido.getAttribute('id') ?? '',
    classes: lido.getAttribute('class')?.split(/\s+/).filter(Boolean) ?? [],
    texto: comecoDoTexto(textos, lido.getAttribute('src')),
    children,
  }
}

const tagDe = (elemento: Element): string => semNomes(elemento).localName
const paiDe = (elemento: Element): Element | null => semNomes(elemento).parentElement
const textoDe = (elemento: Element): string => semNomes(elemento).textContent ?? ''

const diz = ({ texto, children }: Contorno): boolean => texto !== '' || children.some(diz)

/** Why the person can't edit here, if the screen shows something else than the page's file. */
export function recusa(): 'sem-secoes' | 'divergiu' | 'feita-no-navegador' | null {
  if (!secoes.length) return 'sem-secoes'
  const { naTela, reconhecida } = parear()
  const achadas = secoes.flatMap(secao => naTela.get(secao) ?? [])
  if (achadas.length <= secoes.length / 10) return 'divergiu'
  return reconhecida || !achadas.some(diz) ? null : 'feita-no-navegador'
}

/** What an element on the screen is in the page's file. Null for what lies around the sections. */
export function lugarNaPagina(alvo: Element): Lugar | null {
  const { naTela, noArquivo } = parear()
  // Parts of a drawing don't count, nor does the field in which a piece of text is typed: what it stands in does.
  const elemento = semNomes(alvo).closest(`:not(svg, svg *, ${TRECHO})`) ?? alvo
  const original = noArquivo.has(elemento) ? elemento : (originalDe(elemento) ?? elemento)
  const no = noArquivo.get(original) ?? null
  const tag = tagDe(elemento)

  let perto: Element | null = elemento
  for (let de: Element | null = original; perto && de; perto = paiDe(perto), de = paiDe(de)) {
    const doArquivo = noArquivo.get(de)
    const onde = doArquivo && enderecos.get(doArquivo)
    if (!onde) continue
    if (no) return { elemento, no, onde, tag: tagDe(perto), temEndereco: doArquivo === no }
    // A text whose letters a script has put into boxes is still that text. And a box around another one of
    // its kind stands for it: in the column nobody could tell which of the two is meant.
    const vale = tagDe(perto) === tag || (doArquivo.texto && temAsLetrasDe(perto, doArquivo))
    if (vale) return { elemento: perto, no: doArquivo, onde, tag: tagDe(perto), temEndereco: true }
    return { elemento, no, onde, tag, temEndereco: false }
  }
  const emVolta = secoes.some(secao => semNomes(elemento).contains(naTela.get(secao)?.elemento ?? null))
  return emVolta ? null : { elemento, no, onde: null, tag, temEndereco: false }
}

/** The element at an address. Null when it isn't on the screen. */
export function lugarEm(onde: EnderecoDoNo): Lugar | null {
  const no = onde.caminho.reduce<Contorno | undefined>((pai, i) => pai?.children[i], secoes[onde.secao])
  const elemento = no && parear().naTela.get(no)?.elemento
  return elemento ? { elemento, no, onde, tag: no.localName, temEndereco: true } : null
}

/** The sections that stand beside one in the file, in its order, as far as they are on the screen. */
export function vizinhasDe(secao: number): { secao: number; elemento: Element }[] {
  const { naTela } = parear()
  const pai = pais.get(secoes[secao]!)
  return secoes.flatMap((no, i) => {
    const daqui = pais.get(no) === pai && naTela.get(no)
    return daqui ? { secao: i, elemento: daqui.elemento } : []
  })
}

export const ehSoTexto = ({ children }: Contorno): boolean =>
  children.every(({ localName }) => localName === 'br')

/** Whether the screen says what the file says, though a script may have put each letter into a box of its own. */
const dizOMesmo = (elemento: Element, no: Contorno): boolean =>
  ehSoTexto(no) && comecoDoTexto([textoDe(elemento)], null) === no.texto

/** As `dizOMesmo`, but for blanks and lines, which scripts that colour code write in other ways. */
const temAsLetrasDe = (elemento: Element, no: Contorno): boolean =>
  ehSoTexto(no) && letrasDe(textoDe(elemento)).startsWith(letrasDe(no.texto))

const letrasDe = (texto: string) => texto.replace(/\s/g, '')

/** Whether a script has written this text: in the file there is another one, or none. */
export const foiReescrito = ({ elemento, no }: Lugar): boolean =>
  no !== null && ehSoTexto(no) && !semNomes(elemento).hasAttribute('src') && !dizOMesmo(elemento, no)

/** To be called when the person has written another text into an element. */
export function lembrarTexto({ elemento, no }: Lugar): void {
  if (no) no.texto = ler(elemento).texto
}

/** A carousel shows its first slide once more after the last one: this counts as the slide itself. */
function originalDe(elemento: Element): Element | undefined {
  const caminho: number[] = []
  for (let atual = elemento, pai = paiDe(atual); pai; atual = pai, pai = paiDe(atual)) {
    const irmaos = todosOsFilhos(pai)
    if (ehDeCopia(atual)) {
      const original = irmaos.find(irmao => !ehDeCopia(irmao) && conteudoDe(irmao) === conteudoDe(atual))
      return caminho.reduce<Element | undefined>((pai, i) => pai && todosOsFilhos(pai)[i], original)
    }
    caminho.unshift(irmaos.indexOf(atual))
  }
  return undefined
}

const ehDeCopia = (elemento: Element): boolean => ehCopia({ classes: [...semNomes(elemento).classList] })

const EM_COPIAS = ['[class*="clone"]', '[class*="duplicate"]'].flatMap(copia => [copia, `${copia} *`]).join()

/** Where else on the screen the same element is: in a carousel's copies of its slide, or in the slide itself. */
export function gemeosDe({ elemento, no }: Lugar): Element[] {
  const { naTela, noArquivo } = parear()
  const slide = no && naTela.get(no)?.elemento
  const copias = [...documento.querySelectorAll(`${tagDe(elemento)}:is(${EM_COPIAS})`)]
  return [
    ...(slide ? [slide] : []),
    ...copias.filter(copia => noArquivo.get(originalDe(copia) ?? copia) === no),
  ].filter(outro => outro !== elemento)
}

const conteudoDe = (elemento: Element): string =>
  [textoDe(elemento), ...[...semNomes(elemento).querySelectorAll('img')].map(({ src }) => src)].join('\n')
