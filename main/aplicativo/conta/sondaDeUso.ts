// Asks how much of the plan is used up when no site has an agent to ask. It starts an agent of its own for that
// question alone, which costs a process, so an answer serves everybody for a while.
import { setTimeout as esperar } from 'node:timers/promises'
import type { Query } from '@anthropic-ai/claude-agent-sdk'
import type { ContaDoSdk } from '../../../shared/registros/conta'
import type { UsoDoPlano } from '../../../shared/registros/uso'
import { pastaDeDados } from '../../base/disco/dados'
import { agentEnv } from '../../base/processos/env'
import { foraDosSites, resolveClaudeBinary } from '../maquina/claude'
import { lerUso, USO_DESCONHECIDO } from './medidas'

const TTL_MS = 300_000
const PRAZO_MS = 20_000

/** What was learnt with one key; with another one, all of it may be somebody else's. */
interface Sabido {
  chave: string | null
  uso: { desde: number; resposta: Promise<UsoDoPlano> } | null
  conta: ContaDoSdk | null
}

export class SondaDeUso {
  private sabido: Sabido = { chave: null, uso: null, conta: null }

  /** `apiKey` answers the key stored now, if any. */
  constructor(private readonly apiKey: () => string | null) {}

  /** Never fails. */
  ler(): Promise<UsoDoPlano> {
    const sabido = this.doAgora()
    if (!sabido.uso || Date.now() - sabido.uso.desde >= TTL_MS)
      sabido.uso = { desde: Date.now(), resposta: this.sondar(sabido) }
    return sabido.uso.resposta
  }

  /** The next reading asks again: something has just drawn on the plan, or another account was signed in. */
  invalidar(): void {
    this.sabido.uso = null
  }

  /** The account as the agent named it at the latest reading; null before the first. */
  conta(): ContaDoSdk | null {
    return this.doAgora().conta
  }

  private doAgora(): Sabido {
    const chave = this.apiKey()
    if (chave !== this.sabido.chave) this.sabido = { chave, uso: null, conta: null }
    return this.sabido
  }

  private async sondar(sabido: Sabido): Promise<UsoDoPlano> {
    let agente: Query | undefined
    try {
      const { query } = await import('@anthropic-ai/claude-agent-sdk')
      agente = query({
        prompt: silencio(),
        options: {
          ...foraDosSites({
            claudeBinary: resolveClaudeBinary(),
            env: agentEnv(sabido.chave),
            cwd: pastaDeDados(),
          }),
          tools: [],
        },
      })
      void lerConta(agente).then(
        conta => (sabido.conta = conta),
        () => {},
      )
      return await Promise.race([lerUso(agente), esperar(PRAZO_MS, USO_DESCONHECIDO, { ref: false })])
    } catch {
      return USO_DESCONHECIDO
    } finally {
      agente?.close()
    }
  }
}

/** An agent whose input has ended leaves before it has answered. */
async function* silencio() {
  await new Promise<never>(() => {})
}

async function lerConta(agente: Query): Promise<ContaDoSdk> {
  const conta = await agente.accountInfo()
  return {
    email: conta.email ?? '',
    organizacao: conta.organization ?? '',
    plano: conta.subscriptionType ?? '',
    provedor: conta.apiProvider ?? '',
    origemDoToken: conta.tokenSource ?? '',
    origemDaChave: conta.apiKeySource ?? '',
  }
}
