// The Claude account that is signed in on this machine. Its files belong to the agent's own program: they are looked
// at here and never changed.
import { stat } from 'node:fs/promises'
import { homedir } from 'node:os'
import { dirname, join } from 'node:path'
import { texto } from '../../../shared/leitores'
import type { ContaLocal, DiagnosticoDaConta } from '../../../shared/registros/conta'
import { ehPasta, existe } from '../../base/disco/caminhos'
import { Arquivo, json } from '../../base/disco/disco'
import { agentEnv } from '../../base/processos/env'
import { runSafe } from '../../base/processos/processos'
import { acharClaude } from '../maquina/claude'
import { comandoDeLogin } from './login'

/** Where the agent's program keeps its configuration and its login. */
export const claudeConfigDir = (env: NodeJS.ProcessEnv = process.env): string =>
  env.CLAUDE_CONFIG_DIR || join(homedir(), '.claude')

/** Whether somebody is signed in with a subscription. */
export async function detectLocalSubscription(): Promise<boolean> {
  const arquivo = join(claudeConfigDir(), '.credentials.json')
  if ((await existe(arquivo)) && !(await soDeConectores(arquivo))) return true
  // macOS keeps the login in its keychain, where only the agent's program may look.
  return process.platform === 'darwin' && entrouNoClaude()
}

/** Whether the file holds nothing but the logins of connectors, which are there whoever is signed in. */
async function soDeConectores(arquivo: string): Promise<boolean> {
  const [guardado, outro] = Object.keys(await new Arquivo(arquivo, json(Object)).ler())
  return guardado === 'mcpOAuth' && !outro
}

/** How long a login that was found is believed; a missing one isn't, as the person may be signing in right now. */
const VALE_MS = 60_000
let resposta = Promise.resolve(false)
let valeAte = 0

function entrouNoClaude(): Promise<boolean> {
  if (Date.now() >= valeAte) {
    valeAte = Number.POSITIVE_INFINITY // Nobody else asks until there is an answer.
    resposta = perguntarAoClaude()
    void resposta.then(entrou => (valeAte = entrou ? Date.now() + VALE_MS : 0))
  }
  return resposta
}

async function perguntarAoClaude(): Promise<boolean> {
  const command = acharClaude()
  if (!command) return false
  const { code } = await runSafe({
    command,
    args: ['auth', 'status'],
    cwd: dirname(command),
    env: agentEnv(null), // A key in the environment would count as a login.
    timeoutMs: 30_000,
  })
  return code === 0
}

/** The files that may name the account, the one that the agent's program itself uses first. */
function arquivosDaConta(): [propria: string, outra: string] {
  const pasta = claudeConfigDir()
  const dentro = join(pasta, '.claude.json')
  const aoLado = join(dirname(pasta), '.claude.json')
  return process.env.CLAUDE_CONFIG_DIR ? [dentro, aoLado] : [aoLado, dentro]
}

export async function diagnosticarConta(): Promise<DiagnosticoDaConta> {
  const pasta = claudeConfigDir()
  const [pastaExiste, credencialExiste, configExiste] = await Promise.all([
    ehPasta(pasta),
    detectLocalSubscription(),
    existe(arquivosDaConta()[0]),
  ])
  const claude = acharClaude()
  const comando = claude && comandoDeLogin(claude)
  return { pasta, pastaExiste, credencialExiste, configExiste, comandoDeLogin: comando }
}

/** A larger file isn't read: the agent's program also keeps a history in there, which may have grown without end. */
const TETO_CONFIG = 4 * 1024 * 1024

export async function contaLocal(): Promise<ContaLocal | null> {
  for (const caminho of arquivosDaConta()) {
    const { size } = await stat(caminho).catch(() => ({ size: 0 }))
    const conta = size <= TETO_CONFIG && (await new Arquivo(caminho, json(lerConta)).ler())
    if (conta) return conta
  }
  return null
}

function lerConta(lido: unknown): ContaLocal | null {
  const conta = Object(Object(lido).oauthAccount)
  const email = texto(conta.emailAddress) ?? ''
  const nome = texto(conta.displayName) || email.replace(/@.*/s, '')
  if (!nome && !email) return null
  return {
    nome,
    email,
    organizacao: texto(conta.organizationName) ?? null,
    plano: texto(conta.seatTier) ?? texto(conta.billingType) ?? null,
  }
}
