import type { BrowserWindow } from 'electron'
import type { Ajustes } from '../../shared/registros/aplicacao'
import type { RuntimeRegistry } from '../agente/runtimes'
import type { SondaDeUso } from '../conta/sonda'
import type { Edicoes } from '../editor/edicoes'
import type { GitDeps } from '../git/git'
import type { Preview } from '../preview/preview'
import type { ProjectManifest } from '../projetos/manifesto'
import type { SecretStore } from '../security/secrets'
import type { LayoutStore } from '../tema/layout'
import type { ThemeController } from '../tema/tema'
import type { Ferramenta } from '../vistas/ferramenta'

/** What start-up made, for every group of handlers. */
export interface HandlerDeps {
  manifest: ProjectManifest
  secrets: SecretStore
  theme: ThemeController
  layout: LayoutStore
  runtimes: RuntimeRegistry
  /** How much of the plan is used up, when no site's agent can tell. */
  sonda: SondaDeUso
  /** Looked for once; null when this machine has none. */
  git: () => Promise<GitDeps | null>
  /** What the person changes in the sites by hand. */
  edicoes: Edicoes
  mainWindow: () => BrowserWindow | null
  preview: () => Preview | null
  /** The site preview over the main window, made on first use; fails without a window. */
  ensurePreview: () => Preview
  ferramenta: () => Ferramenta | null
  /** The same for pages of the outside. */
  ensureFerramenta: () => Ferramenta
  aplicarPreferencias: (ajustes: Ajustes) => void
}
