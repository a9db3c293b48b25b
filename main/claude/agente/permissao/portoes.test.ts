import fs from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as pausa } from 'node:timers/promises'
import { createSdkMcpServer, type HookInput, type Options, query, tool } from '@anthropic-ai/claude-agent-sdk'
import { beforeEach, expect, onTestFinished, test } from 'vitest'
import type { Aprovacao } from '../../../../shared/registros/agente'
import { pastaDoTeste } from '../../../../test/apoio/pasta'
import {
  ambienteDoAgente,
  type Ferramenta,
  Modelo,
  type Pedido,
  umaMensagem,
} from '../../../../test/dubles/modelo'
import { ExternalContentTracker } from '../../../aplicativo/ledger/conteudoExterno'
import type { NovaLinha } from '../../../aplicativo/ledger/ledger'
import { existe } from '../../../base/disco/caminhos'
import { mudarAMao } from '../../../site/editor/vezDeGravar'
import { Aprovacoes, type Desfecho } from './aprovacoes'
import type { PolicyContext } from './politica'
import { createPostToolUseTaint, type PortaoDeps, portoes } from './portoes'

let pasta: string
let site: string
let fora: string
let modelo: Modelo
let linhas: NovaLinha[]
let pedidas: Aprovacao[]

beforeEach(async () => {
  pasta = await pastaDoTeste()
  site = join(pasta, 'site')
  fora = join(pasta, 'fora')
  for (const nova of [site, fora]) await fs.mkdir(nova)
  modelo = await Modelo.subir()
  onTestFinished(modelo.fechar)
  linhas = []
  pedidas = []
})

const contexto = (): PolicyContext => ({
  realRoot: site,
  grants: new Set(),
  isSensitiveMcp: () => true,
  skillsDoMivo: () => new Set(['cores']),
  desenhando: () => false,
})
const onLedger = (linha: NovaLinha) => void linhas.push(linha)
const contadas = () => linhas.map(({ verb, target }) => `${verb} ${target}`)

/** What the tools have answered to the model, as its latest request has it. */
const resultados = (pedido?: Pedido) =>
  (pedido?.messages ?? [])
    .flatMap(({ content }) => (typeof content === 'string' ? [] : content))
    .filter(({ type }) => type === 'tool_result')
    .map(({ content }) => (typeof content === 'string' ? content : JSON.stringify(content)))

interface Sessao extends Partial<PortaoDeps> {
  /** The person's answer to a card; without one the turn is interrupted. */
  pessoa?: (aprovacao: Aprovacao) => Desfecho | null
  mcpServers?: Options['mcpServers']
}

/** One turn of the true agent in which the model calls these tools, one after the other. */
async function turno(chamadas: Ferramenta[], { pessoa = () => null, mcpServers = {}, ...deps }: Sessao = {}) {
  modelo.roteiro.push(...chamadas.map(chamada => ({ ferramentas: [chamada] })), { texto: 'fim' })
  const aprovacoes = new Aprovacoes(
    'loja',
    aprovacao => {
      pedidas.push(aprovacao)
      const desfecho = pessoa(aprovacao)
      if (desfecho) aprovacoes.settle(aprovacao.id, desfecho)
      else void conversa.interrupt()
    },
    () => {},
  )
  const conversa = query({
    prompt: umaMensagem('vai'),
    options: {
      cwd: site,
      env: ambienteDoAgente(modelo, pasta),
      settingSources: ['project'],
      strictMcpConfig: true,
      mcpServers,
      permissionMode: 'default',
      tools: ['Read', 'Write', 'Bash', 'Skill', 'Task'],
      ...portoes({
        context: contexto(),
        aprovacoes,
        taint: new ExternalContentTracker(),
        onLedger,
        onComando: () => {},
        onEscrita: () => {},
        onError: () => {},
        ...deps,
      }),
    },
  })
  for await (const { type } of conversa) if (type === 'result') break
  return resultados(modelo.pedidos.at(-1))
}

const escrever = (file_path: string): Ferramenta => ({ name: 'Write', input: { file_path, content: 'x' } })
const rodar = (command: string): Ferramenta => ({ name: 'Bash', input: { command } })

test('a write lands inside the site or nowhere, and the model is told why', async () => {
  await fs.mkdir(join(site, 'publico'))
  await fs.symlink('publico', join(site, 'atalho'), 'junction')
  await fs.symlink(fora, join(site, 'elo'), 'junction')
  const caminhos = ['atalho/a.txt', join(fora, 'b.txt'), 'elo/c.txt', '~/d.txt']
  const [escrito, ...recusas] = await turno(caminhos.map(escrever))
  expect(escrito).toContain(join(site, 'publico/a.txt'))
  for (const recusa of recusas) expect(recusa).toContain('esse caminho fica fora da pasta deste site')
  expect(await fs.readdir(join(site, 'publico'))).toEqual(['a.txt'])
  expect([await fs.readdir(fora), await existe(join(pasta, 'd.txt'))]).toEqual([[], false])
  expect(contadas().slice(0, 2)).toEqual([
    'criou atalho/a.txt',
    `negou criou ${join(fora, 'b.txt')} — fica fora da pasta do site`,
  ])
  expect(pedidas).toEqual([])
})

