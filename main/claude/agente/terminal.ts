// A command that the person types themselves. It has to be approved like one of the agent's, with all of it in sight: so
// nobody who talks the person into pasting a command gets around that.
import { randomUUID } from 'node:crypto'
import { stripVTControlCharacters } from 'node:util'
import type { Resposta } from '../../../shared/contrato'
import { findNodeRuntime } from '../../aplicativo/maquina/node'
import { siteEnv } from '../../base/processos/env'
import { runSafe } from '../../base/processos/processos'
import { doSistema } from '../../base/processos/windows'
import { anotarComando } from '../../site/projetos/mudancas'
import type { ProjectRecord } from '../../site/projetos/projeto'
import { montarAprovacao } from './permissao/aprovacoes'
import { flagCommand } from './permissao/comandos'
import type { ProjectRuntime } from './runtime'

const PRAZO_MS = 120_000
const MAX_SAIDA = 8_000

/** Runs it in the site's folder once the person has said yes. */
export async function rodarNoTerminal(
  { realRoot }: ProjectRecord,
  { aprovacoes, ledger }: Pick<ProjectRuntime, 'aprovacoes' | 'ledger'>,
  command: string,
): Promise<Resposta<'TERMINAL_RODAR'>> {
  const decisao = { verdict: 'ask', ruleId: 'terminal.usuario', reason: command } as const
  const aprovacao = montarAprovacao({ name: 'Bash', input: { command } }, decisao)
  const resposta = await aprovacoes.create(`term-${randomUUID()}`, aprovacao)
  if (resposta.kind !== 'allow') return { ok: false, saida: 'cancelado' }

  const env = siteEnv((await findNodeRuntime())?.nodePath)
  // Windows' own programs write accents in UTF-8 only after this "chcp".
  const emUtf8 = `${doSistema('chcp.com', env)} 65001 >nul & ${command}`
  const shell =
    process.platform === 'win32'
      ? { command: doSistema('cmd.exe', env), args: ['/d', '/s', '/c', emUtf8] }
      : { command: '/bin/sh', args: ['-c', command] }
  const acabou = anotarComando(realRoot)
  const { code, stdout, stderr, timedOut } = await runSafe({
    ...shell,
    cwd: realRoot,
    env,
    timeoutMs: PRAZO_MS,
    ultimos: MAX_SAIDA,
  }).finally(acabou)
  ledger.append({ verb: 'rodou', target: command, severity: 'warn', flags: flagCommand(command) })
  const fim = timedOut ? '\n[encerrado: passou de 120 segundos]' : ''
  return { ok: code === 0, saida: stripVTControlCharacters(stdout + stderr + fim).slice(-MAX_SAIDA) }
}
