/*
 * Installs and removes connectors in a folder made for each test, with small scripts published in
 * place of the real packages. A test first publishes what npm is to find, then calls the
 * installer, and judges by its answer, the collected log and the scripts left on disk. Folder,
 * home and log are set anew before each test, so none sees the packages or measured costs of
 * another.
 */
import { mkdir, readFile, rm, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { conector, publicarPacotes } from '../../../test/dubles/conectores'
import { usarPastaDeDados } from '../../base/disco/dados'
import { killAll } from '../../base/processos/encerrar'
import { secretValues } from '../../base/security/redact'
import { findEntry } from './catalogo'
import type { LerChave } from './chaves'
import { lerCustos } from './custos'
import type { Conexao } from './definicao'
import { instalarConexao, instalarPacote, removerConexao } from './instalar'
import { nomeDoPacote } from './pacotes'

const SEM_CHAVE: LerChave = () => null
const CHAVE = 'chave-secreta-123'

let pasta: string
let log: string
const anotar = (texto: string) => void (log += texto)
beforeEach(async () => {
  pasta = await pastaDoTeste()
  log = ''
  usarPastaDeDados(pasta)
  // The home folder has one variable on Windows and another elsewhere, so both are set. npm reads
  // its .npmrc from there, which the last test relies on.
  vi.stubEnv('HOME', join(pasta, 'casa'))
  vi.stubEnv('USERPROFILE', join(pasta, 'casa'))
  onTestFinished(() => void vi.unstubAllEnvs())
})

async function publicar(pacotes: Record<string, string>): Promise<void> {
  const { fechar } = await publicarPacotes(join(pasta, 'casa'), pacotes)
  onTestFinished(fechar)
}

/**
 * The version is cut from the spec, so the old and the new version of a package share one path.
 */
const noPacote = (spec: string, arquivo: string) =>
  join(pasta, 'mcp-servers/node_modules', nomeDoPacote(spec), arquivo)
/**
 * A missing file becomes null, which the tests read as a package that isn't installed.
 */
const script = (spec: string) => readFile(noPacote(spec, 'servidor.cjs'), 'utf8').catch(() => null)

test('connectors stay beside each other until they are removed, and a new version takes the place of the old one', async () => {
  const [pensar, memoria] = ['pensar', 'memoria-mcp'].map(id => findEntry(id)!)
  const novo: Conexao = { ...pensar!, pkg: pensar!.pkg.replace(/[^@]+$/, '9999.0.0') }
  await publicar({
    [pensar!.pkg]: conector('"velho"'),
    [memoria!.pkg]: conector('1'),
    [novo.pkg]: conector('"novo"'),
  })

  // Both at once, as two screens may ask for them.
  const feitas = [pensar!, memoria!].map(conexao => instalarConexao(conexao, SEM_CHAVE, anotar))
  expect(await Promise.all(feitas)).toEqual([{ ok: true }, { ok: true }])
  expect(log).toContain('[Memória respondeu: de teste]')
  // tokensDe divides the characters of the listed tools by 2.62 and rounds, so 26 stands for 67 to
  // 69 characters. A change to that divisor or to the test server's tools changes this number.
  expect(await lerCustos()).toEqual({ pensar: 26, 'memoria-mcp': 26 })
  expect(await instalarConexao(novo, SEM_CHAVE, anotar)).toEqual({ ok: true })
  expect([await script(pensar!.pkg), await script(memoria!.pkg)]).toEqual([
    expect.stringContaining('"novo"'),
    expect.any(String),
  ])

  await removerConexao(novo)
  // Memória is still there in its version and has a recorded cost, so this answers without running
  // npm or greeting the server.
  expect(await instalarConexao(memoria!, SEM_CHAVE, anotar)).toEqual({ ok: true })
  expect([await script(pensar!.pkg), await script(memoria!.pkg)]).toEqual([null, expect.any(String)])
}, 60_000)

test('an install that was cut off is made anew, with all that it may have spoiled', async () => {
  const [pensar, memoria] = ['pensar', 'memoria-mcp'].map(id => findEntry(id)!)
  await publicar({ [pensar!.pkg]: conector('1'), [memoria!.pkg]: conector('1') })
  await instalarConexao(memoria!, SEM_CHAVE, anotar)
  const cortada = instalarConexao(pensar!, SEM_CHAVE, anotar)
  // baixar makes its marker folder before it logs this line, so the kill can't come before the
  // marker exists.
  await expect.poll(() => log).toContain('[instalando Pensar')
  // The marker is removed only when npm ends with an exit code. A process ended by a signal has
  // none, so the marker stays for the next try to find.
  killAll()
  expect(await cortada).toMatchObject({ ok: false })

  // An installation that was cut off leaves only the beginning of a package.
  const manifesto = noPacote(pensar!.pkg, 'package.json')
  await mkdir(dirname(manifesto), { recursive: true })
  // The manifest names the wanted version, so without the marker jaInstalado would take this stub
  // for a whole package.
  await writeFile(manifesto, JSON.stringify({ version: pensar!.pkg.split('@').at(-1) }))
  // Memória keeps its manifest but loses its script. It comes back only because the next install
  // deletes all of node_modules and npm restores what its list names.
  await rm(noPacote(memoria!.pkg, 'servidor.cjs'))
  expect(await instalarConexao(pensar!, SEM_CHAVE, anotar)).toEqual({ ok: true })
  expect([await script(pensar!.pkg), await script(memoria!.pkg)]).toEqual([
    expect.any(String),
    expect.any(String),
  ])
}, 60_000)

test('one that doesn’t start is refused at every try, in its own words but without the key', async () => {
  // redact has to know the key to hide it. The set outlives the test, so the key is taken out
  // again afterwards.
  secretValues.add(CHAVE)
  onTestFinished(() => secretValues.delete(CHAVE))
  const tavily = findEntry('tavily')!
  const comChave: LerChave = () => CHAVE
  await publicar({
    [tavily.pkg]: `console.error('Starting up\\nError: invalid key ' + process.env.TAVILY_API_KEY); process.exit(1)`,
  })
  // The reason starts at the first line that speaks of a fault, so "Starting up" is left out.
  const motivo = 'o servidor encerrou (código 1): Error: invalid key [redigido]'
  expect(await instalarConexao(tavily, comChave, anotar)).toEqual({ ok: false, motivo })
  // The failed try removed the package and recorded no cost, so this one installs and greets
  // again.
  expect(await instalarConexao(tavily, comChave, anotar)).toEqual({ ok: false, motivo })
  expect(log).not.toContain(CHAVE)
  // Without its key, nobody can tell whether the server starts.
  expect(await instalarConexao(tavily, SEM_CHAVE, anotar)).toEqual({ ok: true })
  // Servers of the public registry are brought here before they are switched on.
  await instalarPacote(tavily.pkg, tavily.name, anotar)
  // The package is already here, but without a recorded cost it still has to be greeted.
  expect(await instalarConexao(tavily, comChave, anotar)).toEqual({ ok: false, motivo })
}, 60_000)

test('the package of the hosted services stays when one of them goes, and tells nothing of the next one’s key', async () => {
  const [notion, github] = ['notion', 'github'].map(id => findEntry(id)!)
  await publicar({
    [notion!.pkg]:
      `console.log(JSON.stringify({ jsonrpc: '2.0', id: 1, error: { message: 'Bad credentials' } })); setInterval(() => {}, 1e6)`,
  })
  // Succeeds although the script answers with an error: a refusal counts only if the server is
  // greeted and no required key is missing.
  expect(await instalarConexao(notion!, SEM_CHAVE, anotar)).toEqual({ ok: true })
  await removerConexao(notion!)
  expect(await script('mcp-remote')).not.toBeNull()
  // The script stays alive after its message, so this comes from the error reply to the greeting
  // and not from the end of the process.
  const motivo = 'o servidor recusou: Bad credentials'
  expect(await instalarConexao(github!, () => CHAVE, anotar)).toEqual({ ok: false, motivo })
  expect(await script('mcp-remote')).not.toBeNull()
}, 60_000)

test('who has no internet is told so', async () => {
  await publicar({})
  // Without retries npm gives up at the first failed connection, and its error output is then
  // matched against SEM_REDE to choose the message.
  await writeFile(join(pasta, 'casa/.npmrc'), 'registry=http://127.0.0.1:9\nfetch-retries=0')
  expect(await instalarConexao(findEntry('exa')!, SEM_CHAVE, anotar)).toEqual({
    ok: false,
    motivo: 'sem internet para baixar o servidor. confira a rede e tente de novo',
  })
}, 60_000)
