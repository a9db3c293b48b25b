/*
 * Checks how a tool call becomes a line of the ledger. The table covers the pure functions that
 * choose the verb and the target; the Ledger tests then follow a line through masking, numbering,
 * sending and the later checkpoint mark. Masking reads secretValues, a set that the whole module
 * shares, so a test that adds to it has to be undone.
 */
import { afterEach, describe, expect, test, vi } from 'vitest'
import type { LedgerEntry } from '../../shared/registros/agente'
import { secretValues } from '../security/redact'
import { describeTarget, Ledger, type NovaLinha, verbFor, verbNoInfinitivo } from './ledger'

// Rows with two fields fix which one wins: a command beats a path, and a path beats a pattern. An
// empty file_path is passed over for notebook_path. 'constructor' falls to 'rodou' because a Map,
// unlike a plain object, has no inherited keys. A connector ignores its input, even a command, and
// a missing part of its name becomes '?'.
test.each<[string, Record<string, unknown>, string, string, string]>([
  ['Read', { file_path: '/s/loja/src/css/base.css' }, 'leu', 'ler', 'css/base.css'],
  ['Write', { file_path: 'C:\\loja\\index.html' }, 'criou', 'criar', 'loja/index.html'],
  ['Read', { file_path: '/casa/Loja/Loja - Copy/index.html' }, 'leu', 'ler', 'index.html'],
  ['NotebookEdit', { file_path: '', notebook_path: 'a.ipynb' }, 'editou', 'editar', 'a.ipynb'],
  ['Grep', { pattern: 'h1' }, 'procurou', 'procurar', 'h1'],
  ['Grep', { pattern: 'h1', path: 'src/' }, 'procurou', 'procurar', 'src'],
  ['Bash', { command: 'npm run build', path: 'x' }, 'rodou', 'rodar', 'npm run build'],
  ['Task', {}, 'rodou', 'rodar', 'Task'],
  ['constructor', {}, 'rodou', 'rodar', 'constructor'],
  ['WebFetch', { url: 'https://exemplo.com:8080/a?b' }, 'abriu', 'abrir', 'exemplo.com:8080'],
  ['WebFetch', { url: 'exemplo' }, 'abriu', 'abrir', 'url invalida'],
  ['SandboxNetworkAccess', { host: 'exemplo.com' }, 'abriu', 'abrir', 'exemplo.com'],
  ['WebSearch', { query: 'x' }, 'abriu', 'abrir', 'WebSearch'],
  ['TodoWrite', {}, 'planejou', 'planejar', 'TodoWrite'],
  ['Skill', { skill: 'site:cores' }, 'usou', 'usar', 'cores'],
  ['mcp__github__create_issue', { command: 'ls' }, 'conectou', 'conectar', 'github: create_issue'],
  ['mcp__github', {}, 'conectou', 'conectar', 'github: ?'],
])('%s with %j is told as "%s" or "%s" %s', (ferramenta, input, verbo, infinitivo, alvo) => {
  expect([verbFor(ferramenta), verbNoInfinitivo(ferramenta), describeTarget(ferramenta, input)]).toEqual([
    verbo,
    infinitivo,
    alvo,
  ])
})

describe('Ledger', () => {
  afterEach(() => secretValues.delete('uma-chave-de-teste'))

  const linha = (target: string): NovaLinha => ({
    verb: 'rodou',
    target,
    severity: 'normal',
    flags: [],
    downstreamOfExternal: false,
  })

  test('masks a line, numbers it and sends it on', () => {
    secretValues.add('uma-chave-de-teste')
    const emit = vi.fn<(entry: LedgerEntry) => void>()
    const ledger = new Ledger('/home/ana', '/home/ana/sites/loja', emit)
    // The project lies inside the home folder, so its longer path has to be replaced first, or the
    // result would be ~/SITES/loja/a. It's also found in other letter case.
    const entry = ledger.append(linha('cp /home/ana/SITES/loja/a /home/ana/b uma-chave-de-teste'))
    expect(entry).toMatchObject({ id: 1, target: 'cp <projeto>/a ~/b [redigido]' })
    expect(new Date(entry.at).toISOString()).toBe(entry.at)
    expect(emit).toHaveBeenCalledExactlyOnceWith(entry)
  })

  test('keeps the latest 5,000 lines and never uses a number twice', () => {
    const ledger = new Ledger('', '', () => {})
    for (let i = 1; i <= 5_001; i++) ledger.append(linha('x'))
    expect([ledger.entries().length, ledger.entries()[0]?.id]).toEqual([5_000, 2])
    ledger.clear()
    ledger.attachCheckpoint('abc')
    expect(ledger.entries()).toEqual([])
    expect(ledger.append(linha('x')).id).toBe(5_002)
  })

  test('a checkpoint marks the last line of its turn, which is sent once more', () => {
    const enviadas: LedgerEntry[] = []
    const ledger = new Ledger('', '', linha => enviadas.push(linha))
    const [, segunda] = [ledger.append(linha('a')), ledger.append(linha('b'))]
    ledger.append(linha('revisão'))
    // Without the second argument the mark would go to id 3, the latest line. The marked line is a
    // copy, so segunda itself still has no checkpoint.
    ledger.attachCheckpoint('abc', segunda.id)
    expect(ledger.entries().map(({ checkpoint }) => checkpoint)).toEqual([undefined, 'abc', undefined])
    expect(enviadas.at(-1)).toEqual({ ...segunda, checkpoint: 'abc' })
  })
})
