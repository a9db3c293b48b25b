import fs from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { pastaDoTeste } from '../../../../test/apoio/pasta'
import { evaluate, mcpServerOf, type PolicyContext, type ToolCall } from './politica'

let pasta: string
let context: PolicyContext
beforeEach(async () => {
  pasta = await pastaDoTeste()
  const realRoot = join(pasta, 'site')
  await fs.mkdir(join(realRoot, 'src'), { recursive: true })
  context = {
    realRoot,
    grants: new Set(),
    isSensitiveMcp: id => !['mivo', 'playwright', 'git_hub'].includes(id),
    skillsDoMivo: () => new Set(['cores']),
    desenhando: () => false,
  }
})

const julgar = async (name: string, input: ToolCall['input'], mais: Partial<ToolCall> = {}) => {
  const { verdict, ruleId, reason } = await evaluate({ name, input, ...mais }, context)
  return [verdict, ruleId, reason]
}

test.each<[string, ToolCall['input'], ...string[]]>([
  ['Write', { file_path: '' }, 'deny', 'fs.write.sem-caminho', 'sem caminho para validar'],
  ['Write', { file_path: '../x' }, 'deny', 'fs.write.escape', 'escapes-root'],
  ['Edit', { file_path: '.claude/settings.json' }, 'deny', 'fs.write.escape', 'denied-subtree'],
  ['NotebookEdit', { notebook_path: 'a.ipynb', file_path: '../x' }, 'allow', 'fs.write.ok', 'a.ipynb'],
  ['Read', { file_path: '../x' }, 'ask', 'fs.read.fora', 'escapes-root'],
  ['Grep', { pattern: '..' }, 'allow', 'fs.read.raiz', 'cwd'],
  ['Bash', { command: 'ls' }, 'ask', 'bash.any', 'ls'],
  ['PowerShell', { command: 'ls' }, 'ask', 'bash.any', 'ls'],
  ['Skill', { skill: 'plugin:cores' }, 'allow', 'skill.ativada', 'cores'],
  ['Skill', { skill: 'update-config' }, 'ask', 'skill.desconhecida', 'update-config'],
  ['Skill', {}, 'ask', 'skill.desconhecida', 'Skill'],
  ['SandboxNetworkAccess', { host: 'exemplo.com' }, 'ask', 'sandbox.rede', 'exemplo.com'],
  ['TodoWrite', {}, 'allow', 'sem-efeito', 'TodoWrite'],
  ['WebSearch', {}, 'allow', 'web.externo', 'WebSearch'],
  ['Task', {}, 'ask', 'default', 'Task'],
  ['write', { file_path: 'a' }, 'ask', 'default', 'write'],
  ['constructor', {}, 'ask', 'default', 'constructor'],
  ['mcp__stripe__pagar', {}, 'ask', 'mcp.sensivel', 'stripe'],
])('%s with %j: %s, by %s', async (name, input, ...decisao) => {
  expect(await julgar(name, input)).toEqual(decisao)
})

const julgarEscritas = async (...arquivos: string[]) => {
  const decisoes = await Promise.all(arquivos.map(file_path => julgar('Write', { file_path })))
  return arquivos.filter((_, i) => decisoes[i]?.[0] === 'ask')
}

test('what npm, node and the server read before they run anything is asked about, whatever its letters', async () => {
  const programas = [
    ...['package.json', 'packages/a/package.json', 'Package-Lock.json', 'npm-shrinkwrap.json', 'yarn.lock'],
    ...['binding.gyp', '.npmrc', '.env', '.env.local', 'src/../Vite.config.js', 'pac\u200bkage.j\u017fon'],
    ...['tailwind.config.ts', '.postcssrc', 'src/postcss.config.mjs', 'node_modules/vite/index.js'],
    ...['.eleventy.js', 'gulpfile.mjs', 'gatsby-node.js'],
  ]
  expect(await julgarEscritas(...programas)).toEqual(programas)
  const doSite = ['index.html', 'src/site.config.js', 'src/main.js', 'dados.json', '.gitignore', '.htaccess']
  expect(await julgarEscritas(...doSite)).toEqual([])
})

test('so is a script that these lead to, be it still to come', async () => {
  const escrever = (nome: string, conteudo: string) => fs.writeFile(join(context.realRoot, nome), conteudo)
  const scripts = {
    build: 'node --no-warnings gerar && vite build',
    limpar: 'bash limpar.sh',
    dev: 'bin\\Rodar.bat',
  }
  await escrever('package.json', JSON.stringify({ scripts }))
  await escrever('gerar.mjs', "const { pagina } = await import('./src/modelo.js')")
  await escrever('vite.config.ts', "import { defineConfig } from 'vite'\nimport plugin from './src/plugin'")
  await escrever('src/plugin.ts', "export * from '../rotas/index.js'\nexport * from './plugin'")
  const lidos = [
    'gerar.mjs',
    'limpar.sh',
    'bin/rodar.bat',
    'src/modelo.js',
    'src/Plugin.ts',
    'rotas/index.js',
  ]
  expect(await julgarEscritas(...lidos, 'src/main.js', 'modelo.js', 'src/rotas/index.js')).toEqual(lidos)
})

