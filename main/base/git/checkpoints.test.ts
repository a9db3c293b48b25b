/*
 * Makes checkpoints and returns with the real git in a temporary folder, then looks at the
 * outcome: files through `ler`, history through `labels`, and commits through `gitDaPessoa`, which
 * doesn't use the tested module. `casa` stands for the person's home and `site` lies deep within
 * it, so a test can put configuration, another repository or files that must stay untouched around
 * the site. Interruptions are set up by hand, with lock files, a ref, or a script that stands in
 * for git and fails at a chosen command.
 */
import { execFile } from 'node:child_process'
import { chmod, mkdir, readdir, readFile, rename, rm, utimes, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { setTimeout as pausa } from 'node:timers/promises'
import { promisify } from 'node:util'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { ligar, pastaDoTeste } from '../../../test/apoio/pasta'
import { findGit } from '../../aplicativo/maquina/git'
import { secretValues } from '../security/redact'
import { checkpoint, initRepo, listCheckpoints, rollback } from './checkpoints'

const deps = { gitPath: (await findGit())! }
let casa: string
let site: string

beforeEach(async () => {
  casa = await pastaDoTeste()
  // Git looks for the person's configuration under HOME. Here that is a new folder for each test,
  // so the settings of whoever runs the tests don't count.
  vi.stubEnv('HOME', casa)
  // The apostrophe, the accent and the spaces would show a path that is quoted or split wrongly on
  // its way to git.
  site = join(casa, 'projetos', "d'Ávila", "d'Ávila - Copy")
  await mkdir(site, { recursive: true })
})
afterEach(() => void vi.unstubAllEnvs())

async function por(arquivos: Record<string, string>, raiz = site) {
  for (const [rel, texto] of Object.entries(arquivos)) {
    await mkdir(dirname(join(raiz, rel)), { recursive: true })
    await writeFile(join(raiz, rel), texto)
  }
}
/**
 * Null stands for whatever can't be read as a file, which the tests take as a sign that it is
 * gone.
 */
const ler = (rel: string) => readFile(join(site, rel), 'utf8').catch(() => null)
const labels = async () => (await listCheckpoints(deps, site)).map(({ label }) => label)

/** Git as the person runs it, with their own configuration. */
const gitDaPessoa = async (cwd: string, ...args: string[]) =>
  (await promisify(execFile)(deps.gitPath, args, { cwd, env: { ...process.env, HOME: casa } })).stdout

test('a site begins with a first checkpoint, gets one for each change and returns to any of them', async () => {
  expect(await initRepo(deps, site)).toBe(true)
  await por({ 'index.html': 'um' })
  const um = (await checkpoint(deps, site, 'um'))!
  await por({ 'index.html': 'dois', 'sobre.html': 'novo' })
  const dois = await checkpoint(deps, site, 'dois', { deClaude: true })
  await por({ '.claude/skills/seo/SKILL.md': 'da máquina' })
  // Only a file under .claude/skills is new since 'dois', and that alone is no reason for a
  // checkpoint. The return below must leave the file in place, too.
  expect(await checkpoint(deps, site, 'nada mudou')).toBeNull()
  expect(await initRepo(deps, site)).toBe(true)
  expect(await listCheckpoints(deps, site, 2)).toEqual([
    { sha: dois, label: 'dois', at: expect.stringMatching(/^\d{4}-\d\d-\d\dT/), deClaude: true },
    { sha: um, label: 'um', at: expect.any(String) },
  ])
  expect(await labels()).toEqual(['dois', 'um', 'projeto criado'])

  // Only a sha in the form that `checkpoint` gives is accepted, not a ref or an option. Upper case
  // makes 'a1b2c3d' wrong, but would leave '1234567' as it is, so a sha of digits alone is
  // replaced by 'F'.
  for (const errado of [um.toUpperCase().replace(/^\d+$/, 'F'), 'HEAD', '--help', '0000000'])
    expect(await rollback(deps, site, errado)).toBe(false)
  expect(await rollback(deps, site, um)).toBe(true)
  expect([await ler('index.html'), await ler('sobre.html')]).toEqual(['um', null])
  expect(await ler('.claude/skills/seo/SKILL.md')).toBe('da máquina')
  // The return takes 'dois' out of the list: history ends at the checkpoint that was returned to.
  expect(await labels()).toEqual(['um', 'projeto criado'])
})

test('a return loses no work: new files stay, and a branch keeps what it overwrites or leaves behind', async () => {
  const antes = { 'index.html': 'um', '.env': 'chave=1', dados: 'um', 'fotos/a.txt': 'um', 'img/a.txt': 'um' }
  await por(antes)
  const um = (await checkpoint(deps, site, 'um'))!
  // What 'um' recorded goes away and is then ignored, so that the next versions of these paths are
  // in no checkpoint when the return overwrites them.
  for (const rel of ['.env', 'dados', 'fotos', 'img']) await rm(join(site, rel), { recursive: true })
  await por({ '.gitignore': '.env\ndados\nfotos' })
  await checkpoint(deps, site, 'dois')
  // Files and folders swap places here: `dados` was a file and becomes a folder, `fotos` the other
  // way round. The return has to clear the one to write the other.
  const soltos = { 'index.html': 'solto', '.env': 'chave=2', 'dados/a.txt': 'ignorado', fotos: 'ignorado' }
  await por({ ...soltos, 'novo.html': 'novo' })
  await por({ 'a.txt': 'da pessoa' }, join(casa, 'fora'))
  // `img` now leads out of the site. The return must put a real folder there; writing through the
  // link would overwrite the person's own a.txt.
  await ligar(join(casa, 'fora'), join(site, 'img'))

  expect(await rollback(deps, site, um)).toBe(true)
  for (const [rel, texto] of Object.entries({ ...antes, 'novo.html': 'novo' }))
    expect([rel, await ler(rel)]).toEqual([rel, texto])
  expect(await readFile(join(casa, 'fora/a.txt'), 'utf8')).toBe('da pessoa')
  // The first branch that git lists is taken for the one that keeps the work. Its tip must hold
  // the loose files, ignored ones included, and its parent must be the checkpoint 'dois', which
  // the return left behind.
  const ramo = (await gitDaPessoa(site, 'branch', '--format=%(refname:short)')).split('\n')[0]
  for (const [rel, texto] of Object.entries(soltos))
    expect([rel, await gitDaPessoa(site, 'show', `${ramo}:${rel}`)]).toEqual([rel, texto])
  expect(await gitDaPessoa(site, 'log', '--format=%s', '-1', `${ramo}^`)).toBe('mivo: dois\n')
})

test('a return that was cut off halfway comes to its end before anything else', async () => {
  const um = { 'a.html': 'um', 'b.html': 'um', 'velha.html': 'um' }
  await por(um)
  const sha = (await checkpoint(deps, site, 'um'))!
  await rm(join(site, 'velha.html'))
  await por({ 'a.html': 'dois', 'b.html': 'dois', 'nova.html': 'dois' })
  await checkpoint(deps, site, 'dois')

  // The state of a return that died on the way: the ref names its goal, a.html is already old,
  // while b.html, velha.html and nova.html are still as in 'dois'.
  await gitDaPessoa(site, 'update-ref', 'refs/mivo/volta', sha)
  await por({ 'a.html': 'um', '.git/index.lock': '' })
  // One second before this process began: at 1000 with 20 seconds of uptime, 979. A lock of that
  // age can't come from this run.
  const antesDoInicio = Date.now() / 1000 - process.uptime() - 1
  await utimes(join(site, '.git/index.lock'), antesDoInicio, antesDoInicio)
  expect(await initRepo(deps, site)).toBe(true)
  for (const [rel, texto] of Object.entries({ ...um, 'nova.html': null }))
    expect([rel, await ler(rel)]).toEqual([rel, texto])
  expect(await labels()).toEqual(['um'])

  // The finished return mustn't happen again at the next start, or it would overwrite what was
  // written since.
  await por({ 'a.html': 'três' })
  await initRepo(deps, site)
  expect(await ler('a.html')).toBe('três')
})

describe('whatever a .gitignore names', () => {
  const emCommit = async (sha: string) =>
    (await gitDaPessoa(site, 'ls-tree', '-r', '--name-only', sha)).trim().split('\n').sort()

  test('is in each checkpoint and comes back, but for node_modules and passwords, which no return touches', async () => {
    await initRepo(deps, site)
    const recuperados = {
      '.gitignore': 'fotos\n*.css\n.env*\nnode_modules\n',
      'fotos/a.jpg': 'um',
      'a.css': 'um',
      'blog/.gitignore': '*',
      'blog/a.html': 'um',
      'c.txt': 'um',
    }
    // The repository's own exclude file hides files as a .gitignore does, so c.txt must be
    // recorded in spite of it.
    await por({ ...recuperados, '.git/info/exclude': 'c.txt' })
    // None of these may be in the commit 'um'. They change to 'dois' later and must keep that
    // through the return.
    const intocados = {
      '.env': 'um',
      'blog/.env.local': 'um',
      'node_modules/a.js': 'um',
      'blog/node_modules/a.js': 'um',
    }
    await por(intocados)
    const um = (await checkpoint(deps, site, 'um'))!
    expect(await emCommit(um)).toEqual(Object.keys(recuperados).sort())

    for (const rel of ['fotos', 'a.css', 'blog/a.html']) await rm(join(site, rel), { recursive: true })
    const depois = Object.fromEntries(Object.keys(intocados).map(rel => [rel, 'dois']))
    // The .gitignore files of now don't name the passwords any more.
    await por({
      ...depois,
      'c.txt': 'dois',
      'fotos/b.jpg': 'dois',
      '.gitignore': 'fotos',
      'blog/.gitignore': '',
    })
    // Now that no .gitignore names .env, it is recorded. 'um' doesn't have it, and a plain reset
    // from here to there would delete it.
    expect(await emCommit((await checkpoint(deps, site, 'dois'))!)).toContain('.env')
    expect(await rollback(deps, site, um)).toBe(true)
    for (const [rel, texto] of Object.entries({ ...recuperados, ...depois }))
      expect([rel, await ler(rel)]).toEqual([rel, texto])
    expect(await ler('fotos/b.jpg')).toBeNull()
  })

  test('stays when one returns to a commit that was made without it', async () => {
    await por({ '.gitignore': 'fotos', 'fotos/a.jpg': 'um', 'index.html': 'um', 'node_modules/a.js': 'um' })
    await gitDaPessoa(site, 'init', '-q')
    // Plain git heeds the .gitignore, so this commit lacks fotos/a.jpg but holds
    // node_modules/a.js, the reverse of what a checkpoint records.
    await gitDaPessoa(site, 'add', '-A')
    await gitDaPessoa(site, '-c', 'user.name=a', '-c', 'user.email=a@a', 'commit', '-qm', 'da pessoa')
    const [antigo] = await listCheckpoints(deps, site)
    await por({ 'index.html': 'dois', 'sobre.html': 'dois', 'node_modules/b.js': 'dois' })
    await rm(join(site, '.gitignore'))
    expect(await emCommit((await checkpoint(deps, site, 'dois'))!)).toEqual([
      'fotos/a.jpg',
      'index.html',
      'sobre.html',
    ])
    // The old commit has neither fotos/a.jpg nor sobre.html, but its .gitignore names only the
    // first. So the photo stays, while the page, which came later, goes.
    expect(await rollback(deps, site, antigo!.sha)).toBe(true)
    const esperado = {
      'fotos/a.jpg': 'um',
      'index.html': 'um',
      'sobre.html': null,
      'node_modules/b.js': 'dois',
    }
    for (const [rel, texto] of Object.entries(esperado)) expect([rel, await ler(rel)]).toEqual([rel, texto])
  })
})

// Each row gives `core.ignorecase` the value that is wrong for its kind of disk: 'true' where
// letter case counts, 'false' where it doesn't.
test.each([
  ['counts', 'true'],
  ['doesn’t count', 'false'],
])(
  'a name that changes only its letter case is recorded, and comes back, where that %s',
  async (caixa, deAntes) => {
    await por({ 'Logo.png': 'logo', 'Img/a.png': 'foto' })
    const um = (await checkpoint(deps, site, 'um'))!
    // The site was made on a disk of the other kind.
    await gitDaPessoa(site, 'config', 'core.ignorecase', deAntes)
    // A disk without letter case finds the configuration of the repository by this name, too.
    if (caixa !== 'counts') await writeFile(join(site, '.git/CONFIG'), '', { flag: 'a' })
    for (const nome of ['Logo.png', 'Img']) await rename(join(site, nome), join(site, nome.toLowerCase()))
    const dois = await checkpoint(deps, site, 'dois')
    // The whole list is compared, as an old name left beside the new one would be wrong as well.
    expect(await gitDaPessoa(site, 'ls-tree', '-r', '--name-only', dois!)).toBe('img/a.png\nlogo.png\n')
    expect(await rollback(deps, site, um)).toBe(true)
    // The folder is listed because reading 'Logo.png' would also succeed with logo.png on a disk
    // without letter case.
    expect((await readdir(site)).sort()).toEqual(['.git', 'Img', 'Logo.png'])
  },
)

test.runIf(process.platform === 'linux')(
  'a site that has come from a Mac may have files here whose names differ in letter case alone',
  async () => {
    await por({ 'logo.png': 'um' })
    await checkpoint(deps, site, 'um')
    // With this setting git takes Logo.png for the logo.png it already knows. The checkpoint must
    // record two files all the same.
    await gitDaPessoa(site, 'config', 'core.ignorecase', 'true')
    await por({ 'Logo.png': 'outro' })
    const dois = (await checkpoint(deps, site, 'dois'))!
    await por({ 'Logo.png': '', 'logo.png': '' })
    expect(await rollback(deps, site, dois)).toBe(true)
    expect([await ler('logo.png'), await ler('Logo.png')]).toEqual(['um', 'outro'])
  },
)

test('a site that has moved away meanwhile isn’t made anew', async () => {
  await rename(site, `${site} mudou`)
  expect(await checkpoint(deps, site, 'tarde')).toBeNull()
  // Had the checkpoint made the folder again, it would stand here beside the moved one.
  expect(await readdir(dirname(site))).toEqual(["d'Ávila - Copy mudou"])
})

test('a look into a folder makes no checkpoint', async () => {
  await por({ 'img/a.png': 'foto' })
  await checkpoint(deps, site, 'um')
  // Finder and Windows Explorer leave such files behind when somebody merely opens a folder.
  await por({ '.DS_Store': '', 'img/Thumbs.db': '' })
  expect(await checkpoint(deps, site, 'dois')).toBeNull()
})

test('a return that fails at one file leaves none of the older state', async () => {
  await por({ 'a.html': 'um', 'velha.html': 'um' })
  const um = (await checkpoint(deps, site, 'um'))!
  await rm(join(site, 'velha.html'))
  await por({ 'a.html': 'dois' })
  await checkpoint(deps, site, 'dois')
  const gitPath = join(casa, 'git')
  // Stands in for git: a command that ends in `--hard` and the sha of 'um' writes one old file and
  // fails with 128, and whatever else is asked goes on to the real git. The relative path works
  // only if git is started in the site.
  const parar = `case "$*" in *"--hard ${um}") echo um > velha.html; exit 128;; esac`
  await writeFile(gitPath, `#!/bin/sh\n${parar}\nexec "${deps.gitPath}" "$@"\n`, { mode: 0o755 })
  expect(await rollback({ gitPath }, site, um)).toBe(false)
  expect([await ler('a.html'), await ler('velha.html')]).toEqual(['dois', null])
})

test.each(['a return', 'a return and what undoes it'])(
  '%s that stops halfway leaves the site as it was',
  async quais => {
    await por({ 'a.html': 'um', 'b.html': 'um' })
    const um = (await checkpoint(deps, site, 'um'))!
    await por({ 'a.html': 'dois', 'b.html': 'dois' })
    await checkpoint(deps, site, 'dois')
    await por({ 'b.html': 'solto', 'novo.html': 'novo' })
    // As with a full disk, where git has removed the files before it finds that it can't write them.
    const gitPath = join(casa, 'git')
    // In the first row only the reset to 'um' fails. In the second the sha is empty, so the
    // pattern fits each `--hard` with an argument after it, also one meant to bring the site back.
    const parar = `case "$*" in *"--hard ${quais === 'a return' ? um : ''}"*) rm -f a.html b.html; exit 128;; esac`
    await writeFile(gitPath, `#!/bin/sh\n${parar}\nexec "${deps.gitPath}" "$@"\n`, { mode: 0o755 })

    expect(await rollback({ gitPath }, site, um)).toBe(false)
    expect(await Promise.all(['a.html', 'b.html', 'novo.html'].map(ler))).toEqual(['dois', 'solto', 'novo'])
    expect(await labels()).toEqual(['dois', 'um'])
    // The blank before M means that nothing is staged: the index, too, is as it was before the
    // return.
    expect(await gitDaPessoa(site, 'status', '--porcelain')).toBe(' M b.html\n?? novo.html\n')
  },
)

test('a label is any text, and its secrets stay out of the history', async () => {
  await initRepo(deps, site)
  secretValues.add('senha-do-servidor')
  // Pairs of what is asked for and what the list shows. An option and a line with # stay text, and
  // control characters and line breaks shrink to single spaces. A balloon takes two UTF-16 units,
  // and a cut must not leave half of one.
  const casos = [
    ['--amend', '--amend'],
    ['\n# troque o título\r\n\tpor "Olá"\u001f\0 ', '# troque o título por "Olá"'],
    ['use senha-do-servidor', 'use [redigido]'],
    [`${'x'.repeat(193)}🎈🎈`, 'x'.repeat(193)],
    ['', ''],
  ] as const
  for (const [i, [label]] of casos.entries()) {
    // Each round needs new content, as an unchanged site gets no checkpoint and its label would be
    // lost.
    await por({ 'n.txt': `${i}` })
    expect(await checkpoint(deps, site, label)).toMatch(/^[\da-f]{7,}$/)
  }
  secretValues.delete('senha-do-servidor')
  // The list has the newest first. Reversed, it begins with the checkpoint of `initRepo`, which is
  // dropped, and the five labels follow in the order of `casos`.
  expect((await labels()).reverse().slice(1)).toEqual(casos.map(([, visto]) => visto))
})

test('a site inside another repository gets its own, and the other one is never touched', async () => {
  await gitDaPessoa(casa, 'init', '-q')
  await por({ 'carta.txt': 'rascunho' }, casa)
  await gitDaPessoa(casa, 'add', 'carta.txt')

  // Git searches the parent folders for a repository, so without care the outer one would answer
  // here.
  expect(await listCheckpoints(deps, site)).toEqual([])
  await por({ 'index.html': 'um' })
  await initRepo(deps, site)
  const [{ sha } = { sha: '' }] = await listCheckpoints(deps, site)
  await por({ 'index.html': 'dois' })
  await checkpoint(deps, site, 'dois')
  expect(await rollback(deps, site, sha)).toBe(true)
  expect(await ler('index.html')).toBe('um')
  // The draft is still staged and not committed. `-uno` keeps the untracked files of the home out
  // of the answer.
  expect(await gitDaPessoa(casa, 'status', '--porcelain', '-uno')).toBe('A  carta.txt\n')
})

test('neither the person’s git configuration nor the site’s attributes change or leave out a file', async () => {
  // Each setting would do harm in its own way: ignore lists leave images out, `autocrlf` and the
  // filter change contents, colours and signatures mix into the output, and signing may stop the
  // commit.
  await por(
    {
      '.gitconfig': `
[core]
  autocrlf = true
  excludesFile = ${join(casa, 'ignorar')}
  hooksPath = ${join(casa, 'ganchos')}
  abbrev = 40
[init]
  templateDir = ${join(casa, 'modelo')}
[color]
  ui = always
[commit]
  gpgSign = true
[log]
  showSignature = true
[filter "x"]
  clean = "tr a-z A-Z"
`,
      'modelo/info/exclude': '*.jpg',
      ignorar: '*.png',
      '.config/git/ignore': '*.gif',
      '.config/git/attributes': '*.css filter=x',
    },
    casa,
  )
  const arquivos = {
    '.gitattributes': '* text=auto\n*.svg eol=crlf\n',
    'crlf.html': 'a\r\nb\r\n',
    'lf.svg': 'a\nb\n',
    'misto.css': 'a\r\nb\n',
    'a.png': 'png',
    'a.gif': 'gif',
    'a.jpg': 'jpg',
  }
  await por(arquivos)
  const sha = (await checkpoint(deps, site, 'tudo'))!
  // `abbrev = 40` in the configuration would give the full 40 characters.
  expect(sha).toMatch(/^.{7,12}$/)
  // With the files gone, what is compared at the end can only come from the commit, line endings
  // included.
  for (const rel of Object.keys(arquivos)) await rm(join(site, rel))
  await checkpoint(deps, site, 'nada')
  expect(await rollback(deps, site, sha)).toBe(true)
  for (const [rel, texto] of Object.entries(arquivos)) expect([rel, await ler(rel)]).toEqual([rel, texto])
})

test('what is set in the repository itself stops no checkpoint and leads none elsewhere', async () => {
  await gitDaPessoa(site, 'init', '-q')
  await gitDaPessoa(site, 'config', 'commit.gpgSign', 'true')
  // Followed, this setting would make the whole home the work tree: a checkpoint would record
  // carta.txt, and the return would set it back to 'um'.
  await gitDaPessoa(site, 'config', 'core.worktree', casa)
  await por({ '.git/hooks/pre-commit': '#!/bin/sh\nexit 1\n' })
  await chmod(join(site, '.git/hooks/pre-commit'), 0o755)
  const mudar = (texto: string) =>
    Promise.all([por({ 'index.html': texto }), por({ 'carta.txt': texto }, casa)])
  await mudar('um')
  const um = (await checkpoint(deps, site, 'um'))!
  await mudar('dois')
  expect(await rollback(deps, site, um)).toBe(true)
  expect([await ler('index.html'), await readFile(join(casa, 'carta.txt'), 'utf8')]).toEqual(['um', 'dois'])
  // A single line: the return dropped 'dois', and the one commit left bears the application's
  // name, as the person has set none.
  expect(await gitDaPessoa(site, 'log', '--format=%an <%ae>')).toBe('Mivo <mivo@localhost>\n')
})

describe('no checkpoint is lost', () => {
  test('when more is asked for meanwhile: each step waits for the one before', async () => {
    await por({ 'index.html': 'um' })
    const um = (await checkpoint(deps, site, 'um'))!
    await por({ 'index.html': 'dois' })
    // Both are asked for at once. If the return didn't wait, it could put 'um' into index.html
    // before the checkpoint had recorded 'dois'.
    const [dois, voltou] = await Promise.all([checkpoint(deps, site, 'dois'), rollback(deps, site, um)])
    expect(await gitDaPessoa(site, 'show', `${dois}:index.html`)).toBe('dois')
    expect([voltou, await ler('index.html'), await labels()]).toEqual([true, 'um', ['um']])
  })

  test.each(['config.lock', 'index.lock', 'HEAD.lock', 'refs/heads/main.lock'])(
    'to the %s of a git that was killed',
    async nome => {
      // The configuration is written only while a repository is made.
      if (nome !== 'config.lock') await initRepo(deps, site)
      // For config.lock there is no repository yet: `por` makes a .git folder that holds nothing
      // but the lock.
      await por({ 'index.html': 'um', [`.git/${nome}`]: '' })
      // A day old, the lock belongs to no git still at work, and nobody will ever remove it.
      const ontem = Date.now() / 1000 - 86_400
      await utimes(join(site, '.git', nome), ontem, ontem)
      expect(await checkpoint(deps, site, 'um')).not.toBeNull()
    },
  )

  test('to another program that looks at the site just then', async () => {
    await initRepo(deps, site)
    // This lock is fresh, so its owner may still be at work: the checkpoint has to wait for it
    // instead of giving up.
    await por({ 'index.html': 'um', '.git/index.lock': '' })
    const feito = checkpoint(deps, site, 'um')
    // Long enough for the checkpoint to meet the lock before it goes.
    await pausa(150)
    await rm(join(site, '.git/index.lock'))
    expect(await feito).not.toBeNull()
  })

  test('to repositories inside the site: their files are recorded like all others', async () => {
    await por({ 'modelo/x.html': 'um', 'modelo/tema/y.html': 'um' })
    // By itself git doesn't take in the files of a repository within another one. Here one even
    // lies inside the other.
    for (const pasta of ['modelo', 'modelo/tema']) await gitDaPessoa(join(site, pasta), 'init', '-q')
    const um = (await checkpoint(deps, site, 'um'))!
    await rm(join(site, 'modelo'), { recursive: true })
    await checkpoint(deps, site, 'dois')
    expect(await rollback(deps, site, um)).toBe(true)
    expect([await ler('modelo/x.html'), await ler('modelo/tema/y.html')]).toEqual(['um', 'um'])
  })
})
