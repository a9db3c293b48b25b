// Which of a site's files a checkpoint holds, on their way through git's index: all that the site is made of. Its .gitignore
// is asked about passwords only. Its packages never count, nor does what file managers leave there.
import { DE_GERENCIADORES, DO_PLAYWRIGHT, PASTA_NA_COPIA } from '../disco/arvore'
import { certo, type Git, PRAZO_DO_SITE_MS } from './comando'

/**
 * What no checkpoint holds. Packages are installed anew where they are needed, and a mixture of two states of
 * them runs nowhere. Which skills the agent has is a matter of the machine, whatever state its site returns
 * to.
 */
const LIXO = ['node_modules', '.claude/skills', DO_PLAYWRIGHT, PASTA_NA_COPIA, ...DE_GERENCIADORES]
const FORA = LIXO.flatMap(nome => [`**/${nome}`, `**/${nome}/**`])
/** What a .gitignore keeps out of the history, so that passwords don't get into it. All else that it names counts. */
const SEGREDOS = '**/.env*'
const ehSegredo = (rel: string) => /(^|\/)\.env[^/]*$/.test(rel)

const dentro = (glob: string) => `:(glob)${glob}`
const fora = (glob: string) => `:(exclude,glob)${glob}`

/** Ends the message of a commit that holds what the site's .gitignore names, too. */
export const COMPLETO = 'Com todos os arquivos do site, também os que o .gitignore deixa de fora.'

/** The hash that git gives to an empty file. */
const VAZIO = 'e69de29bb2d1d6434b8b29ae775ad8c2e48c5391'
/** How many repositories inside one another are looked into. */
const FUNDO = 5

export const listarArquivos = async (git: Git, ...opcoes: string[]): Promise<string[]> =>
  (await git(['-c', 'core.ignorecase=false', 'ls-files', '-z', ...opcoes], PRAZO_DO_SITE_MS)).stdout
    .split('\0')
    .filter(Boolean)

const listarSoltos = (git: Git) => listarArquivos(git, '--others', ...LIXO.flatMap(nome => ['-x', nome]))

/** Less than the longest command line of any system. */
const MAX_LINHA = 20_000

/** Takes files into the index or out of it. On disk nothing changes. */
async function mudarIndice(git: Git, como: '--add' | '--force-remove', arquivos: readonly string[]) {
  for (let de = 0, ate = 0; de < arquivos.length; de = ate) {
    for (let linha = 0; ate < arquivos.length && linha < MAX_LINHA; ate++) linha += arquivos[ate]!.length + 3
    await git(['update-index', como, '--', ...arquivos.slice(de, ate)])
  }
}

/** Takes out of the index what an older checkpoint may hold of `LIXO`. */
export const esquecerLixo = (git: Git) =>
  git(['rm', '-r', '-q', '-f', '--cached', '--ignore-unmatch', '--', ...FORA.map(dentro)], PRAZO_DO_SITE_MS)

/**
 * Some tools make a repository around what they create. Inside the site, git would record none of its files,
 * unless it knows of one there already: then it takes the folder for one like any other. Answers the site's
 * new files.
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
 * Where letter case doesn't count, git goes on calling a renamed file by its old name. A return would bring
 * that name back, and a page that asks for the new one would work on this disk and nowhere else.
 */
export async function trocarNomes(git: Git): Promise<void> {
  if (!(await certo(git(['config', '--get', 'core.ignorecase', 'true'])))) return
  const semCaixa = (arquivos: readonly string[]) => new Set(arquivos.map(rel => rel.toLowerCase()))
  const [conhecidos, soltos] = [await listarArquivos(git), await listarSoltos(git)]
  const [antes, agora] = [semCaixa(conhecidos), semCaixa(soltos)]
  const velhos = conhecidos.filter(rel => agora.has(rel.toLowerCase()))
  if (!velhos.length) return
  const novos = soltos.filter(rel => antes.has(rel.toLowerCase()))
  await mudarIndice(git, '--force-remove', velhos)
  await mudarIndice(git, '--add', novos)
}

export async function adicionar(git: Git): Promise<void> {
  const soltos = await abrirRepositorios(git)
  await trocarNomes(git)
  // A single file that can't be read must not keep all the others out.
  const somar = (...quais: string[]) => git(['add', '--ignore-errors', ...quais], PRAZO_DO_SITE_MS)
  const segredos = soltos.filter(ehSegredo)
  // Looking for new ones takes a walk through the whole site.
  if (soltos.length > segredos.length) await somar('-f', '--', '.', ...[...FORA, SEGREDOS].map(fora))
  if (segredos.length) await somar('--', dentro(SEGREDOS), ...FORA.map(fora))
  await somar('-u')
}

/**
 * Takes out of the index what a return must leave on disk as it is: passwords, and whatever the .gitignore of
 * that time names. Commits of other programs, or of an earlier Mivo, may hold such files.
 */
export async function poupar(git: Git, sha: string): Promise<void> {
  await esquecerLixo(git)
  await git(['checkout', '--no-overlay', sha, '--', dentro('**/.gitignore')])
  const completo = (await git(['log', '-1', '--format=%b', sha])).stdout.includes(COMPLETO)
  const quais = completo ? ['--', dentro(SEGREDOS)] : []
  await mudarIndice(
    git,
    '--force-remove',
    await listarArquivos(git, '--cached', '--ignored', '--exclude-standard', ...quais),
  )
}
