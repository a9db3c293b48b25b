// The stores that live as long as the application, and the record through which the request handlers reach them.
import { homedir } from 'node:os'
import { join } from 'node:path'
import { app } from 'electron'
import { RuntimeRegistry } from './agente/runtimes'
import { ler, usarArquivoDeAjustes } from './ajustes/ajustes'
import { aplicarPreferencias } from './ajustes/preferencias'
import { usarArquivoDeAtivas } from './conexoes/ativas'
import { CHAVE_DO_CLAUDE } from './conta/credencial'
import { SondaDeUso } from './conta/sonda'
import { usarRaizDasConversas } from './conversas/conversas'
import { Edicoes } from './editor/edicoes'
import type { GitDeps } from './git/git'
import type { HandlerDeps } from './handlers/deps'
import { mainWindow } from './janela'
import type { Registro } from './ledger/registro'
import { findGit } from './maquina/git'
import { ensureFerramenta, ensurePreview, ferramenta, preview } from './preview/vista'
import { usarArquivoDeProcessos } from './processos/orfaos'
import { usarRaizDeLogos } from './projetos/logos'
import { ProjectManifest } from './projetos/manifesto'
import { usarRaizDeCopias } from './projetos/pastas'
import { SecretStore } from './security/secrets'
import { usarRaizDeSkills } from './skills/ativas'
import { LayoutStore } from './tema/layout'
import { ThemeController } from './tema/tema'
import { usarRaizDoLivro } from './uso/livro'
import { seguirZoom } from './vistas/sobreposta'

/** The window waits for this, so it reads only what the window needs. */
export async function prepararServicos(registro: Registro): Promise<HandlerDeps> {
  const arquivo = (nome: string) => join(app.getPath('userData'), nome)
  const secrets = new SecretStore(SecretStore.defaultFile())
  const theme = new ThemeController(arquivo('prefs.json'))
  const layout = new LayoutStore(arquivo('layout.json'))
  const manifest = new ProjectManifest(arquivo('projects.json'), homedir())
  await Promise.all([secrets.load(), manifest.load(), theme.load(), layout.load()])

  usarRaizDeLogos(arquivo('logos'))
  usarRaizDeCopias(arquivo('projetos'))
  usarRaizDoLivro(arquivo('uso'))
  usarRaizDasConversas(arquivo('historico'))
  usarRaizDeSkills(arquivo('skills'))
  usarArquivoDeAtivas(arquivo('conexoes-ativas.json'))
  usarArquivoDeProcessos(arquivo('processos.json'))
  usarArquivoDeAjustes(arquivo('ajustes.json'))
  aplicarPreferencias(await ler(), null)

  let achado: Promise<GitDeps | null> | undefined
  const git = () => (achado ??= procurarGit(registro))
  const runtimes = new RuntimeRegistry()
  return {
    manifest,
    secrets,
    theme,
    layout,
    runtimes,
    sonda: new SondaDeUso(() => secrets.get(CHAVE_DO_CLAUDE), app.getPath('userData')),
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
