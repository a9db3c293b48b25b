// The application's own ledger, for what belongs to no site: pages that were stopped, things this machine lacks.
import { homedir } from 'node:os'
import type { BrowserWindow } from 'electron'
import { enviar } from '../../base/eventos'
import { lerUrl } from '../../base/security/windows/enderecos'
import { type BlockEvent, setBlockReporter } from '../../base/security/windows/externo'
import { ExternalContentTracker } from './conteudoExterno'
import { Ledger } from './ledger'

/** What was stopped, in the words of who was looking at the page. */
const BLOQUEIOS: Record<BlockEvent['kind'], string> = {
  'blocked-window-open': 'uma janela nova para',
  'blocked-navigation': 'a saída da página para',
  'blocked-external': 'um endereço do tipo',
  'cert-error': 'uma conexão que não é segura:',
}

/** What is wrong with a certificate, by Chromium's names for it. */
const DEFEITOS = {
  DATE_INVALID: 'venceu, ou o relógio deste computador está errado',
  COMMON_NAME_INVALID: 'é de outro endereço',
  AUTHORITY_INVALID: 'foi emitido por quem os navegadores não conhecem',
  REVOKED: 'foi cancelado por quem o emitiu',
}

/** `detail` is the site's address and Chromium's name for the error. */
function dizerCertificado(detail: string): string {
  const [endereco = '', erro = ''] = detail.split(' ')
  const defeito = Object.entries(DEFEITOS).find(([nome]) => erro.endsWith(nome))?.[1] ?? 'não vale'
  return `o certificado de ${lerUrl(endereco)?.host ?? endereco} ${defeito}`
}

/** How many lines of one kind a minute may come of what pages try: one that never stops would bury the conversation. */
const MAX_BLOQUEIOS = 10
const MINUTO_MS = 60_000
/** A certificate stays as it is for days, and each visit would tell of it again. */
const CERTIFICADO_MS = 60 * MINUTO_MS

export class LedgerDoAplicativo {
  /** The window whose page has loaded and hears each new line as it comes. */
  private ouvinte: BrowserWindow | null = null
  /** Outside of sites there are no turns, so what was once marked stays marked. */
  readonly taint = new ExternalContentTracker()
  private readonly ledger = new Ledger(homedir(), '', linha => enviar(this.ouvinte, 'AGENT_LEDGER', linha))

  constructor() {
    let recentes: { kind: BlockEvent['kind']; target: string; quando: number }[] = []
    setBlockReporter(({ kind, detail }) => {
      const agora = Date.now()
      const ehCertificado = kind === 'cert-error'
      const target = `${BLOQUEIOS[kind]} ${ehCertificado ? dizerCertificado(detail) : detail}`
      recentes = recentes.filter(({ quando }) => agora - quando < CERTIFICADO_MS)
      const iguais = recentes.filter(um => um.kind === kind)
      if (ehCertificado && iguais.some(um => um.target === target)) return
      if (iguais.filter(({ quando }) => agora - quando < MINUTO_MS).length === MAX_BLOQUEIOS) return
      recentes.push({ kind, target, quando: agora })
      this.ledger.append({
        verb: 'bloqueou',
        target,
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
