/*
 * Puts the outcome of a search into Portuguese text for the person. If there are new leads, their
 * number comes first, with the repeated and the filtered ones in parentheses, then what was spent,
 * then the problems. Without new leads a single reason is given, followed by what was spent.
 */
import { curto, pl } from '../../../shared/formatos'
import type { ResultadoDaBusca } from '../../../shared/registros/scrapper'

/** What a search has come to and cost, in a sentence or two. */
export function montarResumo(contas: Omit<ResultadoDaBusca, 'ok' | 'resumo'>): string {
  const { novos, repetidos, filtrados, erros } = contas
  // Each error loses its last period, as the sentence around them brings its own: "a." and "b"
  // become "a · b".
  const problemas = erros.map(erro => erro.replace(/\.$/, '')).join(' · ')
  if (novos) {
    const detalhes = [
      repetidos ? `${repetidos} já estavam na base` : [],
      filtrados ? `${filtrados} sem o contato exigido` : [],
    ].flat()
    const entreParenteses = detalhes.length ? ` (${detalhes.join(' · ')})` : ''
    const resto = problemas && ` Nem tudo deu certo: ${problemas}.`
    return `${pl(novos, 'novo lead', 'novos leads')}${entreParenteses}.${gastou(contas)}${resto}`
  }
  return porQueNada(repetidos, filtrados, problemas) + gastou(contas)
}

function porQueNada(repetidos: number, filtrados: number, problemas: string): string {
  // The order decides: an error hides the repeated ones, and these hide the filtered ones, so only
  // the first reason that applies is told.
  if (problemas) return `${problemas}.`
  if (repetidos) return `Nenhum novo — os ${repetidos} encontrados já estavam na sua base.`
  if (filtrados) return 'Nenhum com o contato exigido nesta área. Amplie o raio ou desmarque o filtro.'
  return 'Nada encontrado nesta área. Tente ampliar o raio ou outro nicho.'
}

function gastou({ requisicoes, tokens }: Pick<ResultadoDaBusca, 'requisicoes' | 'tokens'>): string {
  const total = tokens.entrada + tokens.saida
  const partes = [
    requisicoes ? pl(requisicoes, 'requisição da cota do Google', 'requisições da cota do Google') : [],
    total ? `${curto(total)} tokens do Claude` : [],
  ].flat()
  return partes.length ? ` Gastou ${partes.join(' e ')}.` : ''
}
