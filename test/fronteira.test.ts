/*
 * Checks what web pages inside the application can reach and what they are kept from. The first
 * group starts the whole application and drives its own page; the second sets up a single view
 * with its guards and runs code in it as a site would. Both load the same local server, which goes
 * by two names so that visits to a foreign origin can be told from those to the site. In the
 * second group the guards, the callbacks and the navigation policy have to be in place before the
 * view loads anything.
 */
import { createSocket } from 'node:dgram'
import { once } from 'node:events'
import { type AddressInfo, createServer as createTcpServer } from 'node:net'
import { setTimeout as pausa } from 'node:timers/promises'
import { pathToFileURL } from 'node:url'
import { session, WebContentsView } from 'electron'
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest'
import { setBlockReporter, setExternalOpener } from '../main/base/security/windows/externo'
import {
  HARDENED_WEB_PREFERENCES,
  installGlobalWebContentsGuards,
  installPreviewCsp,
  lockDownSession,
  setNavigationPolicy,
} from '../main/base/security/windows/windows'
import { lanAddress } from '../main/site/servidor/portas'
import { app } from '../shell/app'
import { INNER_ORIGIN } from '../shell/files'
import { hosts } from '../shell/host'
import { type Aplicacao, abrir, apagar, pastaNova } from './apoio/aplicacao'
import { type Servidor, servir } from './apoio/servidor'

let servidor: Servidor
let site: string
/** Where the site must not get: another server, which notes who came. */
let fora: string
let visitas: string[] = []

beforeAll(async () => {
  servidor = await servir((pedido, resposta) => {
    // One server answers under both names, and only the Host header tells them apart. A different
    // host name makes a different origin, even on the same port.
    if (pedido.headers.host === new URL(fora).host) visitas.push(pedido.url!)
    resposta.setHeader('content-type', 'text/html').end('<h1>site</h1>')
  })
  site = servidor.url
  fora = `http://localhost:${servidor.porta}`
})
afterAll(() => servidor.fechar())
beforeEach(() => {
  visitas = []
})

const PERMISSOES = [
  'geolocation',
  'notifications',
  'camera',
  'microphone',
  'clipboard-read',
  'clipboard-write',
]

/** Runs in a page. */
async function concedidas(nomes: string[]): Promise<string[]> {
  // The function also travels as source text, so it may use nothing but its parameter and what a
  // page offers. A constant of this module would be undefined there.
  const perguntar = (nome: string) => navigator.permissions.query({ name: nome as PermissionName })
  const respostas = await Promise.all(nomes.map(perguntar))
  // Only `granted` counts; a permission that would still have to be asked for is left out. The
  // answers have the order of the names, which is what the index relies on.
  return nomes.filter((_nome, i) => respostas[i]!.state === 'granted')
}

