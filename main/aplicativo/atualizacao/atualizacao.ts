// Keeps a packaged application up to date: it looks for new versions by itself, downloads one only when the person asks,
// and installs only what `foiAssinado` has vouched for.
import { rm } from 'node:fs/promises'
import { app, type BrowserWindow } from 'electron'
import type { EstadoDaAtualizacao } from '../../../shared/registros/aplicacao'
import { enviar } from '../../base/eventos'
import { redact } from '../../base/security/redact'
import { chaveDoPacote, foiAssinado, type Lancamento } from './assinatura'
import { type Cliente, carregarCliente, entregarAoSistema } from './cliente'

const ESPERA_INICIAL_MS = 20_000
const INTERVALO_MS = 6 * 60 * 60 * 1_000
/** How long the person can read that the window is about to close. */
const RECADO_MS = 1_000

const EM_DIA: EstadoDaAtualizacao = { fase: 'em-dia', versao: null, pct: 0 }

export interface DepsDaAtualizacao {
  janela(): BrowserWindow | null
  /** Whether this run counts as packaged, in place of what the desktop shell says. */
  empacotado?: boolean
  /** In place of the platform's client. */
  updater?: Cliente
  /** In place of the public key in the package. */
  chave?: string
}

const avisar = (texto: string) => console.error(`[atualizacao] ${texto}`)
const versaoDe = ({ version }: { version: unknown }) => (typeof version === 'string' ? version : null)

export class Atualizacao {
  private atual = EM_DIA
  private cliente: Cliente | null = null
  private chave = ''
  private oferta: Lancamento | null = null
  private relogio: NodeJS.Timeout | undefined
  private ultimaFalha: unknown
  /** The person has asked for the new version, so Mivo opens again after the installation. */
  private volta = false

  constructor(private readonly deps: DepsDaAtualizacao) {}

  get estado(): EstadoDaAtualizacao {
    return this.atual
  }

  iniciar(): void {
    const { empacotado = app.isPackaged, updater, chave } = this.deps
    if (this.cliente || !empacotado) return
    try {
      this.chave = chave ?? chaveDoPacote()
      if (this.chave) this.ligar(updater ?? carregarCliente())
      else avisar('desligada: este pacote não traz a chave pública dos lançamentos')
    } catch (erro) {
      avisar(`cliente indisponível: ${redact(erro).slice(0, 200)}`)
    }
  }

  parar(): void {
    clearTimeout(this.relogio)
  }

  async procurar(): Promise<EstadoDaAtualizacao> {
    if (!this.cliente || this.atual.fase === 'baixando' || this.atual.fase === 'pronta') return this.atual
    this.mudar({ ...this.atual, fase: 'procurando' })
    try {
      // Without an answer there was no check: this installation isn't one that the client can replace.
      if ((await this.cliente.checkForUpdates()) === null) this.mudar(EM_DIA)
    } catch (erro) {
      this.falhar(erro)
    }
    return this.atual
  }

  async baixar(): Promise<EstadoDaAtualizacao> {
    const { cliente, oferta } = this
    if (!cliente || !oferta || this.atual.fase !== 'disponivel') return this.atual
    this.mudar({ ...this.atual, fase: 'baixando', pct: 0 })
    try {
      // Once it is downloaded, macOS would install the package at quit, before anyone has checked its signature.
      cliente.autoInstallOnAppQuit = false
      const [pacote = ''] = await cliente.downloadUpdate()
      if (!(await foiAssinado(pacote, oferta, this.chave))) {
        await rm(pacote, { force: true })
        this.oferta = null
        throw new Error(`a versão ${oferta.version} não tem uma assinatura que valha`)
      }
      // During the check an error may have come, and even another offer.
      if (this.oferta === oferta && this.estado.fase === 'baixando') {
        if (!cliente.install) {
          cliente.autoInstallOnAppQuit = true
          entregarAoSistema()
        }
        this.mudar({ fase: 'pronta', versao: versaoDe(oferta), pct: 100 })
      }
    } catch (erro) {
      this.falhar(erro)
    }
    return this.atual
  }

  /** Mivo closes, and opens again in the new version. */
  instalar(): boolean {
    const { cliente } = this
    if (!cliente || this.atual.fase !== 'pronta') return false
    this.volta = true
    setTimeout(() => (cliente.install ? app.quit() : cliente.quitAndInstall()), RECADO_MS)
    return true
  }

  private ligar(cliente: Cliente): void {
    this.cliente = cliente
    cliente.logger = null
    cliente.autoDownload = false
    // By itself, the client would install at quit whatever it has downloaded. Here that is decided after the check.
    cliente.autoInstallOnAppQuit = false
    // A web installer fetches the rest of the package by itself, unsigned.
    cliente.disableWebInstaller = true
    // At this event the agents have ended and the last file is written. An installer doesn't wait for that, and a new
    // version that finds this one still running closes again.
    app.once('quit', (_evento, codigo) => {
      if (codigo !== 0 || this.atual.fase !== 'pronta') return
      const instalou = cliente.install?.(!this.volta, this.volta)
      if (this.volta && instalou === false)
        app.relaunch({ execPath: process.env.APPIMAGE ?? process.execPath })
    })

    cliente.on('update-available', info => {
      this.oferta = info
      this.mudar({ fase: 'disponivel', versao: versaoDe(info), pct: 0 })
    })
    cliente.on('update-not-available', () => {
      this.oferta = null
      this.mudar(EM_DIA)
    })
    cliente.on('download-progress', ({ percent }) => {
      this.mudar({ ...this.atual, fase: 'baixando', pct: Math.min(100, Math.max(0, percent || 0)) })
    })
    cliente.on('error', erro => this.falhar(erro))

    this.relogio = setTimeout(() => {
      this.relogio = setInterval(() => this.procurar(), INTERVALO_MS).unref()
      void this.procurar()
    }, ESPERA_INICIAL_MS).unref()
  }

  private falhar(erro: unknown): void {
    // The client tells of a failure twice: as an event, and to whoever asked.
    if (erro !== this.ultimaFalha) avisar(redact(erro).slice(0, 300))
    this.ultimaFalha = erro
    // What is on offer can be tried again.
    this.mudar(this.oferta ? { fase: 'disponivel', versao: versaoDe(this.oferta), pct: 0 } : EM_DIA)
  }

  private mudar(novo: EstadoDaAtualizacao): void {
    this.atual = novo
    enviar(this.deps.janela(), 'ATUALIZACAO_MUDOU', novo)
  }
}
