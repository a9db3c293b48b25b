// Every working copy of a site is a git repository of its own, and every change the person can see becomes one commit
// there: a checkpoint, which the history lists and can return to. Git is optional, and its failures are results: they
// never cost the turn or the edit that asked for a checkpoint.
import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { Checkpoint } from '../../shared/registros/sites'
import { localizar } from '../maquina/localizar'
import { gitEmbarcado } from '../processos/embarcados'
import { redact } from '../security/redact'
import { comGit, type Git, type GitDeps, IDENTIDADE, PRAZO_DO_SITE_MS } from './comando'

export type { GitDeps } from './comando'

const MAX_ASSUNTO = 200
/** How many checkpoints back one can return. */
const ALCANCE = 200

/** Goes before a site's own .gitattributes, which may ask for line endings to be converted. */
const ATRIBUTOS = '* -text -ident -filter !working-tree-encoding\n'

/** The git that ships with the application, else the machine's own; null without either. */
export const findGit = async (): Promise<string | null> => gitEmbarcado() ?? (await localizar('git'))

const certo = async (feito: ReturnType<Git>) => (await feito).code === 0

/** Also a site that was born before there was a git on this machine gets its repository. */
async function garantirRepo(git: Git, root: string): Promise<boolean> {
  if (await certo(git(['rev-parse', '--is-inside-work-tree']))) return true
  if (!(await certo(git(['init', '-b', 'main'])))) return false
  // For commits that the agent makes by itself.
  for (const par of Object.entries(IDENTIDADE)) await git(['config', ...par])
  const info = join(root, '.git', 'info')
  await mkdir(info, { recursive: true })
    .then(() => writeFile(join(info, 'attributes'), ATRIBUTOS))
    .catch(() => {})
  return true
}

/** A single file that can't be read must not keep all the others out. */
const adicionar = (git: Git) => git(['add', '-A', '--ignore-errors'], PRAZO_DO_SITE_MS)

/** The label may be a whole request, and what is committed may be sent to others one day. */
function assuntoDe(label: string): string {
  const linha = redact(label).replace(/[\s\u0000-\u001f\u007f]+/g, ' ')
  return `mivo: ${linha.trim()}`.slice(0, MAX_ASSUNTO).replace(/[\ud800-\udbff]$/, '')
}

async function gravar(git: Git, label: string, ...opcoes: string[]): Promise<boolean> {
  await adicionar(git)
  return certo(git(['commit', '-q', '-m', assuntoDe(label), ...opcoes], PRAZO_DO_SITE_MS))
}

/** Makes a working copy a repository with a first checkpoint; one that has commits is left as it is. */
export const initRepo = (deps: GitDeps, root: string): Promise<boolean> =>
  comGit(deps, root, async git => {
    if (!(await garantirRepo(git, root))) return false
    if (!(await certo(git(['rev-parse', '-q', '--verify', 'HEAD']))))
      await gravar(git, 'projeto criado', '--allow-empty')
    return true
  })

/** Answers the new commit's short hash, or null when nothing had changed or git failed. */
export const checkpoint = (deps: GitDeps, root: string, label: string): Promise<string | null> =>
  comGit(deps, root, async git => {
    if (!(await garantirRepo(git, root)) || !(await gravar(git, label))) return null
    const { code, stdout } = await git(['rev-parse', '--short', 'HEAD'])
    return code === 0 ? stdout.trim() : null
  })

async function listar(git: Git, limite: number): Promise<Checkpoint[]> {
  const { code, stdout } = await git(['log', `-${limite}`, '--pretty=format:%h%x1f%aI%x1f%s'])
  if (code !== 0 || !stdout) return []
  return stdout.split('\n').map(linha => {
    const [sha = '', at = '', ...assunto] = linha.split('\x1f')
    return { sha, label: assunto.join(' ').replace(/^mivo:\s*/, ''), at }
  })
}

/** Newest first. */
export const listCheckpoints = (deps: GitDeps, root: string, limite = 50): Promise<Checkpoint[]> =>
  comGit(deps, root, git => listar(git, limite))

/**
 * Keeps as a git stash whatever the return would overwrite and no checkpoint holds. That includes files that are new
 * or ignored now, and that the older state has as well.
 */
async function guardarSoltos(git: Git, sha: string): Promise<boolean> {
  await git(['restore', '--staged', '--overlay', `--source=${sha}`, '.'])
  await adicionar(git)
  const { code, stdout } = await git(['stash', 'create'], PRAZO_DO_SITE_MS)
  const guardado = stdout.trim()
  const salvo =
    code === 0 &&
    (!guardado || (await certo(git(['stash', 'store', '-m', `mivo: antes de voltar a ${sha}`, guardado]))))
  // New files belong to no commit again, so that they stay where they are.
  return (await certo(git(['reset', '-q'], PRAZO_DO_SITE_MS))) && salvo
}

/** Returns the working copy to one of its latest checkpoints, and tells whether it did. */
export const rollback = (deps: GitDeps, root: string, sha: string): Promise<boolean> =>
  comGit(deps, root, async git => {
    if (!(await listar(git, ALCANCE)).some(ponto => ponto.sha === sha)) return false
    return (await guardarSoltos(git, sha)) && certo(git(['reset', '-q', '--hard', sha], PRAZO_DO_SITE_MS))
  })
