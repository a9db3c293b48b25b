// The stores that live as long as the application, and the record through which the request handlers reach them.
import { homedir } from 'node:os'
import { app } from 'electron'
import { SEGREDO } from '../shared/segredos'
import { atual, ler } from './aplicativo/ajustes/ajustes'
import { aplicarPreferencias } from './aplicativo/ajustes/aplicar'
import { SondaDeUso } from './aplicativo/conta/sondaDeUso'
import { mainWindow } from './aplicativo/janela/janela'
import { LayoutStore } from './aplicativo/janela/layout'
import { ThemeController } from './aplicativo/janela/tema'
import type { LedgerDoAplicativo } from './aplicativo/ledger/doAplicativo'
import { findGit } from './aplicativo/maquina/git'
import { ensureFerramenta, ferramenta } from './aplicativo/vistas/ferramenta'
import { seguirZoom } from './aplicativo/vistas/sobreposta'
import { emDados, usarPastaDeDados } from './base/disco/dados'
import type { GitDeps } from './base/git/checkpoints'
import { SecretStore } from './base/security/secrets'
import { RuntimeRegistry } from './claude/agente/runtimes'
import type { HandlerDeps } from './handlers/deps'
import { ensurePreview, preview } from './site/preview/vista'
import { ProjectManifest } from './site/projetos/listaDeSites'
import { Sites } from './site/sites'

/** Opens the stores. The window waits for this, so it reads only what the window needs. */
export async function prepararServicos(ledger: LedgerDoAplicativo): Promise<HandlerDeps> {
  usarPastaDeDados(app.getPath('userData'))
  const secrets = new SecretStore(SecretStore.defaultFile())
  const theme = new ThemeController(emDados('tema'))
  const layout = new LayoutStore(emDados('layout'))
  const manifest = new ProjectManifest(emDados('sites'), homedir())
  await Promise.all([secrets.load(), manifest.load(), theme.load(), layout.load(), ler()])
  aplicarPreferencias(atual(), null)

  let achado: Promise<GitDeps | null> | undefined
  const git = () => (achado ??= procurarGit(ledger))
  const runtimes = new RuntimeRegistry()
  return {
    manifest,
    secrets,
    theme,
    layout,
    runtimes,
    sonda: new SondaDeUso(() => secrets.get(SEGREDO.claude)),
    git,
    sites: new Sites(manifest, git, id => runtimes.get(id)?.trabalhando ?? false),
    mainWindow,
    preview,
    ensurePreview,
    ferramenta,
    ensureFerramenta,
    aplicarPreferencias: ajustes => {
      aplicarPreferencias(ajustes, mainWindow())
      seguirZoom()
    },
  }
}

async function procurarGit(ledger: LedgerDoAplicativo): Promise<GitDeps | null> {
  const gitPath = await findGit()
  if (!gitPath) ledger.semGit()
  return gitPath ? { gitPath } : null
}