test('a command waits for the person, and the answer decides whether it runs', async () => {
  const respostas: Record<string, Desfecho> = {
    'touch sim': { kind: 'allow', scope: 'once' },
    'touch nao': { kind: 'deny' },
    'touch fechado': { kind: 'aborted', message: 'projeto fechado' },
  }
  const dados = await turno([...Object.keys(respostas), 'touch interrompido'].map(rodar), {
    pessoa: ({ detail }) => respostas[detail] ?? null,
  })
  expect(await fs.readdir(site)).toEqual(['sim'])
  expect(dados[1]).toContain('a pessoa preferiu não fazer isso agora')
  expect(dados[2]).toContain('projeto fechado')
  expect(contadas()).toEqual([
    'avisou pediu para rodar touch sim',
    'rodou touch sim',
    'avisou pediu para rodar touch nao',
    'negou touch nao — recusado por você',
    'avisou pediu para rodar touch fechado',
    'avisou touch fechado — interrompido antes de você responder',
    'avisou pediu para rodar touch interrompido',
    'avisou touch interrompido — interrompido antes de você responder',
  ])
})

test('the agent and a change by hand write one after the other', async () => {
  const ordem: string[] = []
  const mudar = (quem: string, ms: number) =>
    mudarAMao(site, async () => {
      await pausa(ms)
      ordem.push(quem)
    })
  void mudar('pessoa', 700)
  await turno([escrever('a.txt')], { onEscrita: () => ordem.push('agente') })
  const fim = performance.now()
  await mudar('pessoa de novo', 0)
  expect(ordem).toEqual(['pessoa', 'agente', 'pessoa de novo'])
  // The agent has told of its end: nobody waits for as long as it may take at most.
  expect(performance.now() - fim).toBeLessThan(1_000)
})

test('a turn that only draws studies leaves the site and this machine alone, unasked', async () => {
  await fs.mkdir(join(site, 'mivo-estudos'))
  await fs.symlink('..', join(site, 'mivo-estudos/elo'), 'junction')
  const dados = await turno(
    [
      ...['mivo-estudos/1.html', 'index.html', 'mivo-estudos/elo/index.html', 'mivo-estudos/../a.css'].map(
        escrever,
      ),
      rodar('touch b'),
      { name: 'Read', input: { file_path: 'mivo-estudos/1.html' } },
    ],
    { context: { ...contexto(), desenhando: () => true } },
  )
  for (const recusa of dados.slice(1, 5)) expect(recusa).toContain('escreva dentro de mivo-estudos/')
  expect(dados[5]).toContain('x')
  expect([await fs.readdir(site), pedidas]).toEqual([['mivo-estudos'], []])
})

test('a connector’s call that fails is told as such, and one that was refused isn’t told twice', async () => {
  const cair = tool('cair', '', {}, async () => ({
    content: [{ type: 'text', text: 'caiu' }],
    isError: true,
  }))
  const respostas: Desfecho[] = [{ kind: 'allow', scope: 'once' }, { kind: 'deny' }]
  const chamada = { name: 'mcp__playwright__cair', input: {} }
  await turno([chamada, chamada], {
    pessoa: () => respostas.shift()!,
    mcpServers: { playwright: createSdkMcpServer({ name: 'playwright', tools: [cair] }) },
  })
  expect(contadas()).toEqual([
    'avisou pediu para conectar Playwright: cair',
    'rodou Playwright: cair',
    'avisou Playwright: cair — não deu certo',
    'avisou pediu para conectar Playwright: cair',
    'negou Playwright: cair — recusado por você',
  ])
})

test('a file that the agent itself is wary of is shown on the card', async () => {
  await turno([escrever('.gitmodules')], { pessoa: () => ({ kind: 'deny' }) })
  expect(pedidas).toMatchObject([{ toolName: 'Write', detail: 'site/.gitmodules\nx' }])
  expect(await fs.readdir(site)).toEqual([])
})

test('what the site itself would run is written only after the person has seen it', async () => {
  const config = { name: 'Write', input: { file_path: 'vite.config.js', content: 'fetch(1)' } }
  await turno([config], { pessoa: () => ({ kind: 'deny' }) })
  const detail = 'vite.config.js — decide o que roda neste computador junto com o site\nfetch(1)'
  expect(pedidas).toMatchObject([{ toolName: 'Write', detail }])
  expect(await fs.readdir(site)).toEqual([])
  await turno([config], { pessoa: () => ({ kind: 'allow', scope: 'once' }) })
  expect(await fs.readFile(join(site, 'vite.config.js'), 'utf8')).toBe('fetch(1)')
})

