// The application's own ledger, for what belongs to no site: pages that were stopped, things this machine lacks.
import { homedir } from 'node:os'
import type { BrowserWindow } from 'electron'
import { enviar } from '../../base/eventos'
import { type BlockEvent, setBlockReporter } from '../../base/security/windows/externo'
import { ExternalContentTracker } from './conteudoExterno'
import { Ledger } from './ledger'

/** What was stopped, in the words of who was looking at the page. */
const BLOQUEIOS: Record<BlockEvent['kind'], string> = {
  'blocked-window-open': 'uma janela nova para',
  'blocked-navigation': 'a saída da página para',
  'blocked-external': 'um endereço do tipo',
  'cert-error': 'um certificado que não vale:',
}

/** How many lines a minute may come of what pages try: one that never stops would bury the conversation. */
const MAX_BLOQUEIOS = 10

export class LedgerDoAplicativo {
  /** The window whose page has loaded and hears each new line as it comes. */
  private ouvinte: BrowserWindow | null = null
  /** Outside of sites there are no turns, so what was once marked stays marked. */
  readonly taint = new ExternalContentTracker()
  private readonly ledger = new Ledger(homedir(), '', linha => enviar(this.ouvinte, 'AGENT_LEDGER', linha))

  constructor() {
    let recentes: number[] = []
    setBlockReporter(({ kind, detail }) => {
      const agora = Date.now()
      recentes = recentes.filter(quando => agora - quando < 60_000)
      if (recentes.length === MAX_BLOQUEIOS) return
      recentes.push(agora)
      this.ledger.append({
        verb: 'bloqueou',
        target: `${BLOQUEIOS[kind]} ${detail}`,
        severity: 'deny',
        downstreamOfExternal: this.taint.turnTainted,
      })
    })
  }

  semGit(): void {
    this.ledger.anotar('avisou', 'git não encontrado: os checkpoints por turno ficam desligados', 'warn')
  }

  /** A page knows nothing of what came before it, so each load gets all the lines, once. */
  mostrarEm(janela: BrowserWindow): void {
    janela.webContents.on('did-navigate', () => (this.ouvinte = null))
    janela.webContents.on('did-finish-load', () => {
      this.ouvinte = janela
      for (const linha of this.ledger.entries()) enviar(janela, 'AGENT_LEDGER', linha)
    })
  }
}