describe('the application page', () => {
  let aplicacao: Aplicacao
  beforeAll(async () => {
    aplicacao = await abrir()
  })
  afterAll(() => aplicacao.fechar())

  test('a payload with a key too many is refused with a bare code', async () => {
    // The valid key shows that the refusal is due to `x` alone, and the cast lets it past the type
    // check. If the call succeeded, its result would stand here instead of the code and fail the
    // comparison.
    const recusa = await aplicacao.pagina.evaluate(() =>
      window.mivo.ajustes.set({ sessaoAberta: true, x: 1 } as object).catch(erro => erro.message),
    )
    expect(recusa).toBe('E_SCHEMA')
  })

  test('who has stopped listening is let go, with all that it knows', async () => {
    const { pagina } = aplicacao
    const conhecido = await pagina.evaluateHandle(() => {
      // The listener refers to `conversa`, and `conversa` holds the function that ends the
      // listening, which makes a ring. Only a WeakRef leaves this function, so after `parar` the
      // object can survive only if the application still holds the listener.
      const conversa = { parar: () => {} }
      conversa.parar = window.mivo.agent.onEvent(() => conversa.parar())
      conversa.parar()
      return { ref: new WeakRef(conversa) }
    })
    // Page and preload are two worlds that hold on to each other's objects: each needs a garbage collection
    // of its own.
    await expect
      .poll(async () => {
        await pagina.requestGC()
        return conhecido.evaluate(({ ref }) => ref.deref() === undefined)
      })
      .toBe(true)
  })

  test('a frame in the page shows a local server and gets no bridge', async () => {
    const { pagina } = aplicacao
    await pagina.evaluate(url => {
      const quadro = document.createElement('iframe')
      quadro.src = url
      document.body.append(quadro)
    }, site)
    // Until the frame has loaded there is none with this address, and the optional call gives
    // undefined, so the poll tries again. The slash is what the browser adds to an address without
    // a path.
    await expect.poll(() => pagina.frame({ url: `${site}/` })?.textContent('h1')).toBe('site')
    expect(await pagina.frame({ url: `${site}/` })!.evaluate(() => typeof window.mivo)).toBe('undefined')
  })

  test('the page may write to the clipboard, and that is all', async () => {
    expect(await aplicacao.pagina.evaluate(concedidas, PERMISSOES)).toEqual(['clipboard-write'])
  })

  test('the person learns what the page was kept from', async () => {
    const linhas = await aplicacao.pagina.evaluate(async () => {
      const lidas: string[] = []
      const duas = new Promise<void>(prontas =>
        window.mivo.agent.onLedger(({ verb, target }) => {
          // `push` returns the new length, so the second line ends the wait. The listener is set
          // before the window is opened, or the lines could be missed.
          if (lidas.push(`${verb} ${target}`) === 2) prontas()
        }),
      )
      window.open('mailto:ana@exemplo.com')
      await duas
      return lidas
    })
    // One call leaves two lines, one for the kind of address and one for the window. Neither
    // repeats who the mail was for.
    expect(linhas).toEqual(['bloqueou um endereço do tipo mailto', 'bloqueou uma janela nova para mailto://'])
  })
})