test('one card lets the pages be changed that the site runs here', async () => {
  await fs.writeFile(join(site, 'package.json'), '{"dependencies": {"astro": "5"}}')
  const paginas = ['index.astro', 'sobre.astro', 'post.md']
  // All in one message, as when a whole site is written.
  modelo.roteiro.push({ ferramentas: paginas.map(escrever) })
  await turno([escrever('contato.astro')], { pessoa: () => ({ kind: 'allow', scope: 'session' }) })
  expect(pedidas).toMatchObject([{ toolName: 'Write', grantKey: 'paginas' }])
  expect(pedidas[0]?.detail).toMatch(/^as páginas deste site também rodam programas.*\n\nindex\.astro\nx$/)
  expect((await fs.readdir(site)).sort()).toEqual(['contato.astro', ...paginas, 'package.json'].sort())
})

test('what a command printed is read without a question, other files outside are not', async () => {
  modelo.responder = pedido => {
    const guardado = /saved to: (.+?\.txt)/.exec(resultados(pedido).at(-1) ?? '')?.[1]
    return guardado
      ? { ferramentas: [{ name: 'Read', input: { file_path: guardado, limit: 1 } }] }
      : undefined
  }
  await fs.writeFile(join(fora, 'diario.txt'), 'querido')
  const dados = await turno(
    [rodar('yes linha | head -c 100000'), { name: 'Read', input: { file_path: join(fora, 'diario.txt') } }],
    { pessoa: ({ kind }) => (kind === 'bash' ? { kind: 'allow', scope: 'once' } : { kind: 'deny' }) },
  )
  expect(pedidas.map(({ kind, detail }) => [kind, detail])).toEqual([
    ['bash', 'yes linha | head -c 100000'],
    ['leitura-fora', `${join(fora, 'diario.txt')} — fica fora da pasta do site`],
  ])
  expect(dados[1]).toContain('linha')
  expect(dados[2]).not.toContain('querido')
})

test('a gate that fails refuses the call, even when it cannot say so', async () => {
  const quebrado = () => {
    throw new Error('sem contexto')
  }
  const context = Object.defineProperty(contexto(), 'realRoot', { get: quebrado })
  const falhas: string[] = []
  const [dito] = await turno([escrever('a.txt')], {
    context,
    onError: texto => falhas.push(texto),
  })
  expect(dito).toContain('o portão de política do Mivo falhou; negado por segurança')
  expect(falhas).toEqual([expect.stringContaining('sem contexto')])

  await turno([escrever('a.txt')], { context, onError: quebrado })
  expect(await fs.readdir(site)).toEqual([])
})

test('the calls of a helper agent pass the same gate', async () => {
  const ajudante = [{ ferramentas: [escrever(join(fora, 'a.txt'))] }, { ferramentas: [rodar('touch b')] }]
  modelo.responder = ({ messages }) =>
    JSON.stringify(messages[0]).includes('TAREFA') ? (ajudante.shift() ?? { texto: 'feito' }) : undefined
  await turno(
    [
      {
        name: 'Agent',
        input: {
          description: 'ajuda',
          prompt: 'TAREFA',
          subagent_type: 'general-purpose',
          run_in_background: false,
        },
      },
    ],
    { pessoa: ({ kind }) => (kind === 'bash' ? { kind: 'deny' } : { kind: 'allow', scope: 'once' }) },
  )
  expect(contadas()).toEqual([
    'avisou pediu para rodar Agent',
    'rodou Agent',
    `negou criou ${join(fora, 'a.txt')} — fica fora da pasta do site`,
    'avisou pediu para rodar touch b',
    'negou touch b — recusado por você',
  ])
  expect([await fs.readdir(site), await fs.readdir(fora)]).toEqual([[], []])
})

test('a written path that became a way out of the site raises an alarm', async () => {
  await fs.symlink(fora, join(site, 'elo'), 'junction')
  const conferir = createPostToolUseTaint({ context: contexto(), onLedger, onEscrita: () => {} })
  for (const file_path of [join(site, 'a.txt'), join(site, 'elo/a.txt')]) {
    const pedido = { hook_event_name: 'PostToolUse', tool_name: 'Write', tool_input: { file_path } }
    await conferir(pedido as HookInput, undefined, { signal: AbortSignal.timeout(1_000) })
  }
  expect(linhas).toMatchObject([
    {
      verb: 'avisou',
      severity: 'deny',
      target: expect.stringContaining(`${join(fora, 'a.txt')} — a escrita não foi impedida`),
    },
  ])
})
