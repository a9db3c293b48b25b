// The person points at an element of the site, and its description goes to the conversation.
import { ipcRenderer } from 'electron'
import { PREVIEW_SEND } from '../../shared/canais'
import type { InspectorSelectionSchema } from '../../shared/esquemas/editor'
import type { Valor } from '../../shared/leitores'
import { LIMITES } from '../../shared/limites'
import { semNomes } from '../../shared/semNomes'
import { todosOsFilhos } from './dom'
import { IDS, marca, retanguloDe } from './marcas'

const MAX_NIVEIS = 8
const MAX_CLASSES = 3

let ligado = false
let apontado: Element | null = null
const realce = marca(IDS.realce)

export const estaLigado = (): boolean => ligado

export function inspecionar(liga: boolean): void {
  ligado = liga
  if (!liga) largar()
}

export function apontar(alvo: Element): void {
  if (!ligado) return
  apontado = alvo
  acompanhar()
}

export function largar(): void {
  apontado = null
  realce.tirar()
}

/** Keeps the mark on its element while the page scrolls. */
export function acompanhar(): void {
  if (apontado) realce.por(retanguloDe(apontado))
}

/** Answers whether the click was the inspector's. */
export function escolher(alvo: Element): boolean {
  if (ligado) ipcRenderer.send(PREVIEW_SEND.SELECAO, descrever(alvo))
  return ligado
}

function descrever(elemento: Element): Valor<typeof InspectorSelectionSchema> {
  const alvo = semNomes(elemento)
  const { left: x, top: y, width, height } = retanguloDe(elemento)
  return {
    tag: alvo.localName.slice(0, LIMITES.tag),
    id: idDe(elemento).slice(0, LIMITES.id),
    classes: [...alvo.classList].slice(0, LIMITES.classes).map(classe => classe.slice(0, LIMITES.classe)),
    cssPath: cssPath(elemento).slice(0, LIMITES.cssPath),
    rect: { x, y, width, height },
    outerHTML: alvo.outerHTML.slice(0, LIMITES.html),
  }
}

const idDe = (elemento: Element): string => semNomes(elemento).getAttribute('id') ?? ''

/** What no selector would hold as it is: whole sentences, which Claude could take for the person's, and hidden letters. */
const SEM_SENTIDO = /[\s\p{Default_Ignorable_Code_Point}]/u

/** The way to an element from the nearest id. People and Claude read it, so nothing in it is escaped. */
function cssPath(alvo: Element): string {
  const passos: string[] = []
  for (let atual: Element | null = alvo; atual && passos.length < MAX_NIVEIS; ) {
    const id = idDe(atual)
    if (id && !SEM_SENTIDO.test(id)) {
      passos.unshift(`#${id}`)
      break
    }
    const { localName, classList, parentElement }: Element = semNomes(atual)
    const classes = [...classList]
      .filter(classe => !SEM_SENTIDO.test(classe))
      .slice(0, MAX_CLASSES)
      .map(classe => `.${classe}`)
    const iguais = todosOsFilhos(parentElement).filter(irmao => semNomes(irmao).localName === localName)
    const lugar = iguais.length > 1 ? `:nth-of-type(${iguais.indexOf(atual) + 1})` : ''
    passos.unshift(localName + classes.join('') + lugar)
    atual = parentElement
  }
  return passos.join(' > ')
}
