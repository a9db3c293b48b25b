// Tells the person which of the things the application needs this machine has, and what stops working without each.
import { basename, join } from 'node:path'
import { app, session } from 'electron'
import type { Navegador } from '../../../shared/ajustes'
import type { AchadoDaMaquina, DiagnosticoDaMaquina } from '../../../shared/registros/aplicacao'
import { pastaDeDados } from '../../base/disco/dados'
import { encryptionAvailability } from '../../base/security/secrets'
import { navegadoresInstalados } from '../ajustes/navegadores'
import { findGit } from './git'
import { findNodeRuntime } from './node'

/** Systems that open an installed application at login when it asks for that. */
const SISTEMAS: Partial<Record<NodeJS.Platform, string>> = { win32: 'Windows', darwin: 'macOS' }

export interface AgenteDaMaquina {
  /** Null when the agent's program is missing. */
  executavel: string | null
  /** Where the agent keeps its configuration and its conversations. */
  pasta: string
}

/** What shows the windows: Electron, or the installed Chromium that stands in for it and names itself to websites alone. */
function casca(): string {
  const { electron } = process.versions
  if (electron) return `Electron ${electron}`
  const [, chromium] = /Chrome\/(\d+)/.exec(session.defaultSession.getUserAgent()) ?? []
  return chromium ? `Chromium ${chromium}` : ''
}

export async function estadoDaMaquina(
  navegador: Navegador,
  agente: AgenteDaMaquina,
): Promise<DiagnosticoDaMaquina> {
  const [git, node, navegadores] = await Promise.all([findGit(), findNodeRuntime(), navegadoresInstalados()])
  const achados: AchadoDaMaquina[] = [
    {
      nome: 'Claude Code',
      ok: agente.executavel !== null,
      semEle: 'o agente não roda: nenhum turno acontece',
      detalhe: agente.executavel ? basename(agente.executavel) : '',
    },
    {
      nome: 'git',
      ok: git !== null,
      semEle: 'os checkpoints por turno ficam desligados, e não há como voltar',
      detalhe: git ?? '',
    },
    {
      nome: 'Node',
      ok: node !== null,
      semEle: 'servidor MCP em pacote npm não sobe',
      detalhe: node?.nodePath ?? '',
    },
    {
      nome: 'cofre do sistema',
      ok: encryptionAvailability().ok,
      semEle: 'a chave de API não é guardada: some ao fechar o app',
      detalhe: '',
    },
    {
      nome: 'navegador escolhido',
      ok: navegador === '' || navegadores.includes(navegador),
      semEle: 'os links voltam a abrir no navegador padrão do sistema',
      detalhe: navegador || 'padrão do sistema',
    },
  ]
  return {
    versao: app.getVersion(),
    casca: casca(),
    node: process.versions.node,
    pastaDeDados: pastaDeDados(),
    achados,
    navegadores,
    abreCom: (app.isPackaged && SISTEMAS[process.platform]) || null,
    transcritos: join(agente.pasta, 'projects'),
  }
}
