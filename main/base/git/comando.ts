// Runs git in a site's working copy, and nowhere else: a copy that lies inside some other repository, as in a home
// folder kept in git, must neither commit to that one nor reset it. The person's own git configuration stays out too,
// so that files come back byte for byte and none is left out.
import { stat, unlink } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as pausa } from 'node:timers/promises'
import { existe, realpathOuMesmo } from '../disco/caminhos'
import { naFila } from '../disco/disco'
import { gitEnv } from '../processos/env'
import { type RunSafeResult, runSafe } from '../processos/processos'

/** Where git is on this machine. */
export interface GitDeps {
  gitPath: string
}

export type Git = (args: readonly string[], timeoutMs?: number) => Promise<RunSafeResult>

export const certo = async (feito: Promise<RunSafeResult>): Promise<boolean> => (await feito).code === 0

const PRAZO_MS = 20_000
/** How long a command may take that reads or writes the whole site. */
export const PRAZO_DO_SITE_MS = 10 * 60_000

export const IDENTIDADE = { 'user.name': 'Mivo', 'user.email': 'mivo@localhost' }

/** Room for the names of all files of a large site. */
const MAX_SAIDA = 64 * 1024 * 1024

const opcoes = (configuracao: Readonly<Record<string, string>>) =>
  Object.entries(configuracao).flatMap(([nome, valor]) => ['-c', `${nome}=${valor}`])

/** Goes before whatever the agent may have set in the repository itself. */
const CONFIGURACAO = opcoes({
  'core.hooksPath': '/dev/null',
  'core.fsmonitor': 'false',
  'commit.gpgsign': 'false',
  'core.longpaths': 'true',
  // By default git leaves new objects to the system's cache, and a power cut then costs the whole history.
  'core.fsync': 'added',
  'core.fsyncMethod': 'batch',
  ...IDENTIDADE,
})

/**
 * What git finds out about a disk when it makes a repository, and never again, though the site may have moved to another one:
 * whether letter case counts there, whether it has links, and whether a file's mode tells that it's a program.
 */
const doDisco = async (repositorio: string) =>
  opcoes({
    'core.ignorecase': String(await existe(join(repositorio, 'CONFIG'))),
    'core.symlinks': String(process.platform !== 'win32'),
    ...(process.platform === 'win32' && { 'core.filemode': 'false' }),
    ...(process.platform === 'darwin' && { 'core.precomposeunicode': 'true' }),
  })

/** Git names the lock that it found taken, but for its configuration the file that it wanted to write. */
const TRAVA = /.*\.git[\\/](.+(?=\.lock)|config(?=:))/
const TRAVA_ABANDONADA_MS = 60_000
const INICIO = Date.now() - process.uptime() * 1_000
const PAUSAS = [50, 150, 500, 1500]

/**
 * Deletes a lock that a killed git has left; otherwise an editor that looks at the site holds it for a
 * moment. One from before this start of the application is probably such a leftover. Should a slow git be
 * alive after all, it loses only the index, and that is made anew from the files.
 */
async function soltarAbandonada(trava: string): Promise<void> {
  const desde = await stat(trava).then(
    ({ mtimeMs }) => mtimeMs,
    () => Date.now(),
  )
  // A lock from the future is abandoned as well: the clock was set back.
  if (desde < INICIO || Math.abs(Date.now() - desde) > TRAVA_ABANDONADA_MS)
    await unlink(trava).catch(() => {})
}

/** Steps of one working copy run one after the other, in the order in which they were asked for. */
export const comGit = <T>(
  { gitPath }: GitDeps,
  realRoot: string,
  passo: (git: Git) => Promise<T>,
): Promise<T> =>
  naFila(join(realRoot, '.git'), async () => {
    const cwd = await realpathOuMesmo(realRoot)
    const repositorio = join(cwd, '.git')
    const env = {
      ...gitEnv(),
      GIT_DIR: repositorio,
      GIT_WORK_TREE: cwd,
      GIT_CONFIG_NOSYSTEM: '1',
      HOME: '/dev/null',
    }
    const configuracao = [...CONFIGURACAO, ...(await doDisco(repositorio))]
    return passo(async (args, timeoutMs = PRAZO_MS) => {
      const rodar = () =>
        runSafe({
          command: gitPath,
          args: [...configuracao, ...args],
          cwd,
          env,
          timeoutMs,
          maxOutputBytes: MAX_SAIDA,
        })
      let feito = await rodar()
      for (const ms of PAUSAS) {
        const trava = feito.code !== 0 && TRAVA.exec(feito.stderr)?.[1]
        if (!trava) break
        await soltarAbandonada(join(repositorio, `${trava}.lock`))
        await pausa(ms)
        feito = await rodar()
      }
      return feito
    })
  })
