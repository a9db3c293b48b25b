// Why a turn failed, in words for the person.
import type { SDKResultMessage, SDKResultSuccess } from '@anthropic-ai/claude-agent-sdk'
import { diaDaSemana, hora } from '../../../../shared/formatos'
import type { AgentEvent } from '../../../../shared/registros/agente'

/** Keyed by the agent library's words, and by our own where those don't tell two things apart. */
const FRASES = new Map([
  ['error_max_turns', 'o agente atingiu o limite de voltas. mande de novo para continuar'],
  ['error_max_budget_usd', 'o teto de gasto deste projeto foi atingido. ajuste no painel "projeto"'],
  ['error_max_structured_output_retries', 'o agente não conseguiu formatar a resposta. tente reformular'],
  ['chave_recusada', 'a chave da Anthropic foi recusada. troque-a nas Configurações, em Conta'],
  ['sem_login', 'o Claude não está conectado. guarde uma chave nas Configurações, em Conta'],
  [
    'authentication_failed',
    'seu login no Claude expirou. entre de novo como da primeira vez, ou guarde uma chave nas Configurações, em Conta',
  ],
  [
    'oauth_org_not_allowed',
    'sua organização não aceita este login. entre com outro, ou guarde uma chave nas Configurações, em Conta',
  ],
  ['account_on_hold', 'sua conta no Claude está suspensa. veja o motivo em claude.ai'],
  ['verification_required', 'o Claude pede que você confirme sua conta. faça isso em claude.ai'],
  ['billing_error', 'o crédito da sua conta na Anthropic acabou. recarregue para continuar'],
  ['rate_limit', 'sua conta chegou ao limite de uso. espere um pouco e mande de novo'],
  ['overloaded', 'o Claude está sobrecarregado. mande de novo em alguns minutos'],
  ['server_error', 'o serviço do Claude falhou. mande de novo daqui a pouco'],
  ['sem_rede', 'não deu para falar com o Claude. confira sua internet e mande de novo'],
  ['resposta_alheia', 'a resposta que chegou não é do Claude. confira sua internet e mande de novo'],
  ['model_not_found', 'sua conta não tem acesso a este modelo. escolha outro'],
  [
    'prompt_too_long',
    'a conversa ficou longa demais. mande de novo, e o agente começa outra. se acontecer outra vez, desligue conexões',
  ],
  ['max_output_tokens', 'a resposta ficou longa demais. peça uma parte de cada vez'],
  ['interrompido', 'o agente parou no meio do trabalho. mande de novo para continuar'],
])

export const erroLegivel = (motivo: string): string =>
  FRASES.get(motivo) ?? 'o turno terminou com erro. mande de novo'

/** Why the agent's program ends at its start is told only in its own words, such as what it misses on this machine. */
export const erroAoAbrir = (motivo: string): string =>
  `o programa do Claude não começou. mande de novo, ou reinicie o Mivo. ele diz: ${motivo}`

const MAX_ERRO = 500

export const eventoDeErro = (mensagem: string): AgentEvent => ({
  type: 'erro',
  mensagem: mensagem.slice(0, MAX_ERRO),
})

function limiteAte(zeraEm: number): string {
  const volta = new Date(zeraEm * 1000)
  return `o limite do seu plano acabou. ele volta ${diaDaSemana(volta)}, às ${hora(volta)}`
}

const SEM_RESPOSTA = new Map([
  ['server_error', 'sem_rede'],
  ['unknown', 'resposta_alheia'],
  ['authentication_failed', 'sem_login'],
])

/** What the model's service refused: sometimes only the result says it exactly. */
function motivo({ terminal_reason, api_error_status }: SDKResultSuccess, recusa: string): string {
  if (terminal_reason === 'prompt_too_long') return terminal_reason
  if (api_error_status === 529) return 'overloaded'
  // An error without a status means that the service never answered.
  return (api_error_status == null && SEM_RESPOSTA.get(recusa)) || recusa
}

/**
 * Null for a turn that succeeded, and for one that was stopped. `zeraEm` is when a plan's limit that is used up begins
 * anew, in seconds.
 */
export function erroDoTurno(m: SDKResultMessage, recusa: string, zeraEm: number): string | null {
  if (recusa === 'chave_recusada') return erroLegivel(recusa)
  if (m.terminal_reason?.startsWith('aborted')) return null
  if (m.subtype !== 'success') return erroLegivel(m.subtype)
  if (!m.is_error) return null
  return zeraEm ? limiteAte(zeraEm) : erroLegivel(motivo(m, recusa))
}
