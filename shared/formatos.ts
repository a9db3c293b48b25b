// How numbers, money, sizes and times are written. Nobody else turns one into text.

/** "1 site", "2 sites". */
export const pl = (quantos: number, singular: string, plural: string) =>
  `${quantos} ${quantos === 1 ? singular : plural}`

/** A number with as many decimals as asked for, and a point before them. */
function decimal(valor: number, casas: number): string {
  const escala = 10 ** casas
  // 1.005 is stored as a hair less than that, and rounded up all the same, as any half is.
  return (Math.round(Number((valor * escala).toPrecision(15))) / escala).toFixed(casas)
}

/** "40.000" */
export const formatarNumero = (n: number): string => String(n).replace(/\B(?=(\d{3})+$)/g, '.')

/** From 999 to "999 ★", from 12345 to "12k ★". */
export function formatarEstrelas(n: number): string {
  if (n < 1_000) return `${n} ★`
  return `${decimal(n / 1_000, n < 10_000 ? 1 : 0)}k ★`
}

/** The dollars of a bar or panel, where they stand beside others of their kind: "$0.4213". */
export const dolares = (valor: number, casas = 2): string => `$${decimal(valor, casas)}`

/** The dollars of a statement: "US$ 12,34". */
export function dinheiro(valor: number): string {
  if (valor > 0 && valor < 0.01) return '< US$ 0,01'
  return `US$ ${decimal(valor, 2).replace('.', ',')}`
}

/** From 3215 to "3.2 k". */
export function formatarTokens(n: number): string {
  if (n < 1_000) return String(n)
  if (n < 1_000_000) return `${decimal(n / 1_000, n < 10_000 ? 1 : 0)} k`
  return `${decimal(n / 1_000_000, 1)} M`
}

/** A number in a range or a sentence: from 1500 to "1.5 mil", from 1234567 to "1.2 mi". */
export function curto(n: number): string {
  const [valor, unidade] = n < 1_000_000 ? [n / 1_000, ' mil'] : [n / 1_000_000, ' mi']
  return n < 1_000 ? decimal(n, 0) : `${decimal(valor, valor < 10 ? 1 : 0)}${unidade}`
}

/** A count that stands beside others: from 3363 to "3.4k". */
export function enxuto(n: number): string {
  if (n < 1_000) return String(n)
  const [valor, letra] = n < 1_000_000 ? [n / 1_000, 'k'] : [n / 1_000_000, 'M']
  return `${decimal(valor, 1).replace('.0', '')}${letra}`
}

const KB = 1_024
const MB = KB * KB

export function bytesEmTexto(n: number): string {
  if (n < KB) return `${n} B`
  return n < MB ? `${decimal(n / KB, 0)} kB` : `${decimal(n / MB, 1)} MB`
}

/** A size in kB, at least "1 kB". */
export const quilobytes = (n: number): string => `${decimal(Math.max(1, n / KB), 0)} kB`

/** The size of a build or of sent files: "450 KB". */
export const kb = (n: number): string => `${decimal(n / KB, 0)} KB`

/** The size of a folder: "1 KB" at least. */
export const tamanho = (n: number): string => (n < MB ? kb(Math.max(n, KB)) : bytesEmTexto(n))

/** On a button, where room is scarce: "940 kB", "4.8 MB", "19 MB", and nothing when nobody knows. */
export function peso(n: number): string {
  if (n <= 0) return ''
  return n < MB ? quilobytes(n) : `${decimal(n / MB, n < 10 * MB ? 1 : 0)} MB`
}

/** "14 min", "3h 45min" */
export function duracao(segundos: number): string {
  const minutos = Math.round(segundos / 60)
  if (minutos < 60) return `${minutos} min`
  const resto = minutos % 60
  return `${Math.floor(minutos / 60)}h${resto ? ` ${resto}min` : ''}`
}

/** "45s", "1min 20s" */
export function contagem(segundos: number): string {
  if (segundos < 60) return `${segundos}s`
  const resto = segundos % 60
  return `${Math.floor(segundos / 60)}min${resto ? ` ${resto}s` : ''}`
}

/** Writes times in one form, and nothing for what is no time. */
const escritor = (opcoes: Intl.DateTimeFormatOptions) => {
  let formato: Intl.DateTimeFormat | undefined
  return (quando: string | Date): string => {
    const data = new Date(quando)
    // Made when it is first asked for: that takes longer than the screen that might need it.
    formato ??= new Intl.DateTimeFormat('pt-BR', opcoes)
    return Number.isNaN(data.getTime()) ? '' : formato.format(data)
  }
}

const DIA = { day: '2-digit', month: '2-digit' } as const
const HORA = { hour: '2-digit', minute: '2-digit', hourCycle: 'h23' } as const

/** "31/12/2026" */
export const dia = escritor({ ...DIA, year: 'numeric' })
/** "31/12, 18:05" */
export const diaEHora = escritor({ ...DIA, ...HORA })
/** "31/12, 18:05:09", for what may happen twice in a minute. */
export const diaEHoraExata = escritor({ ...DIA, ...HORA, second: '2-digit' })
/** "18:05" */
export const hora = escritor(HORA)
/** "18:05:09" */
export const horaExata = escritor({ ...HORA, second: '2-digit' })
/** "quinta-feira" */
export const diaDaSemana = escritor({ weekday: 'long' })
