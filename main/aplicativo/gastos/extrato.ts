// The usage book added up: by day, site, model and origin. The book's times are UTC; the days here are the person's.
import type { Extrato, TotalDeUso } from '../../../shared/registros/uso'
import { numero, tokensDe } from './custoDoTurno'
import { percorrer } from './livro'

const DIA_MS = 24 * 60 * 60 * 1000
const ZERO: TotalDeUso = { usd: 0, tokens: 0, turnos: 0 }

export const EXTRATO_VAZIO: Extrato = {
  hoje: ZERO,
  semana: ZERO,
  mes: ZERO,
  sempre: ZERO,
  porProjeto: [],
  porModelo: [],
  porOrigem: [],
  ultimos30: [],
  desde: '',
}

type Totais<K = string> = Map<K, TotalDeUso>

/**
 * Dollars are added as whole billionths, the grain of the prices of a token: so a sum owes nothing to the order of its
 * lines, and the totals by site, model and origin come to the total of all, however many lines there are.
 */
const BILIONESIMOS = 1e9

const emDolares = (total: TotalDeUso): TotalDeUso => ({ ...total, usd: total.usd / BILIONESIMOS })

const somar = (a: TotalDeUso, b: TotalDeUso): TotalDeUso => ({
  usd: a.usd + b.usd,
  tokens: a.tokens + b.tokens,
  turnos: a.turnos + b.turnos,
})

/**
 * The local date, as its midnight in UTC: so all days are equally long, also where clocks change, and no text is made
 * for each of a hundred thousand lines.
 */
const diaDe = (quando: Date): number => Date.UTC(quando.getFullYear(), quando.getMonth(), quando.getDate())

const texto = (dia: number): string => new Date(dia).toISOString().slice(0, 10)

/** The dearest first. */
const listar = <K, C>(totais: Totais<K>, comChave: (chave: K) => C): (TotalDeUso & C)[] =>
  [...totais]
    .map(([chave, total]) => ({ ...emDolares(total), ...comChave(chave) }))
    .sort((a, b) => b.usd - a.usd || b.tokens - a.tokens)

/** The statement as of a time. */
export async function agregar(agora = new Date()): Promise<Extrato> {
  const porDia: Totais<number> = new Map()
  const porProjeto: Totais = new Map()
  const porModelo: Totais = new Map()
  const porOrigem: Totais<'chat' | 'scrapper'> = new Map()
  let desde = ''
  await percorrer(linha => {
    const quando = new Date(linha.em)
    if (Number.isNaN(quando.getTime())) return
    const parcela = { usd: Math.round(numero(linha.usd) * BILIONESIMOS), tokens: tokensDe(linha), turnos: 1 }
    const lancar = <K>(totais: Totais<K>, chave: K) =>
      totais.set(chave, somar(totais.get(chave) ?? ZERO, parcela))
    lancar(porDia, diaDe(quando))
    lancar(porProjeto, linha.projeto)
    lancar(porModelo, linha.modelo)
    lancar(porOrigem, linha.origem)
    if (!desde || linha.em < desde) desde = linha.em
  })
  if (!desde) return EXTRATO_VAZIO

  const hoje = diaDe(agora)
  const segunda = hoje - ((agora.getDay() + 6) % 7) * DIA_MS
  const mes = texto(hoje).slice(0, 7)
  const nosDias = (conta: (dia: number) => boolean) =>
    emDolares([...porDia].reduce((total, [dia, doDia]) => (conta(dia) ? somar(total, doDia) : total), ZERO))
  return {
    hoje: nosDias(dia => dia === hoje),
    semana: nosDias(dia => dia >= segunda),
    mes: nosDias(dia => texto(dia).startsWith(mes)),
    sempre: nosDias(() => true),
    porProjeto: listar(porProjeto, projeto => ({ projeto })),
    porModelo: listar(porModelo, modelo => ({ modelo })),
    porOrigem: listar(porOrigem, origem => ({ origem })),
    ultimos30: Array.from({ length: 30 }, (_, i) => {
      const dia = hoje - (29 - i) * DIA_MS
      return { dia: texto(dia), usd: emDolares(porDia.get(dia) ?? ZERO).usd }
    }),
    desde,
  }
}
