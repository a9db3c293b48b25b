// How the agent works on one site: its model, its strength, and how much it may cost. The file lies in the essentials
// folder, so it travels with the site and is never published.
import { join } from 'node:path'
import { FORCA_PADRAO, forcaValida } from '../../../shared/forca'
import { MODELO_PADRAO, type ModeloId, modeloDaMaquina, modeloValido } from '../../../shared/modelos'
import type { ProjectSettings } from '../../../shared/registros/sites'
import { atual } from '../../aplicativo/ajustes/ajustes'
import { Arquivo, json } from '../../base/disco/disco'
import { essenciaisDaCopia } from './pastas'

const ehNumero = (valor: unknown): valor is number => Number.isFinite(valor)

/** Each field that makes no sense gets its default: one bad field never costs the others. */
function limpar(lido: unknown, padrao: ModeloId): ProjectSettings {
  const { model, forca, budgetUsd, gastoUsd }: Partial<Record<keyof ProjectSettings, unknown>> = Object(lido)
  return {
    model: modeloValido(model) ? model : padrao,
    forca: forcaValida(forca) ? forca : FORCA_PADRAO,
    budgetUsd: ehNumero(budgetUsd) && budgetUsd > 0 ? budgetUsd : null,
    gastoUsd: ehNumero(gastoUsd) && gastoUsd > 0 ? gastoUsd : 0,
  }
}

const arquivoDe = (realRoot: string, padrao: ModeloId = MODELO_PADRAO) =>
  new Arquivo(
    join(essenciaisDaCopia(realRoot), 'settings.json'),
    json(lido => limpar(lido, padrao), { fim: '\n' }),
    { copiaAnterior: true },
  )

/** `padrao` is the model of a site that hasn't chosen one. */
export const lerSettings = (realRoot: string, padrao?: ModeloId): Promise<ProjectSettings> =>
  arquivoDe(realRoot, padrao).ler()

/** Reads, changes and writes as one step: the page's changes and the agent's spending meet in the same file. */
export const mudarSettings = (
  realRoot: string,
  padrao: ModeloId,
  muda: (atuais: ProjectSettings) => ProjectSettings,
): Promise<ProjectSettings> => arquivoDe(realRoot, padrao).mudar(muda)

/** Adds what a turn has cost. */
export const somarGasto = (realRoot: string, usd: number): Promise<ProjectSettings> =>
  mudarSettings(realRoot, modeloDaMaquina(atual().modeloPadrao), settings => ({
    ...settings,
    gastoUsd: settings.gastoUsd + (ehNumero(usd) ? Math.max(0, usd) : 0),
  }))

/** What may still be spent; null without a cap. */
export const restante = ({ budgetUsd, gastoUsd }: ProjectSettings): number | null =>
  budgetUsd === null ? null : Math.max(0, budgetUsd - gastoUsd)
