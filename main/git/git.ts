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
  // Comes first, as a repository that is there is taken for whole.
  const info = join(root, '.git', 'info')
  await mkdir(info, { recursive: true })
    .then(() => writeFile(join(info, 'attributes'), ATRIBUTOS))
    .catch(() => {})
  if (!(await certo(git(['init', '-b', 'main'])))) return false
  // For commits that the agent makes by itself.
  for (const par of Object.entries(IDENTIDADE)) await git(['config', ...par])
  return true
}

/** Whoever needs it makes it anew, and a mixture of two states of it runs nowhere: it is in no checkpoint. */
const MODULOS = ['**/node_modules', '**/node_modules/**']
/** What a .gitignore keeps out of the history, so that passwords don't get into it. All else that it names counts. */
const SEGREDOS = '**/.env*'
const ehSegredo = (rel: string) => /(^|\/)\.env[^/]*$/.test(rel)

const dentro = (glob: string) => `:(glob)${glob}`
const fora = (glob: string) => `:(exclude,glob)${glob}`

/** Ends the message of a commit that holds what the site's .gitignore names, too. */
const COMPLETO = 'Com todos os arquivos do site, também os que o .gitignore deixa de fora.'

/** The hash that git gives to an empty file. */
const VAZIO = 'e69de29bb2d1d6434b8b29ae775ad8c2e48c5391'
/** How many repositories inside one another are looked into. */
const FUNDO = 5

const listarArquivos = async (git: Git, ...opcoes: string[]): Promise<string[]> =>
  (await git(['-c', 'core.ignorecase=false', 'ls-files', '-z', ...opcoes], PRAZO_DO_SITE_MS)).stdout
    .split('\0')
    .filter(Boolean)

const listarSoltos = (git: Git) => listarArquivos(git, '--others', '-x', 'node_modules')

/** Less than the longest command line of any system. */
const MAX_LINHA = 20_000

/** Takes files out of the index. On disk they stay. */
async function esquecer(git: Git, arquivos: readonly string[]): Promise<void> {
  for (let de = 0, ate = 0; de < arquivos.length; de = ate) {
    for (let linha = 0; ate < arquivos.length && linha < MAX_LINHA; ate++) linha += arquivos[ate]!.length + 3
    await git(['update-index', '--force-remove', '--', ...arquivos.slice(de, ate)])
  }
}

/** Older checkpoints may hold some. */
const esquecerModulos = (git: Git) =>
  git(
    ['rm', '-r', '-q', '-f', '--cached', '--ignore-unmatch', '--', ...MODULOS.map(dentro)],
    PRAZO_DO_SITE_MS,
  )

/**
 * Of a repository inside the site, as some tools make one around what they create, git would record no file. Once it
 * knows of a file in there, it takes the folder for one like any other. Answers the site's new files.
 */
async function abrirRepositorios(git: Git): Promise<string[]> {
  for (let nivel = 0; ; nivel++) {
    const soltos = await listarSoltos(git)
    const repositorios = soltos.filter(rel => rel.endsWith('/'))
    if (!repositorios.length || nivel === FUNDO) return soltos
    for (const rel of repositorios)
      await git(['update-index', '--add', '--replace', '--cacheinfo', `100644,${VAZIO},${rel}.mivo`])
  }
}

/**
 * Where letter case doesn't count, git goes on calling a renamed file by its old name. The site that asks for the new one
 * would work here and nowhere else once that name came back.
 */
async function trocarNomes(git: Git): Promise<void> {
  if (!(await certo(git(['config', '--get', 'core.ignorecase', 'true'])))) return
  const semCaixa = (arquivos: readonly string[]) => new Set(arquivos.map(rel => rel.toLowerCase()))
  const [conhecidos, soltos] = [await listarArquivos(git), await listarSoltos(git)]
  const [antes, agora] = [semCaixa(conhecidos), semCaixa(soltos)]
  const velhos = conhecidos.filter(rel => agora.has(rel.toLowerCase()))
  if (!velhos.length) return
  const novos = soltos.filter(rel => antes.has(rel.toLowerCase()))
  await esquecer(git, velhos)
  await git(['update-index', '--add', '--', ...novos])
}

async function adicionar(git: Git): Promise<void> {
  const soltos = await abrirRepositorios(git)
  await trocarNomes(git)
  // A single file that can't be read must not keep all the others out.
  const somar = (...quais: string[]) => git(['add', '--ignore-errors', ...quais], PRAZO_DO_SITE_MS)
  const segredos = soltos.filter(ehSegredo)
  // Looking for new ones takes a walk through the whole site.
  if (soltos.length > segredos.length) await somar('-f', '--', '.', ...[...MODULOS, SEGREDOS].map(fora))
  if (segredos.length) await somar('--', dentro(SEGREDOS), ...MODULOS.map(fora))
  await somar('-u')
}

