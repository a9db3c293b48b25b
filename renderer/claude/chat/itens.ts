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
/** Never the same twice while the page lives, whatever the site. */
export const novoId = () => ++ultimoId

/** What the agent says goes on in the last item, unless that one is complete or somebody else's. */
export function escrever(itens: Itens, text: string): Itens {
  const ultimo = itens.at(-1)
  if (ultimo?.k === 'agent' && !ultimo.fechado) return itens.with(-1, { ...ultimo, text: ultimo.text + text })
  // Replies often begin with empty lines, which by themselves say nothing.
  return text.trim() ? [...itens, { k: 'agent', id: novoId(), text, fechado: false }] : itens
}

export function fechar(itens: Itens): Itens {
  const ultimo = itens.at(-1)
  return ultimo?.k === 'agent' && !ultimo.fechado ? itens.with(-1, { ...ultimo, fechado: true }) : itens
}

/** A text that something else comes after never grows again. */
export const juntar = (itens: Itens, novo: ItemDoChat): Itens => [...fechar(itens), novo]

export const falhar = (itens: Itens, text: string): Itens => juntar(itens, { k: 'erro', id: novoId(), text })

/** A line comes once more when its step has been kept as a checkpoint. */
export function anotar(itens: Itens, entry: LedgerEntry): Itens {
  const onde = itens.findLastIndex(
    item => item.k === 'ledger' && item.entry.id === entry.id && item.entry.at === entry.at,
  )
  const antes = itens[onde]
  return antes?.k === 'ledger'
    ? itens.with(onde, { ...antes, entry })
    : juntar(itens, { k: 'ledger', id: novoId(), entry })
}

/** A card that still waits is shown again to whoever comes back to the site; who has it needs no second one. */
export const pedirAprovacao = (itens: Itens, aprovacao: Aprovacao): Itens =>
  itens.some(item => item.k === 'aprova' && item.aprovacao.id === aprovacao.id)
    ? itens
    : juntar(itens, { k: 'aprova', id: novoId(), aprovacao })

/** The person has typed the command themselves, in the tools panel, and answers there. */
export const ehDoTerminal = ({ id }: Aprovacao) => id.startsWith('term-')

export const semAprovacao = (itens: Itens, id: string): Itens =>
  itens.filter(item => item.k !== 'aprova' || item.aprovacao.id !== id)

/** The saved conversation comes before whatever has happened since it was asked for. Errors are told again after it. */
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
