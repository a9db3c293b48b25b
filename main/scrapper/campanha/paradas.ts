// What stops a campaign until the person starts another one, and what only keeps it waiting. Each reason is read by the person.
import type { ResultadoDoEnvio } from './envio'

export const PARADAS = {
  pelaPessoa: 'você parou a campanha',
  desligado: 'o Scrapper foi desligado nas Configurações',
  fechado: 'o Mivo foi fechado antes do fim',
  semJanela: 'a janela do WhatsApp não está aberta',
  sessaoCaiu: 'a sessão do WhatsApp caiu — reconecte e comece de novo',
  /** The one reason after which nobody is offered to go on. */
  restrita:
    'o WhatsApp restringiu a sua conta. leia o aviso dele na aba WhatsApp e espere passar: quem insiste pode perder o número',
}

const MAX_INVALIDOS_SEGUIDOS = 3
const MAX_FALHAS_SEGUIDAS = 2

/** How many messages in a row had no WhatsApp to go to, and how many failed; of these, how many by slowness alone. */
export interface Seguidos {
  invalidos: number
  falhas: number
  lentos: number
}

export const NENHUM_SEGUIDO: Seguidos = { invalidos: 0, falhas: 0, lentos: 0 }

/** How they stand after one more message. */
export function contar({ invalidos, falhas, lentos }: Seguidos, tipo: ResultadoDoEnvio['tipo']): Seguidos {
  const lento = tipo === 'lento'
  const falhou = lento || tipo === 'falhou' || tipo === 'ficou'
  return {
    invalidos: tipo === 'sem-whatsapp' ? invalidos + 1 : 0,
    falhas: falhou ? falhas + 1 : 0,
    lentos: lento ? lentos + 1 : 0,
  }
}

export function motivoParaParar({ invalidos, falhas, lentos }: Seguidos): string {
  if (invalidos >= MAX_INVALIDOS_SEGUIDOS)
    return `${invalidos} números seguidos sem WhatsApp — podem ser telefones fixos. marque "celular" em "precisa ter" e comece outra`
  if (falhas < MAX_FALHAS_SEGUIDAS) return ''
  return lentos === falhas
    ? `o WhatsApp está lento, e ${falhas} envios seguidos não terminaram. confira a sua internet e continue depois`
    : `${falhas} envios seguidos falharam — a tela do WhatsApp provavelmente mudou`
}

/** The hours and the day's limit make it wait as well: `proximoAlvo` in `regras.ts`. */
export const ESPERAS = {
  emUso: 'você está usando o WhatsApp — continua um minuto depois',
  corrigindo: 'você está mudando a mensagem do próximo lead — continua um minuto depois',
  rascunho: 'há uma mensagem sua por terminar no WhatsApp — continua quando você a enviar ou apagar',
  naoAbriu: 'o WhatsApp não abriu — tenta de novo em 5 min',
  lento: 'o WhatsApp está lento — continua em 5 min',
  naoResponde: 'o WhatsApp não responde — tenta de novo em instantes',
}

/** Keeps a campaign waiting when the disk is full, and a new one from beginning. */
export const SEM_DISCO = 'não deu para guardar o andamento — veja se há espaço no disco'
