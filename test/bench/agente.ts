// How long the first text of a reply takes through the whole application, and through the agent library alone with the
// same options. Each reply comes from an agent of its own, as the first one in a site does, and the model answers at
// once: what is left is what we add.
import { spawn } from 'node:child_process'
import { join } from 'node:path'
import { type Options, query } from '@anthropic-ai/claude-agent-sdk'
import type { Page } from 'playwright-core'
import { resolveClaudeBinary } from '../../main/aplicativo/maquina/claude'
import { buildOptions } from '../../main/claude/agente/opcoes/opcoes'
import { montarSystemPrompt } from '../../main/claude/agente/opcoes/prompt'
import { montarVitrine } from '../../main/claude/agente/opcoes/vitrine'
import { acharForca } from '../../shared/forca'
import { MODELO_PADRAO } from '../../shared/modelos'
import { ambienteDoAgente, type Modelo, umaMensagem } from '../dubles/modelo'

export { Modelo, modeloLocal } from '../dubles/modelo'

const PEDIDO = 'troque o título'

/** Runs in the page, from the request to its first text there. */
async function naPagina([id, pedido]: string[]): Promise<number> {
  const { agent } = window.mivo
  await agent.novaConversa(id!)
  return new Promise(medido => {
    let primeiro = 0
    const inicio = performance.now()
    const parar = agent.onEvent(evento => {
      if (evento.type === 'delta') primeiro ||= performance.now() - inicio
      if (evento.type !== 'resultado') return
      parar()
      medido(primeiro)
    })
    agent.send(id!, pedido!)
  })
}

async function sozinha(options: Options): Promise<number> {
  const inicio = performance.now()
  let primeiro = 0
  for await (const mensagem of query({ prompt: umaMensagem(PEDIDO), options })) {
    if (mensagem.type === 'stream_event' && mensagem.event.type === 'content_block_delta')
      primeiro ||= performance.now() - inicio
    if (mensagem.type === 'result') break
  }
  return primeiro
}

export async function medirRespostas(pagina: Page, dados: string, modelo: Modelo, vezes: number) {
  modelo.responder = () => ({ texto: 'pronto' })
  const id = await pagina.evaluate(async () => {
    await window.mivo.secrets.set('anthropic.apiKey', 'chave-de-teste')
    const site = await window.mivo.projects.pickFolder('Padaria', undefined, 'nova')
    await window.mivo.projects.preparar(site!.id)
    return site!.id
  })
  const realRoot = join(dados, 'projetos/Padaria/Padaria - Copy')
  const options = buildOptions({
    realRoot,
    vitrine: await montarVitrine(realRoot),
    env: ambienteDoAgente(modelo, dados),
    claudeBinary: resolveClaudeBinary(),
    systemPrompt: montarSystemPrompt(''),
    hooks: {},
    canUseTool: async () => ({ behavior: 'deny', message: '' }),
    mcpServers: {},
    budgetUsd: null,
    model: MODELO_PADRAO,
    forca: acharForca(''),
    retomar: null,
    spawn: ({ command, args, cwd, env }) =>
      spawn(command, args, { cwd, env, stdio: ['pipe', 'pipe', 'ignore'] }),
  })

  const tempos = { aplicacao: [] as number[], biblioteca: [] as number[] }
  for (let i = 0; i < vezes; i++) {
    tempos.aplicacao.push(await pagina.evaluate(naPagina, [id, PEDIDO]))
    tempos.biblioteca.push(await sozinha(options))
  }
  return tempos
}
