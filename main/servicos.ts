// The stores that live as long as the application, and the record through which the request handlers reach them.
import { homedir } from 'node:os'
import { app } from 'electron'
import { RuntimeRegistry } from './agente/runtimes'
import { atual, ler } from './ajustes/ajustes'
import { aplicarPreferencias } from './ajustes/preferencias'
import { CHAVE_DO_CLAUDE } from './conta/credencial'
import { SondaDeUso } from './conta/sonda'
import { emDados, usarPastaDeDados } from './disco/dados'
import { Edicoes } from './editor/edicoes'
import type { GitDeps } from './git/git'
import type { HandlerDeps } from './handlers/deps'
import { mainWindow } from './janela'
import type { Registro } from './ledger/registro'
import { findGit } from './maquina/git'
import { ensurePreview, preview } from './preview/vista'
import { ProjectManifest } from './projetos/manifesto'
import { SecretStore } from './security/secrets'
import { LayoutStore } from './tema/layout'
import { ThemeController } from './tema/tema'
import { ensureFerramenta, ferramenta } from './vistas/ferramenta'
import { seguirZoom } from './vistas/sobreposta'

/** The window waits for this, so it reads only what the window needs. */
export async function prepararServicos(registro: Registro): Promise<HandlerDeps> {
  usarPastaDeDados(app.getPath('userData'))
  const secrets = new SecretStore(SecretStore.defaultFile())
  const theme = new ThemeController(emDados('tema'))
  const layout = new LayoutStore(emDados('layout'))
  const manifest = new ProjectManifest(emDados('sites'), homedir())
  await Promise.all([secrets.load(), manifest.load(), theme.load(), layout.load(), ler()])
  aplicarPreferencias(atual(), null)

  let achado: Promise<GitDeps | null> | undefined
  const git = () => (achado ??= procurarGit(registro))
  const runtimes = new RuntimeRegistry()
  return {
    manifest,
    secrets,
    theme,
    layout,
    runtimes,
    sonda: new SondaDeUso(() => secrets.get(CHAVE_DO_CLAUDE)),
    git,
    edicoes: new Edicoes(git, id => runtimes.get(id)?.trabalhando ?? false),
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

async function procurarGit(registro: Registro): Promise<GitDeps | null> {
  const gitPath = await findGit()
  if (!gitPath) registro.semGit()
  return gitPath ? { gitPath } : null
}
