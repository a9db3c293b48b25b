/*
 * Reads and changes the settings kept with each site, and brings a running agent into line with
 * them. A read adds whether the site lacks both a build and finished pages. A change is merged
 * into the stored settings first, and the values before and after then decide what happens to the
 * agent.
 */
import type { Atendentes } from '../../shared/contrato'
import { forcaValida } from '../../shared/forca'
import { modeloDaMaquina, modeloValido } from '../../shared/modelos'
import type { ProjectSettings } from '../../shared/registros/sites'
import { atual } from '../aplicativo/ajustes/ajustes'
import { lerPacote, temBuild } from '../site/projetos/pacote'
import { lerSettings, mudarSettings } from '../site/projetos/settings'
import { paginasProntas } from '../site/servidor/exame'
import type { HandlerDeps } from './deps'

/**
 * Read at each call, so a new default model counts without a restart.
 */
const modeloPadrao = () => modeloDaMaquina(atual().modeloPadrao)

export const settings = ({ sites, runtimes }: HandlerDeps) =>
  ({
    SETTINGS_GET: ({ projectId }) =>
      sites.olhar(projectId, async site => {
        const [settings, pacote] = await Promise.all([
          lerSettings(site.realRoot, modeloPadrao()),
          lerPacote(site.realRoot),
        ])
        // The pages are examined only when the package has no build. Otherwise semBuild is left
        // out of the answer, not sent as false.
        const semBuild = !temBuild(pacote) && !(await paginasProntas(site))
        return { ...settings, ...(semBuild && { semBuild }) }
      }),

    // Unknown models and strength levels change nothing.
    SETTINGS_SET: async ({ projectId, model, forca, budgetUsd }) => {
      // Filled in by mudar with the very settings being replaced, so the comparison below doesn't
      // rest on a separate, older read.
      let antes!: ProjectSettings
      const mudar = (atuais: ProjectSettings) => {
        antes = atuais
        return {
          ...atuais,
          ...(model !== undefined && modeloValido(model) && { model }),
          ...(forca !== undefined && forcaValida(forca) && { forca }),
          ...(budgetUsd !== undefined && { budgetUsd }),
        }
      }
      const novos = await sites.olhar(projectId, ({ realRoot }) =>
        mudarSettings(realRoot, modeloPadrao(), mudar),
      )
      // An agent is given its tools and its cap when it starts; only the model can change under way.
      if (novos.budgetUsd !== antes.budgetUsd || novos.forca !== antes.forca)
        await runtimes.dispose(projectId)
      else if (novos.model !== antes.model) await runtimes.get(projectId)?.trocarModelo(novos.model)
      return novos
    },
  }) satisfies Partial<Atendentes>
