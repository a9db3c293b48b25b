import type { Atendentes } from '../../shared/contrato'
import { forcaValida } from '../../shared/forca'
import { modeloDaMaquina, modeloValido } from '../../shared/modelos'
import { atual } from '../ajustes/ajustes'
import { lerSettings, mudarSettings } from '../projetos/settings'
import type { HandlerDeps } from './deps'

const modeloPadrao = () => modeloDaMaquina(atual().modeloPadrao)

export const settings = ({ manifest }: HandlerDeps) =>
  ({
    SETTINGS_GET: async ({ projectId }) =>
      lerSettings((await manifest.verify(projectId)).realRoot, modeloPadrao()),

    // Unknown models and strength levels change nothing.
    SETTINGS_SET: async ({ projectId, model, forca, budgetUsd }) => {
      const { realRoot } = await manifest.verify(projectId)
      return mudarSettings(realRoot, modeloPadrao(), atuais => ({
        ...atuais,
        ...(model !== undefined && modeloValido(model) && { model }),
        ...(forca !== undefined && forcaValida(forca) && { forca }),
        ...(budgetUsd !== undefined && { budgetUsd }),
      }))
    },
  }) satisfies Partial<Atendentes>
