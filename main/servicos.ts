// All that works behind the window: the stores that live as long as the application, and the handlers through which the page
// reaches them.
import { homedir } from 'node:os'
import type { BrowserWindow } from 'electron'
import { SEGREDO } from '../shared/segredos'
import { aplicarPreferencias } from './aplicativo/ajustes/aplicar'
import { SondaDeUso } from './aplicativo/conta/sondaDeUso'
import { mainWindow } from './aplicativo/janela/janela'
import type { LayoutStore } from './aplicativo/janela/layout'
import type { ThemeController } from './aplicativo/janela/tema'
import type { LedgerDoAplicativo } from './aplicativo/ledger/doAplicativo'
import { findGit } from './aplicativo/maquina/git'
import { ensureFerramenta, ferramenta } from './aplicativo/vistas/ferramenta'
import { seguirZoom } from './aplicativo/vistas/sobreposta'
import { emDados } from './base/disco/dados'
import type { GitDeps } from './base/git/checkpoints'
import { encerrarOrfaos } from './base/processos/orfaos'
import { SecretStore } from './base/security/secrets'
import { RuntimeRegistry } from './claude/agente/runtimes'
import type { HandlerDeps } from './handlers/deps'
import { registerHandlers } from './handlers/handlers'
import { desfazerInterrompidos } from './site/oficial/passo'
import { entregarEdicao, projetoDoPreview } from './site/preview/edicao'
import { installEdicaoBridge, installInspectorBridge } from './site/preview/ouvirPagina'
import { ensurePreview, preview } from './site/preview/vista'
import { ProjectManifest } from './site/projetos/listaDeSites'
import { limparInacabados } from './site/projetos/nascendo'
import { Sites } from './site/sites'

export interface Servicos {
  /** What the first screen can do without. */
  arrumar(): Promise<void>
  /** Hands over what is still unsaved in a window that closes; null when there is nothing. */
  entregar(janela: BrowserWindow): Promise<void> | null
  encerrar(): Promise<void>
}

/** The page waits for this, so it reads only what the first screen needs. */
export async function prepararServicos(
  ledger: LedgerDoAplicativo,
  theme: ThemeController,
  layout: LayoutStore,
): Promise<Servicos> {
  const secrets = new SecretStore(SecretStore.defaultFile())
  const manifest = new ProjectManifest(emDados('sites'), homedir())
  await Promise.all([secrets.load(), manifest.load()])

  let achado: Promise<GitDeps | null> | undefined
  const git = () => (achado ??= procurarGit(ledger))
  const runtimes = new RuntimeRegistry()
  const sites = new Sites(manifest, git, id => runtimes.get(id)?.trabalhando ?? false)
  const deps: HandlerDeps = {
    manifest,
    secrets,
    theme,
    layout,
    runtimes,
    sonda: new SondaDeUso(() => secrets.get(SEGREDO.claude)),
    git,
    sites,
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
  registerHandlers(deps)
  installInspectorBridge(deps, ledger.taint)
  installEdicaoBridge(deps)
  return {
    arrumar: async () => {
      await Promise.all([
        git(),
        encerrarOrfaos(),
        desfazerInterrompidos(manifest.registros()),
        limparInacabados(pasta => manifest.temDono(pasta)),
      ])
    },
    entregar: janela => (projetoDoPreview() ? entregarEdicao(janela, preview()) : null),
    encerrar: async () => {
      // An agent that is cut short still notes what its turn has cost. What was changed by hand while it worked
      // gets into the history only once it has ended, hence the second time.
      await Promise.all([sites.fecharTodos(), runtimes.disposeAll()])
      await sites.fecharTodos()
    },
  }
}

async function procurarGit(ledger: LedgerDoAplicativo): Promise<GitDeps | null> {
  const gitPath = await findGit()
  if (!gitPath) ledger.semGit()
  return gitPath ? { gitPath } : null
}