test('pages that run here are asked about until the person allows them for the session', async () => {
  const escrever = (nome: string) =>
    evaluate({ name: 'Write', input: { file_path: nome, content: '<p>Oi</p>' } }, context)
  await fs.writeFile(join(context.realRoot, 'package.json'), '{"dependencies": {"astro": "5"}}')
  const { verdict, grantKey, detalhe } = await escrever('src/index.astro')
  expect([verdict, detalhe]).toEqual(['ask', '\nsrc/index.astro\n<p>Oi</p>'])
  const estudio = { ...context, desenhando: () => true }
  for (const [file_path, verdict] of [
    ['mivo-estudos/1.html', 'allow'],
    ['mivo-estudos/1.astro', 'ask'],
  ])
    expect(await evaluate({ name: 'Write', input: { file_path } }, estudio)).toMatchObject({ verdict })
  context.grants.add(grantKey!)
  expect(await escrever('src/sobre.astro')).toMatchObject({ verdict: 'allow' })
  expect(await escrever('astro.config.mjs')).toMatchObject({ verdict: 'ask', ruleId: 'fs.write.programa' })
})

test('a link counts as what it leads to, and a person is told where a refused path leads, and why', async () => {
  await fs.symlink(pasta, join(context.realRoot, 'elo'), 'junction')
  const pattern = join(context.realRoot, 'elo/*')
  expect(await julgar('Glob', { pattern })).toEqual(['ask', 'fs.read.fora', 'escapes-root'])
  vi.stubEnv(process.platform === 'win32' ? 'USERPROFILE' : 'HOME', pasta)
  onTestFinished(() => void vi.unstubAllEnvs())
  const contar = async (name: string, file_path: string) =>
    (await evaluate({ name, input: { file_path } }, context)).detalhe
  const fora = 'fica fora da pasta do site'
  expect(await contar('Read', 'elo/notas/../diario.txt')).toBe(`${join('~/diario.txt')} — ${fora}`)
  expect(await contar('Write', 'elo/novo.txt')).toBe(`${join('~/novo.txt')} — ${fora}`)
  expect(await contar('Read', '.claude/notas.md')).toBe(
    `${join('.claude/notas.md')} — é do Mivo e do agente, não do site`,
  )
  const naRede = `//${join(context.realRoot, 'elo/x').replace(/^\//, '')}` // Nobody looks for it there.
  expect(await contar('Read', naRede)).toBe(`${naRede} — fica em outro computador da rede`)
})

test('a path that is allowed runs as the real one', async () => {
  const { updatedInput } = await evaluate(
    { name: 'Write', input: { file_path: 'src/./novo/a.css', content: 'x' } },
    context,
  )
  expect(updatedInput).toEqual({ file_path: join(context.realRoot, 'src/novo/a.css'), content: 'x' })
})

test.each<[string, string, string?]>([
  ['allow', '**/*.html'],
  ['allow', 'SITE/src/{a,b}/*'],
  ['allow', '*.css', 'src'],
  ['ask', 'FORA/*'],
  ['ask', 'FORA/diario.txt'],
  ['ask', 'FORA/{site,fotos}/**'],
  ['ask', 'src/../../*'],
  ['ask', '../*', 'src/novo/../..'],
  ['ask', '/etc/*', 'src'],
  ['ask', '*', '..'],
])('a search for names: %s %s in %s', async (verdict, padrao, path) => {
  const pattern = padrao.replace('SITE', context.realRoot).replace('FORA', pasta)
  const [dado, ruleId] = await julgar('Glob', { pattern, path })
  expect(dado).toBe(verdict)
  if (verdict === 'ask') expect(ruleId).toBe('fs.read.fora')
})

test('only what the session itself keeps outside the site is read without a question', async () => {
  const sessao = '37182128-b274-4c42-bf2f-06d9b977510b'
  const guardado = join(pasta, sessao, 'tool-results/a.txt')
  expect(await julgar('Read', { file_path: guardado }, { sessao })).toEqual([
    'allow',
    'fs.read.saida',
    'a.txt',
  ])
  expect(await julgar('Read', { file_path: guardado }, { sessao: 'outra' })).toContain('ask')
  expect(await julgar('Read', { file_path: `${pasta}/${sessao}/../a.txt` }, { sessao })).toContain('ask')
  expect(await julgar('Read', { file_path: `\\\\servidor\\${sessao}\\a.txt` }, { sessao })).toContain('ask')
  await fs.symlink(tmpdir(), join(context.realRoot, sessao), 'junction')
  expect(await julgar('Read', { file_path: join(context.realRoot, sessao, '.') }, { sessao })).toContain(
    'ask',
  )
  expect(await julgar('Glob', { path: join(pasta, sessao), pattern: '/etc/*' }, { sessao })).toContain('ask')
})

test('a connector is asked about once a session, unless it is sensitive', async () => {
  const ver = { name: 'mcp__git_hub__ver', input: {} }
  const primeira = await evaluate(ver, context)
  expect(primeira).toMatchObject({ verdict: 'ask', grantKey: 'mcp:git_hub', external: true })
  context.grants.add('mcp:git_hub')
  expect(await evaluate(ver, context)).toMatchObject({ verdict: 'allow', ruleId: 'mcp.concedido' })

  context.grants.add('mcp:stripe')
  const sensivel = await evaluate({ name: 'mcp__stripe__pagar', input: { valor: 9 } }, context)
  const detalhe = 'pagar {\n  "valor": 9\n}'
  expect(sensivel).toEqual({ verdict: 'ask', ruleId: 'mcp.sensivel', reason: 'stripe', detalhe })
})

test('a connector counts by its own name, not by one that its tools seem to carry', async () => {
  context.grants.add('mcp:playwright')
  expect(mcpServerOf('mcp__playwright__x__ver')).toBe('playwright')
  expect(await julgar('mcp__playwright__x__ver', {}, { servidor: 'playwright__x' })).toEqual([
    'ask',
    'mcp.sensivel',
    'playwright__x',
  ])
  expect(['mcp__a', 'mcp___a__b', 'mcp__a_b__c__d', 'Bash'].map(mcpServerOf)).toEqual([
    null,
    null,
    'a_b',
    null,
  ])
})
