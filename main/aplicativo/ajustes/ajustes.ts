// The person's machine-wide choices. They are read from disk once; from then on every part of the application reads
// them from memory, as often as it likes.
import {
  INSTRUCAO_PADRAO,
  MAX_INSTRUCAO_CONTEXTO,
  MAX_INSTRUCOES,
  MAX_MODELO_PADRAO,
  ZOOM_MAX,
  ZOOM_MIN,
  ZOOM_PADRAO,
} from '../../../shared/ajustes'
import { FEATURES, padroesDasFeatures } from '../../../shared/features'
import type { Ajustes } from '../../../shared/registros/aplicacao'
import { emDados, porPasta } from '../../base/disco/dados'
import { Arquivo, json } from '../../base/disco/disco'
import { Lembrado } from '../../base/disco/lembrado'
import { ehNavegador } from './navegadores'

const VERSAO_DO_ARQUIVO = 1

export const PADRAO: Readonly<Ajustes> = {
  memoriaCompartilhada: false,
  instrucaoContexto: INSTRUCAO_PADRAO,
  features: padroesDasFeatures(),
  instrucoesPermanentes: '',
  avisarFimDoTurno: true,
  abrirComOSistema: false,
  zoom: ZOOM_PADRAO,
  modeloPadrao: '',
  navegador: '',
  mostrarCusto: true,
  sessaoAberta: false,
}

/** Any of the settings, and any of the feature switches. */
export type MudancaDeAjustes = Partial<Omit<Ajustes, 'features'>> & {
  features?: Partial<Ajustes['features']>
}

export const limparZoom = (v: unknown) =>
  Number.isFinite(v) ? Math.min(Math.max(Math.round(Number(v)), ZOOM_MIN), ZOOM_MAX) : ZOOM_PADRAO

const logico = (v: unknown, anterior: boolean) => (typeof v === 'boolean' ? v : anterior)

const aparado = (v: unknown, anterior: string, max: number) =>
  typeof v === 'string' ? v.trim().slice(0, max) : anterior

/** Clearing the instruction brings the default back. */
function lerInstrucao(v: unknown, anterior: string): string {
  if (typeof v !== 'string') return anterior
  return v.trim() ? v.slice(0, MAX_INSTRUCAO_CONTEXTO) : INSTRUCAO_PADRAO
}

export function lerFeatures(v: unknown, anterior: Ajustes['features']): Ajustes['features'] {
  const lidas = Object(v)
  return Object.fromEntries(
    FEATURES.map(({ id }) => [id, logico(lidas[id], anterior[id])]),
  ) as Ajustes['features']
}

/** The settings after a change, which may come from a page or from a file: what makes no sense keeps its value. */
export function normalizar(mudanca: unknown, anterior: Readonly<Ajustes>): Ajustes {
  const m: Partial<Record<keyof Ajustes, unknown>> = Object(mudanca)
  return {
    memoriaCompartilhada: logico(m.memoriaCompartilhada, anterior.memoriaCompartilhada),
    instrucaoContexto: lerInstrucao(m.instrucaoContexto, anterior.instrucaoContexto),
    features: lerFeatures(m.features, anterior.features),
    instrucoesPermanentes: aparado(m.instrucoesPermanentes, anterior.instrucoesPermanentes, MAX_INSTRUCOES),
    avisarFimDoTurno: logico(m.avisarFimDoTurno, anterior.avisarFimDoTurno),
    abrirComOSistema: logico(m.abrirComOSistema, anterior.abrirComOSistema),
    zoom: m.zoom === undefined ? anterior.zoom : limparZoom(m.zoom),
    modeloPadrao: aparado(m.modeloPadrao, anterior.modeloPadrao, MAX_MODELO_PADRAO),
    navegador: ehNavegador(m.navegador) ? m.navegador : anterior.navegador,
    mostrarCusto: logico(m.mostrarCusto, anterior.mostrarCusto),
    sessaoAberta: logico(m.sessaoAberta, anterior.sessaoAberta),
  }
}

const FORMATO = json<Ajustes>(lido => normalizar(lido, PADRAO), {
  embrulhar: ajustes => ({ versao: VERSAO_DO_ARQUIVO, ...ajustes }),
})

const ajustes = porPasta(
  () =>
    new Lembrado(PADRAO, new Arquivo(emDados('ajustes'), FORMATO, { privado: true, copiaAnterior: true })),
)

export const ler = (): Promise<Ajustes> => ajustes().lerUmaVez()

/** The settings at once, for who can't wait: the defaults until they have been read. */
export const atual = (): Ajustes => ajustes().atual

export const gravar = (mudanca: MudancaDeAjustes): Promise<Ajustes> =>
  ajustes().mudar(atuais => normalizar(mudanca, atuais))
