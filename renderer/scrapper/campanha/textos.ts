// What the state of a campaign is called.
import { pl } from '../../../shared/formatos'
import type { Campanha } from './andamento'
import { duracao } from './ritmo'

/** What the next campaign would be. */
export interface Plano {
  quantos: number
  /** Those that can be written to today. */
  hoje: number
  segundos: number
}

export function notaDoPlano({ quantos, hoje, segundos }: Plano): string {
  if (!quantos) return 'escolha os leads'
  const resto = quantos - hoje
  const amanha = resto === 1 ? 'a restante continua' : `as ${resto} restantes continuam`
  return `${resto ? `${amanha} amanhã · ` : ''}~${duracao(segundos)} no total`
}

/** Those who got no message, each with what came before it: " · 2 sem WhatsApp". */
export const semMensagem = ({
  jaEscritos,
  semWhatsapp,
  falharam,
}: Pick<Campanha, 'jaEscritos' | 'semWhatsapp' | 'falharam'>): string =>
  [
    semWhatsapp && `${semWhatsapp} sem WhatsApp`,
    jaEscritos && pl(jaEscritos, 'já tinha conversa', 'já tinham conversa'),
    falharam && pl(falharam, 'falhou', 'falharam'),
  ]
    .filter(Boolean)
    .map(texto => ` · ${texto}`)
    .join('')
