// Start-up, in an order that matters: guards before any page exists, then the window, and only then the code and the stores
// behind the page's requests, which load while the window opens. Its page comes as soon as they can answer it.
import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as esperar } from 'node:timers/promises'
import { pathToFileURL } from 'node:url'
import { app, session } from 'electron'
import { ler as lerAjustes } from './aplicativo/ajustes/ajustes'
import { ensaio } from './aplicativo/ensaio'
import { entregarAoFechar } from './aplicativo/janela/fechamento'
import { acompanharTema, createWindow, mainWindow } from './aplicativo/janela/janela'
import { LayoutStore } from './aplicativo/janela/layout'
import { installMenuDeEdicao, installMenuDoAplicativo } from './aplicativo/janela/menu'
import { contarDoDisco } from './aplicativo/janela/recadosDoDisco'
import { ThemeController } from './aplicativo/janela/tema'
import { LedgerDoAplicativo } from './aplicativo/ledger/doAplicativo'
import { emDados, usarPastaDeDados } from './base/disco/dados'
import { terminarGravacoes } from './base/disco/disco'
import { allEnded, killAll } from './base/processos/encerrar'
import { RAIZ } from './base/processos/raiz'
import { redact } from './base/security/redact'
import {
  installAppCsp,
  installGlobalWebContentsGuards,
  lockDownSession,
  soArquivosDaPagina,
} from './base/security/windows/windows'
import type { Servicos } from './servicos'

// Electron shows an .asar file as if it were a folder. One that lies in a site is a file like any other.
process.noAsar = true
if (app.isPackaged && process.platform === 'win32') {
  // Notices and the pinned icon belong to the shortcut that the installer made, which goes by this name.
  app.setAppUserModelId('app.mivo')
  // Some companies keep people's data on a server, where links lead nowhere and no command runs. There, Mivo
  // keeps its data and the sites on the machine itself.
  const { LOCALAPPDATA } = process.env
  if (LOCALAPPDATA && app.getPath('userData').startsWith('\\\\'))
    app.setPath('userData', join(LOCALAPPDATA, app.name))
}

// A host's name can carry a secret too. Chromium would look up any that a page tells it to, past the proxy and the policy
// that keep a site on this machine.
app.commandLine.appendSwitch('blink-settings', 'dnsPrefetchingEnabled=false')

// Stand-ins take their places before anything connects, and before the first window. Packages lack them.
const deEnsaio = join(RAIZ, 'out', 'ensaio', 'index.js')
if (!app.isPackaged && existsSync(deEnsaio))
  Object.assign(ensaio, await (await import(pathToFileURL(deEnsaio).href)).ensaiar(app))

// Only what people install insists on being alone: several source trees may run side by side.
if (app.isPackaged && !app.requestSingleInstanceLock()) app.quit()
else {
  app.on('second-instance', () => {
    const janela = mainWindow()
    if (janela?.isMinimized()) janela.restore()
    janela?.focus()
  })
  // Without a listener Electron would quit here; `iniciar` decides by the main window alone.
  app.on('window-all-closed', () => {})
  void app.whenReady().then(iniciar).catch(falhaAoIniciar)
}

async function iniciar(): Promise<void> {
  installRedactedLogging()
  installMenuDoAplicativo()
  installMenuDeEdicao()
  installGlobalWebContentsGuards()
  lockDownSession(session.defaultSession, 'app')
  installAppCsp(session.defaultSession, ensaio.pagina)
  let atender = () => {}
  soArquivosDaPagina(session.defaultSession, new Promise<void>(resolver => (atender = resolver)))
  acompanharTema()

  usarPastaDeDados(app.getPath('userData'))
  const ledger = new LedgerDoAplicativo()
  const theme = new ThemeController(emDados('tema'))
  const layout = new LayoutStore(emDados('layout'))
  let servicos: Servicos | undefined
  installQuitHooks(async () => {
    await servicos?.encerrar()
    killAll()
    await allEnded()
    await terminarGravacoes()
  })
  const abrirJanela = () => {
    const janela = createWindow(layout)
    ledger.mostrarEm(janela)
    contarDoDisco(janela)
    entregarAoFechar(janela, () => servicos?.entregar(janela) ?? null)
    // When Windows shuts down it neither asks the application to quit nor waits, but this takes little.
    janela.on('query-session-end', () => void terminarGravacoes())
    // Hidden windows, in which pages are measured and photographed, are no reason to go on without this one.
    if (process.platform !== 'darwin') janela.once('closed', () => app.quit())
  }
  // The window's colour, size and zoom.
  await Promise.all([theme.load(), layout.load(), lerAjustes()])
  abrirJanela()
  app.on('activate', () => {
    if (!mainWindow()) abrirJanela()
  })
  try {
    const { prepararServicos } = await import('./servicos')
    servicos = await prepararServicos(ledger, theme, layout)
  } finally {
    atender()
  }
  await servicos.arrumar()
}

const registrarRejeicao = (motivo: unknown) => console.error(`[mivo] promessa rejeitada: ${redact(motivo)}`)

function installRedactedLogging(): void {
  // A closed terminal reads no more. Without a listener each line would be an exception, and telling of that the next one.
  for (const saida of [process.stdout, process.stderr]) saida.on('error', () => {})
  process.on('uncaughtException', (erro: unknown) =>
    console.error(`[mivo] exceção não tratada: ${redact(erro instanceof Error ? erro.stack : erro)}`),
  )
  process.on('unhandledRejection', registrarRejeicao)
}

/** Ends an application that failed before it had a window: it would go on running where nobody sees it. */
function falhaAoIniciar(motivo: unknown): void {
  registrarRejeicao(motivo)
  if (!mainWindow()) app.exit(1)
}

/** How long quitting waits for an agent that doesn't stop, or a disk that doesn't answer. */
const MAX_DESPEDIDA_MS = 5_000

function installQuitHooks(despedir: () => Promise<void>): void {
  app.on('will-quit', event => {
    event.preventDefault()
    void Promise.race([despedir(), esperar(MAX_DESPEDIDA_MS)]).finally(() => app.exit())
  })
}
