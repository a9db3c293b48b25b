// Finds the elements of the page's file again on the screen, where the site's scripts have been at work: they add boxes and
// classes, wrap, clone and move elements, write other texts. What they made stays without a partner.
import type { Contorno } from '../../shared/registros/editor'

type Chave = (no: Contorno) => string

/** Answers the file's element for each one on the screen that has one. */
export function alinhar<V extends Contorno>(arquivo: Contorno, tela: V): Map<V, Contorno> {
  const pares = new Map<V, Contorno>()
  const achados = new Set<Contorno>()
  const resumos = new Map<Contorno, string>()
  const perdidos: Contorno[][] = []
  const novos: V[][] = []

  /** The first words in an element, and the tags down to them: nothing else tells apart boxes that have no names. */
  function resumo(no: Contorno): string {
    let lido = resumos.get(no)
    if (lido === undefined) {
      const dentro = no.texto || no.children.map(resumo).find(Boolean)
      lido = dentro ? `${no.localName} ${dentro}` : ''
      resumos.set(no, lido)
    }
    return lido
  }

  const porId: Chave = ({ localName, id }) => (id ? `${localName}#${id}` : '')
  const porClasse: Chave = ({ localName, classes: [classe] }) => (classe ? `${localName}.${classe}` : '')

  const filhos = (no: V) => no.children as V[]

  function parear(doArquivo: Contorno, daTela: V): void {
    pares.set(daTela, doArquivo)
    achados.add(doArquivo)
    casar(doArquivo.children, filhos(daTela))
  }

  const saoIguais = (a: Contorno | undefined, b: V | undefined): boolean =>
    a !== undefined &&
    b !== undefined &&
    a.localName === b.localName &&
    a.id === b.id &&
    a.classes.every(classe => b.classes.includes(classe)) &&
    ehCopia(a) === ehCopia(b) &&
    resumo(a) === resumo(b)

  /** Two lists of siblings. Up to where a script was at work, they are equal. */
  function casar(arquivo: Contorno[], tela: V[]): void {
    let iguais = 0
    while (saoIguais(arquivo[iguais], tela[iguais])) parear(arquivo[iguais]!, tela[iguais++]!)
    const [outros, naTela] = [arquivo.slice(iguais), tela.slice(iguais)]
    for (const nivel of descer(outros, naTela, [resumo, porClasse])) porLugar(outros, nivel)
    perdidos.push(outros.filter(falta))
    novos.push(naTela.filter(livre))
  }

  const falta = (no: Contorno): boolean => !achados.has(no)
  const livre = (no: V): boolean => !pares.has(no)

  /**
   * Looks for partners among these elements of the screen and, as a script may have put boxes around others,
   * inside those that have found none. `chaves` go from the surest to the weakest.
   */
  function descer(arquivo: Contorno[], tela: V[], chaves: Chave[]): V[][] {
    const niveis: V[][] = []
    for (let nivel = tela; nivel.length && arquivo.some(falta); nivel = nivel.filter(livre).flatMap(filhos)) {
      nivel = nivel.filter(no => !ehCopia(no))
      niveis.push(nivel)
      juntar(arquivo.filter(falta), nivel.filter(livre), porId)
      // Scripts give ids, and take none away.
      const semId = arquivo.filter(no => !no.id)
      for (const chave of chaves) juntar(semId.filter(falta), nivel.filter(livre), chave)
    }
    return niveis
  }

  function juntar(arquivo: Contorno[], tela: V[], chave: Chave): void {
    const filas = new Map<string, V[]>()
    for (const no of tela.reverse()) {
      const nome = chave(no)
      const fila = filas.get(nome)
      if (fila) fila.push(no)
      else if (nome) filas.set(nome, [no])
    }
    for (const no of arquivo) {
      const par = filas.get(chave(no))?.pop()
      if (par) parear(no, par)
    }
  }

  /** Pairs what has no name and says something else now by the place among its siblings. */
  function porLugar(arquivo: Contorno[], tela: V[]): void {
    const lugares = new Map(tela.map((no, i) => [pares.get(no), i]))
    let de = 0
    for (const no of arquivo) {
      const lugar = lugares.get(no)
      if (lugar !== undefined) de = lugar + 1
      if (!falta(no)) continue
      for (let i = de; i < Math.min(tela.length, de + PERTO) && livre(tela[i]!); i++)
        if (podeSer(no, tela[i]!)) {
          parear(no, tela[i]!)
          de = i + 1
          break
        }
    }
  }

  parear(arquivo, tela)
  // Scripts also move menus and dialogues to other places of the page.
  let antes: number
  do {
    antes = pares.size
    descer(perdidos.flat(), novos.flat(), [resumo])
  } while (pares.size > antes)
  return pares
}

/** How far from its place an element is looked for that only the place tells. */
const PERTO = 20

/** A box that has another name is another box: scripts put many around and beside what they find. */
const podeSer = (no: Contorno, outro: Contorno): boolean =>
  !no.id &&
  no.localName === outro.localName &&
  !(/^(div|span)$/.test(no.localName) && (no.classes.length || outro.classes.length))

/** Carousels show the first slide once more after the last one. */
export const ehCopia = ({ classes }: Pick<Contorno, 'classes'>): boolean =>
  classes.some(classe => /(cloned?|duplicate)$/i.test(classe))