/** The label may be a whole request, and what is committed may be sent to others one day. */
function assuntoDe(label: string): string {
  const linha = redact(label).replace(/[\s\u0000-\u001f\u007f]+/g, ' ')
  return `mivo: ${linha.trim()}`.slice(0, MAX_ASSUNTO).replace(/[\ud800-\udbff]$/, '')
}

async function gravar(git: Git, label: string, ...opcoes: string[]): Promise<boolean> {
  await esquecerModulos(git)
  await adicionar(git)
  return certo(git(['commit', '-q', '-m', assuntoDe(label), '-m', COMPLETO, ...opcoes], PRAZO_DO_SITE_MS))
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

/** The checkpoint with which a site came in. */
export const CHEGADA = 'refs/mivo/chegada'

/** To be called while the official folder holds the same as the working copy. */
export const marcarChegada = (deps: GitDeps, root: string): Promise<boolean> =>
  comGit(deps, root, git => certo(git(['update-ref', CHEGADA, 'HEAD'])))

/** The latest commit of the history that a commit contains: itself, unless a return has left it behind. */
export const pontoEmComum = (deps: GitDeps, root: string, sha: string): Promise<string | null> =>
  comGit(deps, root, async git => {
    const { code, stdout } = await git(['merge-base', '--end-of-options', sha, 'HEAD'])
    return code === 0 ? stdout.trim() : null
  })

/**
 * Keeps the site as it is now in a branch of its own, together with the checkpoints that a return leaves behind. Answers
 * the branch's commit, or null when anything that the return would overwrite couldn't be kept.
 */
async function guardarTudo(git: Git, sha: string): Promise<string | null> {
  // What is ignored now counts as well, where the older state has a file of that name or one that needs the place.
  await git(['restore', '--staged', '--overlay', `--source=${sha}`, '.'])
  const noCaminho = await listarArquivos(git, '--killed', '--directory')
  if (noCaminho.length) await git(['--literal-pathspecs', 'add', '-f', '--', ...noCaminho], PRAZO_DO_SITE_MS)
  await adicionar(git)
  const completo = await certo(git(['diff', '--quiet', '--ignore-submodules'], PRAZO_DO_SITE_MS))
  const arvore = (await git(['write-tree'])).stdout.trim()
  const mensagem = `mivo: antes de voltar a ${sha}`
  const guardado = (await git(['commit-tree', arvore, '-p', 'HEAD', '-m', mensagem])).stdout.trim()
  const salvo = await certo(git(['branch', '-f', `antes-de-voltar/${guardado.slice(0, 12)}`, guardado]))
  // New files belong to no commit again, so that they stay where they are.
  const soltos = await certo(git(['reset', '-q'], PRAZO_DO_SITE_MS))
  return completo && salvo && soltos ? guardado : null
}

/**
 * What a checkpoint was never meant to hold was there all the same, so a return leaves it as it is: passwords, and of the
 * commits of other programs, or of an earlier Mivo, whatever the .gitignore of that time names.
 */
async function poupar(git: Git, sha: string): Promise<void> {
  await esquecerModulos(git)
  await git(['checkout', '--no-overlay', sha, '--', dentro('**/.gitignore')])
  const completo = (await git(['log', '-1', '--format=%b', sha])).stdout.includes(COMPLETO)
  const quais = completo ? ['--', dentro(SEGREDOS)] : []
  await esquecer(git, await listarArquivos(git, '--cached', '--ignored', '--exclude-standard', ...quais))
}

/** For a git that stops at the first folder it can't make or change, and leaves all files after it as they are. */
async function reporUmPorUm(git: Git, commit: string): Promise<void> {
  const { stdout } = await git(['diff', '--name-only', '-z', commit], PRAZO_DO_SITE_MS)
  for (const rel of stdout.split('\0').filter(Boolean))
    await git(['--literal-pathspecs', 'checkout', commit, '--', rel])
}

/** Returns the working copy to one of its latest checkpoints, and tells whether it did. */
export const rollback = (deps: GitDeps, root: string, sha: string): Promise<boolean> =>
  comGit(deps, root, async git => {
    const voltar = (commit: string) => certo(git(['reset', '-q', '--hard', commit], PRAZO_DO_SITE_MS))
    if (!(await listar(git, ALCANCE)).some(ponto => ponto.sha === sha)) return false
    const guardado = await guardarTudo(git, sha)
    if (!guardado) return false
    await poupar(git, sha)
    await trocarNomes(git)
    if (await voltar(sha)) return true
    // Half of the files may have changed by now.
    if (!(await voltar(guardado))) await reporUmPorUm(git, guardado)
    await git(['reset', '-q', `${guardado}^`], PRAZO_DO_SITE_MS)
    return false
  })
