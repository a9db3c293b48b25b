/*
 * Runs containPath on a real folder tree in the temporary directory, because links, missing
 * targets and permissions have to be answered by the system itself. beforeAll builds a site, a
 * folder `fora` beside it and the links that the tests share; containPath only looks, so asking
 * leaves the tree as it was. `pedir` asks with the intent to write unless a test says otherwise.
 * Refusals are told apart by reason, and often by detail, which shows the check that stopped the
 * path.
 */
import { chmod, mkdir, mkdtemp, realpath, rm, symlink, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { comoNo } from '../../../test/apoio/sistema'
import { type ContainmentOptions, containPath } from './paths'

/** Windows reads ".." as text: it takes back the name before it, also that of a link, which others follow first. */
const WINDOWS = process.platform === 'win32'
/**
 * From site/paginas this reads as site/index.html. The system follows `raso` first, by way of
 * `atalho`, back to site/paginas, and three climbs from there end above the temporary base.
 */
const TORTO = 'fundo/raso/../../../index.html'

let base: string
let realRoot: string

beforeAll(async () => {
  // The temporary directory may itself be reached through a link, and realRoot has to be a real
  // path, or every canonical path would seem to lie outside it.
  base = await realpath(await mkdtemp(join(tmpdir(), 'caminhos-')))
  realRoot = join(base, 'site')
  const fora = join(base, 'fora')
  for (const pasta of [join(realRoot, 'paginas', 'fundo'), join(realRoot, '.git'), fora])
    await mkdir(pasta, { recursive: true })
  for (const arquivo of [join(realRoot, 'index.html'), join(fora, 'segredo.txt')])
    await writeFile(arquivo, 'x')

  // A relative target starts at the link's own folder. ainda-nao.txt and nova.html are never
  // created, so realpath calls those links missing and the walk has to read the links themselves.
  const elos: Record<string, string> = {
    atalho: 'paginas',
    saida: fora,
    'arquivo-de-fora': join(fora, 'segredo.txt'),
    'promessa-fora': join(fora, 'ainda-nao.txt'),
    'promessa-dentro': 'paginas/nova.html',
    // Inside the site when read as text, but the system follows the first link and climbs from there.
    'promessa-torta': 'saida/../ainda-nao.txt',
    repositorio: '.git',
    fluxo: 'index.html:oculto',
    'eco-1': 'eco-2',
    'eco-2': 'eco-1',
    'paginas/fundo/raso': '../../atalho',
  }
  // The type matters only on Windows, where a junction needs no special rights; other systems
  // ignore it.
  for (const [nome, alvo] of Object.entries(elos)) await symlink(alvo, join(realRoot, nome), 'junction')
})
afterAll(() => rm(base, { recursive: true, force: true }))

const pedir = (candidate: string, mais: Partial<ContainmentOptions> = {}) =>
  containPath({ realRoot, candidate, intent: 'write', ...mais })

// Columns: title, path asked, relative answer, whether it existed. For a/b/c.html the walk climbs
// past three missing names to the root and joins them on again; for atalho/nova.html it stops at
// the link, whose real path is paginas.
test.each([
  ['an existing file', 'index.html', 'index.html', true],
  ['a file in folders that do not exist yet', 'a/b/c.html', 'a/b/c.html', false],
  ['a path that climbs and stays inside', 'paginas/../index.html', 'index.html', true],
  ['names that begin with two dots', '..notas/...x', '..notas/...x', false],
  ['through a link that stays inside', 'atalho/nova.html', 'paginas/nova.html', false],
  ['a link whose target, inside, does not exist yet', 'promessa-dentro', 'paginas/nova.html', false],
  ['names that only resemble devices', 'console/nulo.txt/com10', 'console/nulo.txt/com10', false],
])('accepts %s', async (_, candidate, rel, existed) => {
  const canonical = join(realRoot, rel)
  expect(await pedir(candidate)).toEqual({ ok: true, canonical, relative: rel, existed })
  // The absolute form has to arrive at the same place as the relative one.
  expect(await pedir(join(realRoot, candidate))).toMatchObject({ ok: true, canonical })
})

test('on a Mac, a folder called "São" is the same in whatever characters', async () => {
  // The same name in composed and in decomposed characters. Compared as they stand, the candidate
  // would read as "../São/é.html" and be refused, so conter passes both sides through composto.
  const [aqui, doFinder] = ['São', 'São'.normalize('NFD')].map(nome => join(base, nome)) as [string, string]
  await mkdir(doFinder)
  // A link, as only a Mac finds the folder by both spellings.
  await symlink(doFinder, aqui, 'junction').catch(() => {})
  comoNo('darwin')
  const pedido = { realRoot: doFinder, candidate: join(aqui, 'é.html'), intent: 'write' } as const
  expect(await containPath(pedido)).toMatchObject({ ok: true, relative: 'é.html' })
})

test('the root itself may be read, never written', async () => {
  // Three spellings of the root, whose relative path is empty. With no name to check, only the
  // explicit test on the intent refuses a write.
  for (const candidate of ['', '.', realRoot]) {
    expect(await pedir(candidate, { intent: 'read' })).toMatchObject({
      ok: true,
      relative: '',
      existed: true,
    })
    expect(await pedir(candidate)).toEqual({ ok: false, reason: 'root-itself', detail: realRoot })
  }
})

// The detail is a fixed text for checks on the raw string, the offending name for checks on parts,
// and the relative path for an escape. 32,768 is one above the limit. With backslashes, Windows
// resolves a\..\..\b to ../b; elsewhere it is a single name to the system, yet splitComponents
// still finds the ".." in it. ".git./config" fails on its trailing dot because that check comes
// before the denied names.
test.each([
  ['a\0b', 'nul-byte', 'byte nulo no caminho'],
  ['a\tb', 'control-char', 'caractere de controle'],
  ['x'.repeat(32_768), 'too-long', '32768 caracteres'],
  ['\\\\?\\C:\\x', 'device-path', 'namespace de dispositivo'],
  ['//./x', 'device-path', 'namespace de dispositivo'],
  ['\\/servidor/x', 'unc-path', 'caminho UNC'],
  ['a/index.html:oculto', 'alt-data-stream', 'a/index.html:oculto'],
  ['../fora/segredo.txt', 'escapes-root', '../fora/segredo.txt'],
  ['..', 'escapes-root', '..'],
  ['a\\..\\..\\b', 'escapes-root', WINDOWS ? '../b' : '..'],
  ['a/b./c', 'trailing-dot-or-space', 'b.'],
  ['.git./config', 'trailing-dot-or-space', '.git.'],
  ['que?', 'invalid-char', 'que?'],
  ['a/NUL.txt', 'reserved-device-name', 'NUL.txt'],
  ['lpt9.log', 'reserved-device-name', 'lpt9.log'],
  ['com\u00b9', 'reserved-device-name', 'com\u00b9'],
  ['aux .html', 'reserved-device-name', 'aux .html'],
  ['a/.GIT/config', 'denied-subtree', '.GIT'],
  ['a\\.Claude\\x', 'denied-subtree', '.Claude'],
  ['.mivo', 'denied-subtree', '.mivo'],
  ['b/.mcp.json', 'denied-subtree', '.mcp.json'],
  // What some file systems take for the same name: a letter that folds to another, a mark without width.
  ['.mcp.j\u017fon', 'denied-subtree', '.mcp.j\u017fon'],
  ['.g\u200cit/hooks', 'denied-subtree', '.g\u200cit'],
])('refuses %j as %s', async (candidate, reason, detail) => {
  // Asked as a read, to show that these paths are closed even to the mildest intent.
  expect(await pedir(candidate, { intent: 'read' })).toEqual({ ok: false, reason, detail })
})

// Every path here looks harmless as text and passes the first check of names. The refusal comes
// from the walk, or from the second check on the real path: "repositorio/config" turns into
// ".git/config".
test.each([
  ['a folder outside', 'saida/novo.txt', 'escapes-root'],
  ['a file outside', 'arquivo-de-fora', 'escapes-root'],
  ['a file outside that a write would create', 'promessa-fora', 'escapes-root'],
  ...(WINDOWS ? [] : [['a file outside, by way of another link', 'promessa-torta', 'escapes-root']]),
  ['a denied folder', 'repositorio/config', 'denied-subtree'],
  ['a stream hidden behind a file', 'fluxo', 'alt-data-stream'],
  ['each other', 'eco-1/x', 'symlink-loop'],
])('refuses a way through links to %s', async (_, candidate, reason) => {
  expect(await pedir(candidate)).toMatchObject({ ok: false, reason })
})

test('an absolute path keeps its streams and its other drives out', async () => {
  // A colon in an absolute path gets past the early check, which must allow for drive letters, so
  // the check of each name has to catch it.
  const fluxo = join(realRoot, 'a:b')
  expect(await pedir(fluxo)).toEqual({ ok: false, reason: 'alt-data-stream', detail: 'a:b' })
  // "site-2" begins with the text of the root, so comparing prefixes would take it for inside.
  expect(await pedir(join(base, 'site-2', 'x'))).toMatchObject({ reason: 'escapes-root' })
})

test.skipIf(!process.seteuid)('a folder that cannot be read is no way in', async () => {
  const fechada = join(realRoot, 'fechada')
  await mkdir(fechada)
  // mkdtemp leaves the base open to its owner alone. It is opened so that, after the change of
  // user, only `fechada` stands in the way.
  for (const [pasta, modo] of [
    [base, 0o755],
    [fechada, 0],
  ] as const)
    await chmod(pasta, modo)
  const eu = process.geteuid!()
  if (eu === 0) process.seteuid!(65_534) // Nothing is closed to root.
  try {
    const detail = join(fechada, 'x')
    expect(await pedir('fechada/x')).toEqual({ ok: false, reason: 'unreadable-ancestor', detail })
  } finally {
    // The user comes back first, since only the owner or root may change the mode. Without the
    // mode restored, afterAll might be unable to empty the folder.
    process.seteuid!(eu)
    await chmod(fechada, 0o700)
  }
})

// Targets count from paginas, the folder of the link to be. Unlike an ordinary path, a target must
// exist already: nada.html would be inside but is refused. A null reason marks the accepted row.
test.each([
  [undefined, 'symlink-target-missing', 'alvo não informado'],
  ['nada.html', 'symlink-target-missing', 'nada.html'],
  ['../../fora', 'symlink-target-escapes', '../../fora -> escapes-root'],
  ['../.git', 'symlink-target-escapes', '../.git -> denied-subtree'],
  // Inside when read as text, outside when the link in the middle is followed before climbing.
  ...(WINDOWS ? [] : [[TORTO, 'symlink-target-escapes', `${TORTO} -> escapes-root`] as const]),
  ['../index.html', null, null],
] as const)('a new link to %s', async (symlinkTarget, reason, detail) => {
  const resposta = await pedir('paginas/elo', { intent: 'create-symlink', symlinkTarget })
  expect(resposta).toMatchObject(
    reason ? { ok: false, reason, detail } : { ok: true, relative: 'paginas/elo' },
  )
})

test('nothing makes it throw', async () => {
  // The cast hides the missing candidate; reading it throws a TypeError, which containPath turns
  // into a refusal.
  const estranho = { realRoot, intent: 'read' } as ContainmentOptions
  expect(await containPath(estranho)).toMatchObject({ ok: false, reason: 'internal-error' })
  // Windows calls a file of such a name missing.
  if (!WINDOWS) expect(await pedir('x'.repeat(5_000))).toMatchObject({ ok: false, reason: 'internal-error' })
})
