// What the conversation shows, as a plain list, and how each thing that happens changes it.
import type { Aprovacao, Fala, LedgerEntry } from '../../../shared/registros/agente'

export type ItemDoChat =
  | { k: 'user'; id: number; text: string }
  | { k: 'agent'; id: number; text: string; fechado: boolean }
  | { k: 'erro'; id: number; text: string }
  | { k: 'ledger'; id: number; entry: LedgerEntry }
  | { k: 'aprova'; id: number; aprovacao: Aprovacao }

type Itens = readonly ItemDoChat[]

let ultimoId = 0
/** An id that no other item has while the page lives, of whatever site. */
export const novoId = () => ++ultimoId

/** Adds to the agent's last text, or begins another if that one is complete or something else came after it. */
export function escrever(itens: Itens, text: string): Itens {
  const ultimo = itens.at(-1)
  if (ultimo?.k === 'agent' && !ultimo.fechado) return itens.with(-1, { ...ultimo, text: ultimo.text + text })
  // Replies often begin with empty lines. Those alone make no text.
  return text.trim() ? [...itens, { k: 'agent', id: novoId(), text, fechado: false }] : itens
}

export function fechar(itens: Itens): Itens {
  const ultimo = itens.at(-1)
  return ultimo?.k === 'agent' && !ultimo.fechado ? itens.with(-1, { ...ultimo, fechado: true }) : itens
}

/** Adds an item. The text before it is complete then, and never grows again. */
export const juntar = (itens: Itens, novo: ItemDoChat): Itens => [...fechar(itens), novo]

export const falhar = (itens: Itens, text: string): Itens => juntar(itens, { k: 'erro', id: novoId(), text })

/** Adds a line of the ledger, or replaces it: a line comes once more when it gets its checkpoint. */
export function anotar(itens: Itens, entry: LedgerEntry): Itens {
  const onde = itens.findLastIndex(
    item => item.k === 'ledger' && item.entry.id === entry.id && item.entry.at === entry.at,
  )
  const antes = itens[onde]
  return antes?.k === 'ledger'
    ? itens.with(onde, { ...antes, entry })
    : juntar(itens, { k: 'ledger', id: novoId(), entry })
}

/** Adds what the agent waits for. It is told again to whoever comes back to the site, so it may be there already. */
export const pedirAprovacao = (itens: Itens, aprovacao: Aprovacao): Itens =>
  itens.some(item => item.k === 'aprova' && item.aprovacao.id === aprovacao.id)
    ? itens
    : juntar(itens, { k: 'aprova', id: novoId(), aprovacao })

/** Whether it is a command that the person has typed in the tools panel. They answer there. */
export const ehDoTerminal = ({ id }: Aprovacao) => id.startsWith('term-')

export const semAprovacao = (itens: Itens, id: string): Itens =>
  itens.filter(item => item.k !== 'aprova' || item.aprovacao.id !== id)

/** Puts the saved conversation before whatever has happened since it was asked for. Errors go: they are told again after it. */
export const lembrar = (itens: Itens, falas: readonly Fala[]): Itens => [
  ...falas.map(
    ({ quem, texto: text }): ItemDoChat =>
      quem === 'voce' ? { k: 'user', id: novoId(), text } : { k: 'agent', id: novoId(), text, fechado: true },
  ),
  ...itens.filter(item => item.k !== 'erro'),
]

export type ItemDoLedger = Extract<ItemDoChat, { k: 'ledger' }>
export type ItemSolto = Exclude<ItemDoChat, ItemDoLedger>
type Grupo =
  | { tipo: 'ledger'; chave: string; itens: readonly ItemDoLedger[] }
  | { tipo: 'outro'; chave: string; itens: readonly [ItemSolto] }

/** Ledger lines that follow one another are drawn as one block. */
export function agrupar(itens: Itens): Grupo[] {
  const grupos: Grupo[] = []
  let linhas: ItemDoLedger[] = []
  for (const item of itens) {
    const chave = `g${item.id}`
    if (item.k !== 'ledger') {
      grupos.push({ tipo: 'outro', chave, itens: [item] })
      linhas = []
    } else if (linhas.push(item) === 1) grupos.push({ tipo: 'ledger', chave, itens: linhas })
  }
  return grupos
}
