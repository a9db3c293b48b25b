// Which message a lead gets: the one that was made for it, or else the template's, whose variations take
// turns so that neighbours don't get the same text.
import type { Envio } from './contrato'
import { MOLDE } from './limites'
import type { Lead, Molde } from './registros/scrapper'

export type Canal = Envio<'SCRAPPER_ABORDAGEM'>['canal']

const ABORDAGENS = {
  whatsapp: 'abordagem',
  email: 'abordagemPorEmail',
  instagram: 'abordagemNoInstagram',
} as const satisfies Record<Canal, keyof Lead>

/** A lead's own message for a channel; empty without one. */
export const abordagemDe = (lead: Pick<Lead, (typeof ABORDAGENS)[Canal]>, canal: Canal): string =>
  lead[ABORDAGENS[canal]] ?? ''

/** What changes of a lead with a new message for a channel. */
export const novaAbordagem = (canal: Canal, texto: string): Partial<Lead> => ({ [ABORDAGENS[canal]]: texto })

export const VARIAVEIS = ['nome', 'cidade', 'nicho', 'telefone'] as const
export type Variavel = (typeof VARIAVEIS)[number]

const VARIAVEL = new RegExp(`\\{\\{ *(${VARIAVEIS.join('|')}) *\\}\\}`, 'gi')

/**
 * Fills in the variables. A line goes when the lead lacks what it names: better no greeting than one to
 * nobody.
 */
export function aplicarVariaveis(texto: string, lead: Pick<Lead, Variavel>): string {
  const linhas = texto.split('\n').flatMap(linha => {
    let falta = false
    const cheia = linha.replace(VARIAVEL, (_, nome: string) => {
      const valor = lead[nome.toLowerCase() as Variavel].trim()
      falta ||= valor === ''
      return valor
    })
    return falta ? [] : cheia
  })
  return linhas
    .join('\n')
    .replace(/\n{3,}/g, '\n\n')
    .trim()
}

/** What looks like a variable in a template and is none: everybody would read it as it stands. */
export const falsaVariavel = (texto: string): string | undefined =>
  texto.replace(VARIAVEL, '').match(/\{\{.*?\}\}/)?.[0]

export type Variacao = Molde['variacoes'][number]

export const MOLDE_VAZIO: Molde = { nome: '', variacoes: [] }

export const variacoesAtivas = ({ variacoes }: Molde): Variacao[] =>
  variacoes.filter(({ ativa, texto }) => ativa && texto.trim() !== '')

export function variacaoDaVez(molde: Molde, posicao: number): Variacao | undefined {
  const ativas = variacoesAtivas(molde)
  return ativas.at(posicao % ativas.length)
}

export interface MensagemDoLead {
  texto: string
  /** "propria" is the lead's own message, and "longa" one that is too long for a campaign: cut, it would lose its end. */
  origem: 'propria' | 'molde' | 'nenhuma' | 'longa'
}

/** Whether a campaign sends it. */
export const cabeNaCampanha = ({ origem }: MensagemDoLead): boolean =>
  origem === 'propria' || origem === 'molde'

/** `posicao` is the lead's place among those that are written to. */
export function mensagemDoLead(
  lead: Pick<Lead, Variavel | 'abordagem'>,
  molde: Molde,
  posicao: number,
): MensagemDoLead {
  const dele = lead.abordagem.trim()
  const texto = dele || aplicarVariaveis(variacaoDaVez(molde, posicao)?.texto ?? '', lead)
  if (!texto) return { texto, origem: 'nenhuma' }
  if (texto.length > MOLDE.texto) return { texto, origem: 'longa' }
  return { texto, origem: dele ? 'propria' : 'molde' }
}
