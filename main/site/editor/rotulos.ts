// What the site's history calls a change by hand: what was done, and to what, in the site's own words. By these the person
// finds it again.
import type { Mudanca } from '../../../shared/mudancas'
import type { EnderecoDoNo } from '../../../shared/registros/editor'
import { semInvisiveis } from '../../aplicativo/ledger/ledger'
import { emLinha } from '../memoria/markdown'
import { lerSecoes } from './leitura'
import { noEm } from './nos'
import { rotuloDe, tituloEm } from './secoes'
import { lerTudo } from './texto'

const MAX_DITO = 40

/** An element in a section, whose own address is empty. */
export interface NoMudado extends EnderecoDoNo {
  /** What of it changes, such as its colour. */
  parte?: string
  /** What is read there from now on. */
  dito?: string
}

/** A section by its number, or anything by its name. */
export type Alvo = number | string | NoMudado

/** Short, without signs that nobody sees, and without those that would end the quotation. */
const resumir = (texto: string): string =>
  emLinha(
    semInvisiveis(texto)
      .replace(/\p{Co}/gu, '')
      .replace(/[“”]/g, '"'),
    MAX_DITO,
  ).replace(/ …$/, '…')

/** `html` is the page as it was before: what is removed says nothing afterwards. */
export function nomear(mudanca: Mudanca, alvo: Alvo, html = ''): string {
  const daSecao = (secao: number) => {
    const raiz = lerSecoes(html)[secao]
    return raiz ? resumir(rotuloDe(raiz)) : ''
  }
  if (typeof alvo === 'string') return `${mudanca}: ${resumir(alvo)}`
  if (typeof alvo === 'number') return `${mudanca}: ${daSecao(alvo)}`

  const { secao, parte, dito } = alvo
  const no = noEm(html, alvo)
  // A card is known by its heading.
  const proprio = resumir(dito ?? (no ? lerTudo(tituloEm(no) ?? no, ' ', MAX_DITO + 1) : ''))
  const feito = parte ? `${mudanca}: ${parte}` : mudanca
  // A picture says nothing, but the section around it has a heading.
  return proprio ? `${feito}${parte ? ' de' : ':'} “${proprio}”` : `${feito} em “${daSecao(secao)}”`
}
