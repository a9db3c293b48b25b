import type { BrowserWindow } from 'electron'
import type { Ajustes } from '../../shared/registros/aplicacao'
import type { GitDeps } from '../git/git'
import type { SecretStore } from '../security/secrets'
import type { LayoutStore } from '../tema/layout'
import type { ThemeController } from '../tema/tema'

/** What start-up made, for every group of handlers. */
export interface HandlerDeps {
  secrets: SecretStore
  theme: ThemeController
  layout: LayoutStore
  /** Looked for once; null when this machine has none. */
  git: () => Promise<GitDeps | null>
  mainWindow: () => BrowserWindow | null
  aplicarPreferencias: (ajustes: Ajustes) => void
}
