// npm at work in a site, for its preview as for its host. Two installs at once would take away each other's files, and so
// would two builds: the second waits for the first.
import { join } from 'node:path'
import { stripVTControlCharacters } from 'node:util'
import { cortar } from '../../../shared/letras'
import { type NodeRuntime, SEM_REDE } from '../../aplicativo/maquina/node'
import { naFila } from '../../base/disco/disco'
import { npmEnv, siteEnv } from '../../base/processos/env'
import { type RunSafeOptions, runSafe } from '../../base/processos/processos'
import { cercar, recusas } from './cerca'
import { garantirPacotes } from './instalacao'

const PRAZO_DA_INSTALACAO_MS = 300_000
const MAX_ERRO = 1_500

export interface Oficina {
  realRoot: string
  node: NodeRuntime
  log: (texto: string) => void
  /** Ends what runs and the wait for it, both with an exception. */
  superado?: AbortSignal
}

/** Runs npm in the site's folder. Its output comes without the colours of a terminal. */
export async function rodarNpm(
  { realRoot, node, superado }: Oficina,
  args: readonly string[],
  opcoes: Pick<RunSafeOptions, 'timeoutMs' | 'ultimos'>,
) {
  superado?.throwIfAborted()
  // What installs packages puts nothing into a page, and needs the person's own settings and their way out.
  const roda = args[0] === 'run'
  const env = (roda ? siteEnv : npmEnv)(node.nodePath)
  const cerca = roda ? cercar(realRoot, env) : null
  const fim = await runSafe({
    ...opcoes,
    command: node.nodePath,
    args: [node.npmCliPath, ...args],
    cwd: realRoot,
    env: cerca?.env ?? env,
    signal: superado,
  }).finally(cerca?.desfazer)
  superado?.throwIfAborted()
  const semCores = stripVTControlCharacters
  return { ...fim, stdout: semCores(fim.stdout), stderr: semCores(fim.stderr) }
}

/** Answers whether it went well; if not, the log tells why. */
export async function tentarNpm(
  oficina: Oficina,
  args: readonly string[],
  timeoutMs: number,
  falha: string,
): Promise<boolean> {
  const fim = await rodarNpm(oficina, args, { timeoutMs })
  if (fim.code !== 0) contarFalha(oficina, falha, fim)
  return fim.code === 0
}

/** Some compilers write what is wrong where others tell of their progress. */
const contarFalha = (
  { log }: Oficina,
  falha: string,
  { stdout, stderr }: Record<'stdout' | 'stderr', string>,
) => log(`[${recusas(stderr)[0] ?? falha}]\n${cortar(`${stderr}\n${stdout}`.trim(), MAX_ERRO)}\n`)

/** Where a site's build leaves what goes to a host. */
export const pastaDoBuild = (realRoot: string): string => join(realRoot, 'deploy')

/** The queue for what writes a site's output, or reads it whole. */
export const naFilaDoBuild = <T>(
  realRoot: string,
  passo: () => Promise<T>,
  superado?: AbortSignal,
): Promise<T> => naVez(pastaDoBuild(realRoot), passo, superado)

/** Installs what a site needs before it first runs or is built. Answers why it isn't there, or null. */
export async function prepararPacotes(oficina: Oficina, aoInstalar = () => {}): Promise<string | null> {
  const { realRoot, log, superado } = oficina
  let motivo = 'as dependências não instalaram'
  const instalar = async () => {
    aoInstalar()
    log('\n[instalando dependências do site — só na primeira vez]\n')
    // By default npm takes over a minute to give up on a network that isn't there.
    const args = ['install', '--no-audit', '--no-fund', '--fetch-retry-mintimeout=1000']
    const fim = await rodarNpm(oficina, args, { timeoutMs: PRAZO_DA_INSTALACAO_MS })
    if (fim.code === 0) {
      log('[dependências prontas]\n')
    } else if (SEM_REDE.test(fim.stderr)) {
      motivo = 'sem internet: conecte e rode de novo'
      log(`[${motivo}]\n`)
    } else {
      contarFalha(oficina, 'não foi possível instalar as dependências', fim)
    }
    return fim.code === 0
  }
  const prontos = await naVez(
    join(realRoot, 'node_modules'),
    () => garantirPacotes(realRoot, instalar),
    superado,
  )
  return prontos ? null : motivo
}

/** Who gives up on a step that hasn't begun needn't wait for its turn. */
function naVez<T>(arquivo: string, passo: () => Promise<T>, superado?: AbortSignal): Promise<T> {
  return new Promise((cumprir, desistir) => {
    superado?.throwIfAborted()
    const superar = () => desistir(superado?.reason)
    superado?.addEventListener('abort', superar, { once: true })
    naFila(arquivo, () => {
      superado?.removeEventListener('abort', superar)
      superado?.throwIfAborted()
      return passo()
    }).then(cumprir, desistir)
  })
}