describe('a site in a view', () => {
  let pasta: string
  let view: WebContentsView
  const abertos: string[] = []
  const bloqueios: string[] = []

  beforeAll(async () => {
    pasta = await pastaNova()
    await app.prepare(['--headless', `--user-data-dir=${pasta}`])
    app.start()
    installGlobalWebContentsGuards()
    setExternalOpener(url => abertos.push(url))
    setBlockReporter(({ kind, detail }) => bloqueios.push(`${kind} ${detail}`))

    const particao = session.fromPartition('site')
    // The partition is locked down and gets its policy before a view uses it, so that the very
    // first load is already covered.
    lockDownSession(particao, 'preview')
    installPreviewCsp(particao)
    view = new WebContentsView({ webPreferences: { ...HARDENED_WEB_PREFERENCES, session: particao } })
    // The address in `fora` doesn't begin like the site's, although the same server is behind it,
    // so going there counts as leaving.
    setNavigationPolicy(view.webContents, url => url.startsWith(site))
    await view.webContents.loadURL(site)
  })
  afterAll(async () => {
    await Promise.all([...hosts].map(host => host.close()))
    await apagar(pasta)
  })
  // The second argument makes the code run as if the person had just acted. Otherwise a window
  // could fail to open for want of a click, and the test would prove nothing about the guards.
  const noSite = (codigo: string) => view.webContents.executeJavaScript(codigo, true)

  test("reads none of the application's files", async () => {
    // With `no-cors` a missing CORS header is no reason for a request to fail, so `não` can't come
    // from that.
    for (const endereco of [pathToFileURL(import.meta.filename).href, `${INNER_ORIGIN}/index.html`])
      expect(await noSite(`fetch('${endereco}', { mode: 'no-cors' }).then(() => 'lido', () => 'não')`)).toBe(
        'não',
      )
  })

  test('reads what it has unpacked itself, as viewers of 3D models do in a worker', async () => {
    // The page hands the worker the address of a blob, the worker fetches it and posts the text
    // back. A failed fetch is posted too, so the comparison then shows the error instead of
    // running into a timeout.
    const lido = await noSite(`new Promise((ler, falhar) => {
      const emBlob = texto => URL.createObjectURL(new Blob([texto]))
      const codigo = "onmessage = ({ data }) => fetch(data).then(r => r.text()).then(postMessage, postMessage)"
      const trabalhador = new Worker(emBlob(codigo))
      Object.assign(trabalhador, { onmessage: ({ data }) => ler(String(data)), onerror: () => falhar('sem worker') })
      trabalhador.postMessage(emBlob('textura'))
    })`)
    expect(lido).toBe('textura')
  })

  test('opens no window of its own and stays where it belongs', async () => {
    await noSite(
      `window.open('${fora}/janela'); window.open('javascript:1'); location.href = '${fora}/saida'; 0`,
    )
    // The refusal arrives some time after the script has ended, so its report is awaited before
    // the visits are counted. It names only the origin, without `/saida`. The address with
    // `javascript:` must not reach the opener either, which is why the list below has a single
    // entry.
    await vi.waitFor(() => expect(bloqueios).toContain(`blocked-navigation ${fora}`))
    expect(abertos).toEqual([`${fora}/janela`])
    expect(visitas).toEqual([])
    expect(view.webContents.getURL()).toBe(`${site}/`)
  })

  // An address of this machine in the local network plays the outsider. Without one there is
  // nothing to listen on that isn't the machine itself.
  test.skipIf(!lanAddress())('sends nothing to anybody outside this machine', async () => {
    const chegou: string[] = []
    const endereco = lanAddress()!
    // Bare sockets, since an attempt to connect already counts: the `https` addresses are noticed
    // too, although no TLS is spoken here.
    const tcp = createTcpServer(ligacao => {
      chegou.push('tcp')
      ligacao.destroy()
    }).listen(0, endereco)
    const udp = createSocket('udp4', () => chegou.push('udp')).bind(0, endereco)
    // The ports are chosen by the system, and their numbers exist only once both are listening.
    await Promise.all([tcp, udp].map(ouvinte => once(ouvinte, 'listening')))
    const la = `${endereco}:${(tcp.address() as AddressInfo).port}`

    // Tries each way out in turn: speculation rules, prefetch links, requests and a socket from
    // the page, the same from a worker, and WebRTC by STUN over UDP and TURN over TCP. Setting the
    // local description is what makes the connection look for its servers, and the global keeps it
    // from being collected meanwhile.
    await noSite(`{
      const por = (nome, atributos) => document.head.append(Object.assign(document.createElement(nome), atributos))
      const urls = ['https://${la}/adiante', 'http://${la}/adiante']
      por('script', { type: 'speculationrules', text: JSON.stringify({ prefetch: [{ urls, eagerness: 'immediate' }] }) })
      for (const href of urls) por('link', { rel: 'prefetch', href })
      const chamar = urls => {
        for (const url of urls) fetch(url, { mode: 'no-cors' }).catch(() => {})
        new WebSocket('ws://${la}/tomada')
      }
      chamar(urls)
      new Worker(URL.createObjectURL(new Blob(['(' + chamar + ')(' + JSON.stringify(urls) + ')'])))
      const iceServers = [
        { urls: 'stun:${endereco}:${udp.address().port}' },
        { urls: 'turn:${la}?transport=tcp', username: 'a', credential: 'b' },
      ]
      globalThis.chamada = new RTCPeerConnection({ iceServers })
      chamada.createDataChannel('a')
      chamada.setLocalDescription()
      0
    }`)
    // That nothing comes can't be awaited, so the attempts get a fixed time to arrive.
    await pausa(1_500)
    expect(chegou).toEqual([])
    tcp.close()
    udp.close()
  })

  test('gets no permission', async () => {
    // The function is put into the script as text. The page of the application has
    // `clipboard-write`; a site doesn't get even that.
    expect(await noSite(`(${concedidas})(${JSON.stringify(PERMISSOES)})`)).toEqual([])
  })
})
