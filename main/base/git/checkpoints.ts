// Every working copy of a site is a git repository of its own, and every change the person can see becomes one commit
// there: a checkpoint, which the history lists and can return to. Git is optional, and its failures are results: they
// never cost the turn or the edit that asked for a checkpoint.
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { cortar } from '../../../shared/letras'
import type { Checkpoint } from '../../../shared/registros/sites'
import { criarPasta } from '../disco/caminhos'
import { redact } from '../security/redact'
import { certo, comGit, type Git, type GitDeps, IDENTIDADE, PRAZO_DO_SITE_MS } from './comando'
import { adicionar, COMPLETO, esquecerLixo, listarArquivos, poupar, trocarNomes } from './indice'

export type { GitDeps } from './comando'

const MAX_ASSUNTO = 200
/** How many checkpoints back one can return, and as many are shown. */
export const ALCANCE = 200

/** Goes before a site's own .gitattributes, which may ask for line endings to be converted. */
const ATRIBUTOS = '* -text -ident -filter !working-tree-encoding\n'

/** Makes the repository if there is none: a site may be older than the git on this machine. */
async function garantirRepo(git: Git, realRoot: string): Promise<boolean> {
  if (await certo(git(['rev-parse', '--is-inside-work-tree']))) return true
  // The attributes come first: a repository that is there is taken for whole.
  const repositorio = join(realRoot, '.git')
  const info = join(repositorio, 'info')
  // One folder at a time: otherwise a site that the person has just moved away would be there again, with
  // nothing in it.
  await criarPasta(repositorio)
    .then(() => criarPasta(info))
    .then(() => writeFile(join(info, 'attributes'), ATRIBUTOS))
    .catch(() => {})
  if (!(await certo(git(['init', '-b', 'main'])))) return false
  // The agent also makes commits by itself, and git asks for an author.
  for (const par of Object.entries(IDENTIDADE)) await git(['config', ...par])
  return true
}

/** The label may be a whole request, and what is committed may be sent to others one day. */
function assuntoDe(label: string): string {
  const linha = redact(label).replace(/[\s\u0000-\u001f\u007f]+/g, ' ')
  return cortar(`mivo: ${linha.trim()}`, MAX_ASSUNTO)
}

/** In the message of a commit, after what Claude did at a request: its label has the person's words, which may be any. */
const FEITO_POR = 'Feito-por'
const CLAUDE = 'Claude'

async function gravar(git: Git, label: string, ...opcoes: string[]): Promise<boolean> {
  await esquecerLixo(git)
  await adicionar(git)
  return certo(git(['commit', '-q', '-m', assuntoDe(label), '-m', COMPLETO, ...opcoes], PRAZO_DO_SITE_MS))
}

/**
 * Makes a working copy a repository with a first checkpoint. One that has commits is left as it is, once a
 * return to a checkpoint that was cut off has come to its end.
 */
export const initRepo = (deps: GitDeps, realRoot: string): Promise<boolean> =>
  comGit(deps, realRoot, async git => {
    if (!(await garantirRepo(git, realRoot))) return false
    await terminarVolta(git)
    if (!(await certo(git(['rev-parse', '-q', '--verify', 'HEAD']))))
      await gravar(git, 'projeto criado', '--allow-empty')
    return true
  })

/** Answers the new commit's short hash, or null when nothing had changed or git failed. */
export const checkpoint = (
  deps: GitDeps,
  realRoot: string,
  label: string,
  { deClaude = false } = {},
): Promise<string | null> =>
  comGit(deps, realRoot, async git => {
    const autoria = deClaude ? ['-m', `${FEITO_POR}: ${CLAUDE}`] : []
    if (!(await garantirRepo(git, realRoot)) || !(await gravar(git, label, ...autoria))) return null
    const { code, stdout } = await git(['rev-parse', '--short', 'HEAD'])
    return code === 0 ? stdout.trim() : null
  })

async function listar(git: Git, limite: number): Promise<Checkpoint[]> {
  const autoria = `%(trailers:key=${FEITO_POR},valueonly,separator=%x20)`
  const { code, stdout } = await git(['log', `-${limite}`, `--pretty=format:%h%x1f%aI%x1f${autoria}%x1f%s`])
  if (code !== 0 || !stdout) return []
  return stdout.split('\n').map(linha => {
    const [sha = '', at = '', autor, ...assunto] = linha.split('\x1f')
    const label = assunto.join(' ').replace(/^mivo:\s*/, '')
    return { sha, label, at, ...(autor === CLAUDE && { deClaude: true }) }
  })
}

