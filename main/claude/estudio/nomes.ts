import { parse } from 'node:path'
import { comHifens } from '../../../shared/letras'

const MAX_PAGINA = 60
const MAX_NUMERO = 499

/** What the person calls a page, as the name of its file; empty when nothing of it can stand in one. */
export function nomeDePagina(texto: string): string {
  const nome = comHifens(texto.trim().replace(/\.html?$/i, '')).slice(0, MAX_PAGINA)
  return nome && `${nome}.html`
}

/** The name itself and others for when it is taken: "1.html", "1-2.html", "1-3.html" and so on. */
export function* nomesPara(nome: string): Generator<string> {
  yield nome
  for (let n = 2; n <= MAX_NUMERO; n++) yield `${parse(nome).name}-${n}.html`
}
