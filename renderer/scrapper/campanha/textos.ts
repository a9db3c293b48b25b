// What the state of a campaign is called.
import { duracao, pl } from '../../../shared/formatos'
import { HORARIO } from '../../../shared/limites'
import type { Campanha } from './andamento'

/** The next campaign, if it were started now. */
export interface Plano {
  quantos: number
  /** How many leads can be written to today, and how many on the next day. */
  hoje: number
  amanha: number
  segundos: number
}

export function notaDoPlano({ quantos, hoje, amanha, segundos }: Plano): string {
  if (!quantos) return 'escolha os leads'
  if (!hoje) return `começa amanhã às ${HORARIO.inicio}h · ~${duracao(segundos)} no total`
  const resto = quantos - hoje
  const continua = resto === 1 ? 'a restante continua' : `as ${resto} restantes continuam`
  const quando = resto > amanha ? 'nos próximos dias' : 'amanhã'
  return `${resto ? `${continua} ${quando} · ` : ''}~${duracao(segundos)} no total`
}

/** How many leads got no message, by the reason, as an addition to a sentence: " · 2 sem WhatsApp". */
export const semMensagem = ({
  jaEscritos,
  semWhatsapp,
  naoConfirmados,
  falharam,
}: Pick<Campanha, 'jaEscritos' | 'semWhatsapp' | 'naoConfirmados' | 'falharam'>): string =>
  [
    semWhatsapp && `${semWhatsapp} sem WhatsApp`,
    jaEscritos && pl(jaEscritos, 'já tinha conversa', 'já tinham conversa'),
    naoConfirmados && pl(naoConfirmados, 'não confirmado', 'não confirmados'),
    falharam && pl(falharam, 'falhou', 'falharam'),
  ]
    .filter(Boolean)
    .map(texto => ` · ${texto}`)
    .join('')
