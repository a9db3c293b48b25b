import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { type Query, query, type SDKMessage } from '@anthropic-ai/claude-agent-sdk'
import { expect, onTestFinished, test } from 'vitest'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { ambienteDoAgente, Modelo, type Resposta, umaMensagem } from '../../../test/dubles/modelo'
import { allEnded, killAll } from '../../base/processos/encerrar'
import { iniciarAgente } from '../maquina/claude'
import { lerContexto, lerUso } from './medidas'

const uso = { input_tokens: 95_000, output_tokens: 20, cache_read_input_tokens: 5_000 }

const LOGIN = {
  accessToken: 'inventado',
  expiresAt: Date.now() + 3_600_000,
  scopes: ['user:inference', 'user:profile'],
  subscriptionType: 'max',
}

/** An agent after one turn, with a key or with an invented login. */
async function agente(com: 'chave' | 'login', cabecalhos: Resposta['cabecalhos'] = {}): Promise<Query> {
  const pasta = await pastaDoTeste()
  await mkdir(join(pasta, 'claude'))
  await writeFile(join(pasta, 'claude', '.credentials.json'), JSON.stringify({ claudeAiOauth: LOGIN }))
  const modelo = await Modelo.subir()
  modelo.roteiro.push({ texto: 'oi', uso, cabecalhos })
  const { ANTHROPIC_API_KEY, ...semChave } = ambienteDoAgente(modelo, pasta)
  const conversa = query({
    prompt: umaMensagem('oi'),
    options: {
      cwd: pasta,
      // Through a proxy that refuses everything, so that the invented login is shown to nobody.
      env: {
        ...semChave,
        ...(com === 'chave' && { ANTHROPIC_API_KEY }),
        HTTPS_PROXY: modelo.url,
        NO_PROXY: '127.0.0.1',
      },
      settingSources: [],
      persistSession: false,
      tools: ['Read'],
      spawnClaudeCodeProcess: opcoes => iniciarAgente(opcoes, () => {}),
    },
  })
  onTestFinished(async () => {
    modelo.fechar()
    killAll()
    await allEnded()
  })
  let mensagem: SDKMessage | undefined
  while (mensagem?.type !== 'result') mensagem = (await conversa.next()).value ?? undefined
  return conversa
}

test('a plan tells how much of its windows is used, and until when', async () => {
  const reset = Math.floor(Date.now() / 1_000) + 3_600
  const janela = (nome: string, usado: number) => ({
    [`anthropic-ratelimit-unified-${nome}-utilization`]: String(usado),
    [`anthropic-ratelimit-unified-${nome}-reset`]: String(reset),
    [`anthropic-ratelimit-unified-${nome}-status`]: 'allowed',
  })
  const conversa = await agente('login', {
    'anthropic-ratelimit-unified-status': 'allowed',
    ...janela('5h', 0.37),
    ...janela('7d', 0.12),
  })
  const quando = new Date(reset * 1_000).toISOString()
  expect(await lerUso(conversa)).toEqual({
    conhecido: true,
    aplicavel: true,
    cincoHoras: 37,
    zeraEm: quando,
    seteDias: 12,
    seteDiasZeraEm: quando,
    seteDiasPremium: null,
    plano: 'max',
    custoUsd: expect.any(Number),
    tokens: 100_020,
  })
})

test('a plan whose windows can’t be read is unknown, and isn’t taken for an account that pays by use', async () => {
  const semJanelas = { aplicavel: false, cincoHoras: null, tokens: 100_020 }
  expect(await lerUso(await agente('login'))).toMatchObject({ ...semJanelas, conhecido: false, plano: 'max' })
  expect(await lerUso(await agente('chave'))).toMatchObject({ ...semJanelas, conhecido: true, plano: null })
})

test('the context is told in the page’s words, without what doesn’t fill it', async () => {
  const conversa = await agente('chave')
  const { tokens, limite, porCategoria, grade } = await lerContexto(conversa)
  expect(tokens).toBe(100_000)
  expect(porCategoria.map(({ nome }) => nome)).toEqual(['conversa', 'ferramentas'])
  expect(grade.filter(({ cheio }) => cheio).length / grade.length).toBeCloseTo(100_000 / (limite ?? 0), 1)

  conversa.close()
  expect(await lerContexto(conversa)).toMatchObject({ tokens: null, grade: [] })
  expect(await lerUso(conversa)).toMatchObject({ conhecido: false })
})
