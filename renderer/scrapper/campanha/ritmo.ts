// How fast a campaign goes: how long it takes, how much of it fits into today, and how much it looks like spam.
import { HORARIO, MENOR_INTERVALO, TETO_DO_DIA } from '../../../shared/limites'
import type { Limites, ResumoDaCampanha } from '../../../shared/registros/scrapper'

/** Seconds between two messages. */
export interface Ritmo extends Limites {
  id: string
  nome: string
  nota: string
}

export const NORMAL: Ritmo = {
  id: 'normal',
  nome: 'normal',
  min: MENOR_INTERVALO,
  max: 120,
  nota: 'o padrão',
}

export const RITMOS: readonly Ritmo[] = [
  { id: 'seguro', nome: 'seguro', min: 90, max: 180, nota: 'o mais parecido com gente digitando' },
  NORMAL,
  { id: 'lento', nome: 'bem devagar', min: 240, max: 420, nota: 'para número novo, ou lista grande' },
]

export const segundosDaFila = (quantos: number, { min, max }: Limites): number =>
  Math.round((quantos * (min + max)) / 2)

type DoDia = Pick<ResumoDaCampanha, 'tetoDeHoje' | 'enviadosHoje'>

/** How many leads of a queue can be written to today, by the day's limit and by what is left of the day. */
export function cabeHoje(
  quantos: number,
  campanha: DoDia | null,
  { min, max }: Limites,
  agora: Date,
): number {
  const { tetoDeHoje, enviadosHoje } = campanha ?? { tetoDeHoje: TETO_DO_DIA.inicial, enviadosHoje: 0 }
  const hora = Math.max(HORARIO.inicio, agora.getHours() + agora.getMinutes() / 60)
  if (hora >= HORARIO.fim) return 0
  const noTempo = 1 + Math.floor(((HORARIO.fim - hora) * 3_600) / ((min + max) / 2))
  return Math.min(quantos, noTempo, Math.max(0, tetoDeHoje - enviadosHoje))
}

export const tetoDeAmanha = (campanha: DoDia | null): number =>
  Math.min(TETO_DO_DIA.maximo, (campanha?.tetoDeHoje ?? TETO_DO_DIA.inicial) + TETO_DO_DIA.passo)

interface Plano {
  hoje: number
  intervalo: Limites
  /** How many leads get the template's text, and how many active variations it has. */
  doMolde: number
  variacoes: number
}

export interface Risco {
  nivel: 'baixo' | 'moderado' | 'alto'
  motivos: string[]
}

export function nivelDeRisco({ hoje, intervalo, doMolde, variacoes }: Plano): Risco {
  const iguais = Math.ceil(doMolde / Math.max(1, variacoes))
  const sinais: [pontos: number, motivo: string][] = [
    hoje > 120 ? [2, 'mais de 120 mensagens num dia só'] : [hoje > 60 ? 1 : 0, 'volume alto para um dia'],
    [intervalo.min <= MENOR_INTERVALO ? 1 : 0, 'intervalo no mínimo permitido'],
    [iguais > 40 ? 3 : iguais > 15 ? 1 : 0, `${iguais} pessoas recebendo o mesmo texto`],
  ]
  const pesam = sinais.filter(([pontos]) => pontos > 0)
  const total = pesam.reduce((soma, [pontos]) => soma + pontos, 0)
  return {
    nivel: total >= 3 ? 'alto' : total >= 1 ? 'moderado' : 'baixo',
    motivos: pesam.map(([, motivo]) => motivo),
  }
}
