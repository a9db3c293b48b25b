// Which message a lead gets: the one that was made for it, or else the template's, whose variations take
// turns so that neighbours don't get the same text.
import { cortar } from './letras'
import { MOLDE } from './limites'
import type { Lead, Molde } from './registros/scrapper'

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
  /** "propria" is the lead's own message. */
  origem: 'propria' | 'molde' | 'nenhuma'
}

/** `posicao` is the lead's place among those that are written to. */
export function mensagemDoLead(
  lead: Pick<Lead, Variavel | 'abordagem'>,
  molde: Molde,
  posicao: number,
): MensagemDoLead {
  const dele = lead.abordagem.trim()
  if (dele) return { texto: cortar(dele, MOLDE.texto), origem: 'propria' }
  const variacao = variacaoDaVez(molde, posicao)
  const texto = variacao ? cortar(aplicarVariaveis(variacao.texto, lead), MOLDE.texto) : ''
  return { texto, origem: texto ? 'molde' : 'nenhuma' }
}
