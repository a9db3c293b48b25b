/*
 * Checks how a tool call is put into words: the verb in the past, the same verb in the infinitive,
 * and the target taken from the input. Each row runs all three functions on one call, so a tool's
 * verbs and target are seen together.
 */
import { expect, test } from 'vitest'
import { describeTarget, verbFor, verbNoInfinitivo } from './chamadas'

// Rows with several fields fix which one wins: a command comes before a path, a path before a
// pattern, and an empty path is passed over. A working copy's folder is dropped, leaving
// "index.html". The name "constructor" must get the default verb, which a lookup in a plain object
// would miss by finding an inherited member.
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
  ['WebFetch', { url: 'exemplo' }, 'abriu', 'abrir', 'url inválida'],
  ['SandboxNetworkAccess', { host: 'exemplo.com' }, 'abriu', 'abrir', 'exemplo.com'],
  ['WebSearch', { query: 'x' }, 'abriu', 'abrir', 'WebSearch'],
  ['TodoWrite', {}, 'planejou', 'planejar', 'TodoWrite'],
  ['Skill', { skill: 'site:cores' }, 'usou', 'usar', 'cores'],
  ['Skill', { skill: 'secoes' }, 'usou', 'usar', 'seções'],
  ['mcp__github__create_issue', { command: 'ls' }, 'conectou', 'conectar', 'GitHub: create_issue'],
  ['mcp__github', {}, 'conectou', 'conectar', 'GitHub: ?'],
])('%s with %j is told as "%s" or "%s" %s', (ferramenta, input, verbo, infinitivo, alvo) => {
  expect([verbFor(ferramenta), verbNoInfinitivo(ferramenta), describeTarget(ferramenta, input)]).toEqual([
    verbo,
    infinitivo,
    alvo,
  ])
})
