// The process of the application's window: a Chromium window without browser controls, on the screen or, with
// --headless, nowhere. There is one at a time, and it ends with its window.
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { findChromium, withoutFeatures } from './chromium'
import { EXTENSION_FLAG } from './extension'
import { Host, type Page } from './host'
import { options } from './options'
import { nativeTheme } from './theme'

interface Opening {
  width: number
  height: number
  x?: number
  y?: number
  backgroundColor: string
}

let current: Host | undefined

/** The window opens on a page that is nothing but its background colour, so that no white shows before the real one. */
export async function openWindow({ width, height, x, y, backgroundColor }: Opening): Promise<Page> {
  // The profile is free again only when the last window's process has written it.
  await current?.exited
  const page = `<title>Mivo</title><body style="background:${backgroundColor}">`
  const start = `data:text/html,${encodeURIComponent(page)}`
  const args = [
    `--app=${start}`,
    '--class=Mivo',
    EXTENSION_FLAG,
    // The application's page counts as "not local" because its files are handed over by the layer; with these
    // checks its frames and images from loopback servers would wait for a permission that nobody can give.
    withoutFeatures('LocalNetworkAccessChecks'),
    `--window-size=${width},${height}`,
    ...(x === undefined || y === undefined ? [] : [`--window-position=${x},${y}`]),
    ...(options.headless ? ['--headless'] : []),
    ...(options.port === undefined ? [] : [`--remote-debugging-port=${options.port}`]),
  ]
  const host = new Host('janela', args, desktopColors())
  current = host
  const targetId = await new Promise<string | undefined>(resolve => {
    host.connection.on('Target.targetCreated', ({ targetInfo }) => {
      if (targetInfo.type === 'page') resolve(targetInfo.targetId)
    })
    host.connection.once('close', () => resolve(undefined))
  })
  if (!targetId) {
    // Without a window the application ends by itself, and that would count as a success.
    process.exitCode = 1
    throw new Error(`O navegador fechou sem abrir a janela; veja se ele abre sozinho: ${findChromium()}`)
  }
  return { host, targetId, start }
}

/** Before Chromium paints anything, the desktop's toolkit fills the window, in its own idea of light or dark. */
function desktopColors(): NodeJS.ProcessEnv {
  if (nativeTheme.themeSource === 'system') return {}
  return { GTK_THEME: nativeTheme.shouldUseDarkColors ? 'Adwaita:dark' : 'Adwaita' }
}

let announced = false

/**
 * Tells whoever started the application, once, that there is a window, where its DevTools port is, and how to see a window
 * that is on no screen. The inspector shows it and passes on clicks and keys. It comes from that port itself, so that
 * Chromium lets it in and no other page.
 */
export async function announceWindow(): Promise<void> {
  if (announced || !current) return
  announced = true
  if (options.port === 0) {
    const [port] = (await readFile(join(current.folder, 'DevToolsActivePort'), 'utf8')).split('\n')
    // The next window shall answer at the same port.
    options.port = Number(port)
  }
  if (options.port === undefined) return console.log('mivo: janela pronta')
  const place = `127.0.0.1:${options.port}`
  console.log(`mivo: janela pronta em http://${place}`)
  if (!options.headless) return
  const [page] = current.pages.keys()
  console.log(`mivo: ela não está em nenhuma tela; para vê-la, abra este endereço no Chrome:
  http://${place}/devtools/inspector.html?ws=${place}/devtools/page/${page}
mivo: se o Chrome está em outra máquina, deixe isto aberto nela: ssh -L ${options.port}:${place} ESTA-MÁQUINA
mivo: quem tem outra conta nesta máquina também pode abri-lo e usar o Mivo em seu nome`)
}
