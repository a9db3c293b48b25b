// Why a path isn't one that the site's agent may simply use, as the person reads it on a card or in the ledger.
import { homedir } from 'node:os'
import { relative, resolve } from 'node:path'
import { estaEm, realpathOuMesmo } from '../../../base/disco/caminhos'
import type { ContainmentResult, MotivoDaRecusa } from '../../../base/security/paths'
import { toDisplayPath } from '../../../site/projetos/pastas'

const FORA = 'fica fora da pasta do site'
const NOME_IMPOSSIVEL = 'tem um nome que nem todo computador aceita'
const INVISIVEL = 'tem um caractere invisível no nome'

const PORQUES: Record<MotivoDaRecusa, string> = {
  'escapes-root': FORA,
  'symlink-target-escapes': FORA,
  'symlink-target-missing': 'é um atalho para algo que não existe',
  'symlink-loop': 'é um atalho que não chega a lugar nenhum',
  'denied-subtree': 'é do Mivo e do agente, não do site',
  'root-itself': 'é a própria pasta do site, não um arquivo',
  'unreadable-ancestor': 'está numa pasta que não se deixa abrir',
  'unc-path': 'fica em outro computador da rede',
  'device-path': 'é um dispositivo, não um arquivo',
  'alt-data-stream': NOME_IMPOSSIVEL,
  'trailing-dot-or-space': NOME_IMPOSSIVEL,
  'invalid-char': NOME_IMPOSSIVEL,
  'reserved-device-name': NOME_IMPOSSIVEL,
  'nul-byte': INVISIVEL,
  'control-char': INVISIVEL,
  'too-long': 'é comprido demais',
  'internal-error': 'não deu para conferir onde fica',
}

export type Recusa = Extract<ContainmentResult, { ok: false }>

/** Where a path that was refused really leads, as the person knows the place. */
export async function ondeLeva(realRoot: string, pedido: string, recusa: Recusa): Promise<string> {
  // Merely to look for such a path, Windows would log in as the person on another computer, which nobody has allowed.
  if (['unc-path', 'device-path'].includes(recusa.reason)) return pedido
  // When a path leaves the site through a link, `detail` is where it arrives.
  const destino = recusa.reason === 'escapes-root' ? recusa.detail : pedido
  const caminho = await realpathOuMesmo(resolve(realRoot, destino))
  return estaEm(caminho, realRoot)
    ? relative(realRoot, caminho) || '.'
    : toDisplayPath(caminho, await realpathOuMesmo(homedir()))
}

export const explicarRecusa = async (realRoot: string, pedido: string, recusa: Recusa): Promise<string> =>
  `${await ondeLeva(realRoot, pedido, recusa)} — ${PORQUES[recusa.reason]}`
