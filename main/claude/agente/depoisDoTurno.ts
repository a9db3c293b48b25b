// What follows each turn of a site's agent. None of it is waited for, and none of it may cost the turn: a checkpoint
// that fails is lost, the reply isn't.
import type { Query } from '@anthropic-ai/claude-agent-sdk'
import type { BrowserWindow } from 'electron'
import { LIMITE_DE_CONTEXTO } from '../../../shared/modelos'
import { lerContexto } from '../../aplicativo/conta/medidas'
import { acrescentar } from '../../aplicativo/conversas/conversas'
import { lancamentos, registrar } from '../../aplicativo/gastos/livro'
import { notificar } from '../../aplicativo/janela/notificar'
import type { Ledger } from '../../aplicativo/ledger/ledger'
import { checkpoint, type GitDeps } from '../../base/git/checkpoints'
import { naFilaDoSite } from '../../site/projetos/fila'
import type { ProjectRecord } from '../../site/projetos/projeto'
import { somarGasto } from '../../site/projetos/settings'
import type { Revisor } from '../../site/qualidade/revisor'
import { anotarCustos } from '../conexoes/custos'
import { colher } from '../estudio/estudos'
import type { Mostrar } from './andamento'
import type { FimDeTurno } from './sessao/sessao'
import type { Tarefa } from './sessao/turno'

interface Dependencias {
  record: ProjectRecord
  git: () => Promise<GitDeps | null>
  window: () => BrowserWindow | null
  ledger: Ledger
  revisor: Revisor
  mostrar: Mostrar
  /** Null when its process has ended. */
  agente: () => Query | null
}

export class DepoisDoTurno {
  /** Resolves when the checkpoint of the latest turn is made. */
  guardado = Promise.resolve()

  constructor(private readonly deps: Dependencias) {}

  /** `fim` is missing when the agent died or was ended by force. */
  fazer({ rotulo, desenha }: Tarefa, resposta: string, fim?: FimDeTurno): void {
    const { record, window, revisor } = this.deps
    // Who comes back to the site finds the reply alone, and not what ended it.
    const dita = fim || !resposta.trim() ? resposta : `${resposta}…\n\n_a resposta parou aqui_`
    void acrescentar(record.id, 'agente', dita, new Date().toISOString())
    // Who asks for studies hasn't asked for the site to be mended.
    if (desenha) void colher(record.realRoot).catch(() => {})
    else void revisor.revisar()
    if (!fim) return
    if (fim.consumos.length) {
      this.lancar(fim)
      void this.medirContexto()
    }
    this.guardado = this.guardar(rotulo)
    notificar(window, `${record.name} — pronto`, 'o agente terminou o turno')
  }

  private lancar({ sessionId: sessao, consumos }: FimDeTurno): void {
    const { id: projeto, realRoot } = this.deps.record
    const usd = consumos.reduce((soma, consumo) => soma + consumo.usd, 0)
    void registrar(lancamentos(consumos, { projeto, origem: 'chat', sessao }))
    void somarGasto(realRoot, usd).catch(() => {})
  }

  private async medirContexto(): Promise<void> {
    const { agente, mostrar } = this.deps
    const { tokens, limite, porConexao, ...partes } = await lerContexto(agente())
    void anotarCustos(porConexao).catch(() => {})
    if (tokens === null) return
    mostrar('AGENT_EVENT', { type: 'contexto', tokens, limite: limite ?? LIMITE_DE_CONTEXTO, ...partes })
  }

  /** The checkpoint is shown at the last line of the turn, not at one that came while it was being made. */
  private async guardar(rotulo: string): Promise<void> {
    const { record, ledger } = this.deps
    const { ultimoId } = ledger
    const git = await this.deps.git()
    if (!git) return
    const guardar = () => checkpoint(git, record.realRoot, rotulo, { deClaude: true })
    const sha = await naFilaDoSite(record, guardar).catch(() => null)
    if (sha) ledger.attachCheckpoint(sha, ultimoId)
  }
}
