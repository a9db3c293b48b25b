// The stores that live as long as the application, and the record through which the request handlers reach them.
import { join } from 'node:path'
import { app } from 'electron'
import { ler, usarArquivoDeAjustes } from './ajustes/ajustes'
import { aplicarPreferencias } from './ajustes/preferencias'
import { findGit, type GitDeps } from './git/git'
import type { HandlerDeps } from './handlers/deps'
import { mainWindow } from './janela'
import type { Registro } from './registro'
import { SecretStore } from './security/secrets'
import { LayoutStore } from './tema/layout'
import { ThemeController } from './tema/tema'

/** The window waits for this, so it reads only what the window needs. */
export async function prepararServicos(registro: Registro): Promise<HandlerDeps> {
  const arquivo = (nome: string) => join(app.getPath('userData'), nome)
  const secrets = new SecretStore(SecretStore.defaultFile())
  const theme = new ThemeController(arquivo('prefs.json'))
  const layout = new LayoutStore(arquivo('layout.json'))
  await secrets.load()
  await theme.load()
  await layout.load()

  usarArquivoDeAjustes(arquivo('ajustes.json'))
  aplicarPreferencias(await ler(), null)

  let git: Promise<GitDeps | null> | undefined
  return {
    secrets,
    theme,
    layout,
    git: () => (git ??= procurarGit(registro)),
    mainWindow,
    aplicarPreferencias: ajustes => aplicarPreferencias(ajustes, mainWindow()),
  }
}

async function procurarGit(registro: Registro): Promise<GitDeps | null> {
  const gitPath = await findGit()
  if (!gitPath) registro.semGit()
  return gitPath ? { gitPath } : null
}