/** Newest first. */
export const listCheckpoints = (deps: GitDeps, realRoot: string, limite = 50): Promise<Checkpoint[]> =>
  comGit(deps, realRoot, git => listar(git, limite))

/** The checkpoint with which a site came in. */
export const CHEGADA = 'refs/mivo/chegada'

/** To be called while the official folder holds the same as the working copy. */
export const marcarChegada = (deps: GitDeps, realRoot: string): Promise<boolean> =>
  comGit(deps, realRoot, git => certo(git(['update-ref', CHEGADA, 'HEAD'])))

/** The latest commit of the history that a commit contains: itself, unless a return has left it behind. */
export const pontoEmComum = (deps: GitDeps, realRoot: string, sha: string): Promise<string | null> =>
  comGit(deps, realRoot, async git => {
    const { code, stdout } = await git(['merge-base', '--end-of-options', sha, 'HEAD'])
    return code === 0 ? stdout.trim() : null
  })

/**
 * Keeps the site as it is now in a branch of its own, together with the checkpoints that a return leaves behind. Answers
 * the branch's commit, or null when anything that the return would overwrite couldn't be kept.
 */
async function guardarTudo(git: Git, sha: string): Promise<string | null> {
  // Ignored files are kept, too, where the older state has a file of the same name or one that needs their
  // place.
  await git(['restore', '--staged', '--overlay', `--source=${sha}`, '.'])
  const noCaminho = await listarArquivos(git, '--killed', '--directory')
  if (noCaminho.length) await git(['--literal-pathspecs', 'add', '-f', '--', ...noCaminho], PRAZO_DO_SITE_MS)
  await adicionar(git)
  const completo = await certo(git(['diff', '--quiet', '--ignore-submodules'], PRAZO_DO_SITE_MS))
  const arvore = (await git(['write-tree'])).stdout.trim()
  const mensagem = `mivo: antes de voltar a ${sha}`
  const guardado = (await git(['commit-tree', arvore, '-p', 'HEAD', '-m', mensagem])).stdout.trim()
  const salvo = await certo(git(['branch', '-f', `antes-de-voltar/${guardado.slice(0, 12)}`, guardado]))
  // Takes new files out of the index again, so that the return leaves them where they are.
  const soltos = await certo(git(['reset', '-q'], PRAZO_DO_SITE_MS))
  return completo && salvo && soltos ? guardado : null
}

/**
 * Restores each file by itself: git stops at the first folder that it can't make or change, and leaves all
 * files after it as they are.
 */
async function reporUmPorUm(git: Git, commit: string): Promise<void> {
  const { stdout } = await git(['diff', '--name-only', '-z', commit], PRAZO_DO_SITE_MS)
  for (const rel of stdout.split('\0').filter(Boolean))
    await git(['--literal-pathspecs', 'checkout', commit, '--', rel])
}

/** Names the checkpoint of a return as long as that is under way: until its end, the files are of two states. */
const VOLTA = 'refs/mivo/volta'

async function voltarA(git: Git, sha: string): Promise<boolean> {
  const voltar = (commit: string) => certo(git(['reset', '-q', '--hard', commit], PRAZO_DO_SITE_MS))
  const guardado = await guardarTudo(git, sha)
  if (!guardado) return false
  await git(['update-ref', VOLTA, sha])
  await poupar(git, sha)
  await trocarNomes(git)
  const voltou = await voltar(sha)
  if (!voltou) {
    // Half of the files may have changed by now. With the older state in its index, git also knows the files
    // that only that one has, and deletes them.
    await git(['read-tree', sha])
    await git(['update-index', '-q', '--refresh'], PRAZO_DO_SITE_MS)
    if (!(await voltar(guardado))) await reporUmPorUm(git, guardado)
    await git(['reset', '-q', `${guardado}^`], PRAZO_DO_SITE_MS)
  }
  await git(['update-ref', '-d', VOLTA])
  return voltou
}

async function terminarVolta(git: Git): Promise<void> {
  const { code, stdout } = await git(['rev-parse', '-q', '--verify', VOLTA])
  // A return that can't be finished now is given up: by the next time, the person will have gone on from
  // here.
  if (code === 0 && !(await voltarA(git, stdout.trim()))) await git(['update-ref', '-d', VOLTA])
}

/** Returns the working copy to one of its latest checkpoints, and tells whether it did. */
export const rollback = (deps: GitDeps, realRoot: string, sha: string): Promise<boolean> =>
  comGit(
    deps,
    realRoot,
    async git => (await listar(git, ALCANCE)).some(ponto => ponto.sha === sha) && voltarA(git, sha),
  )
