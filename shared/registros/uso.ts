/** How much of the plan is used up, in percent, and what this session has spent. */
export interface UsoDoPlano {
  /** The account's use was asked for, and the answer came in time. */
  conhecido: boolean
  /** The account has usage windows: a subscription does, a key doesn't. */
  aplicavel: boolean
  cincoHoras: number | null
  /** A time, in the form in which the agent reports it. */
  zeraEm: string | number | null
  seteDias: number | null
  seteDiasZeraEm: string | number | null
  seteDiasPremium: number | null
  plano: string | null
  custoUsd: number | null
  tokens: number | null
}

export interface TotalDeUso {
  usd: number
  tokens: number
  /** A turn that used two models counts twice. */
  turnos: number
}

/** The usage book added up. */
export interface Extrato {
  hoje: TotalDeUso
  semana: TotalDeUso
  mes: TotalDeUso
  sempre: TotalDeUso
  porProjeto: (TotalDeUso & { projeto: string })[]
  porModelo: (TotalDeUso & { modelo: string })[]
  porOrigem: (TotalDeUso & { origem: 'chat' | 'scrapper' })[]
  ultimos30: { dia: string; usd: number }[]
  /** Time of the earliest line, empty for an empty book. */
  desde: string
}

/** The statement as the settings show it. */
export interface ExtratoDaConta extends Extrato {
  porProjeto: (TotalDeUso & { projeto: string; nome: string })[]
  /** Size of the book on disk. */
  bytes: number
  /** The dollars compare sites and models but are no bill: a subscription pays for them. */
  nocional: boolean
}
