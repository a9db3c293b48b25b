import type { BrowserWindow } from 'electron'
import type { Ajustes } from '../../shared/registros/aplicacao'
import type { SondaDeUso } from '../aplicativo/conta/sondaDeUso'
import type { LayoutStore } from '../aplicativo/janela/layout'
import type { ThemeController } from '../aplicativo/janela/tema'
import type { Ferramenta } from '../aplicativo/vistas/ferramenta'
import type { GitDeps } from '../base/git/checkpoints'
import type { SecretStore } from '../base/security/secrets'
import type { RuntimeRegistry } from '../claude/agente/runtimes'
import type { Preview } from '../site/preview/preview'
import type { ListaDeSites } from '../site/projetos/listaDeSites'
import type { Sites } from '../site/sites'

/** What start-up made, for every group of handlers. */
export interface HandlerDeps {
  /** Which sites there are. */
  manifest: ListaDeSites
  /** The way to the sites' files. */
  sites: Sites
  secrets: SecretStore
  theme: ThemeController
  layout: LayoutStore
  runtimes: RuntimeRegistry
  /** Asks how much of the plan is used up, when no site's agent can tell. */
  sonda: SondaDeUso
  /** Git on this machine, looked for once; null when there is none. */
  git: () => Promise<GitDeps | null>
  mainWindow: () => BrowserWindow | null
  preview: () => Preview | null
  /** The site preview over the main window, made on first use; fails without a window. */
  ensurePreview: () => Preview
  ferramenta: () => Ferramenta | null
  /** The view for pages from outside, made on first use; fails without a window. */
  ensureFerramenta: () => Ferramenta
  aplicarPreferencias: (ajustes: Ajustes) => void
}
