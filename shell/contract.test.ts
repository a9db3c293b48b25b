// The layer against what the application expects of Electron: a small application of its own, on real pages.
import { mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout } from 'node:timers/promises'
import { pathToFileURL } from 'node:url'
import { app, BrowserWindow, dialog, ipcMain, session, WebContentsView } from 'electron'
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest'
import { app as layer } from './app'
import type { WebContents } from './contents'
import { evaluate } from './evaluate'
import { hosts } from './host'

const CSP = "default-src 'none'; script-src 'self'; img-src http://127.0.0.1:*; frame-src http://127.0.0.1:*"

/**
 * Written to `preload.cjs` for the test window. `follow` wraps the listener, so the event object
 * stays on this side, and it returns a function that takes off the same `heard`; another function
 * given to `off` would leave the listener in place. `list` freezes its array but not the object in
 * it, which the bridge is expected to freeze too.
 */
const PRELOAD = `
  const { contextBridge, ipcRenderer } = require('electron')
  contextBridge.exposeInMainWorld('api', {
    ask: value => ipcRenderer.invoke('ask', value),
    follow: listener => {
      const heard = (_event, value) => listener(value)
      ipcRenderer.on('news', heard)
      return () => ipcRenderer.off('news', heard)
    },
    refuse: () => { throw new TypeError('não') },
    list: Object.freeze(['a', { b: 1 }]),
  })`

let folder: string
let server: Server
let site: string
/** Paths that reached the server, in order. */
let hits: string[] = []
/**
 * The tests share this window and what earlier ones left in its page, so their order matters. The
 * last test closes it and puts a new one here.
 */
let window: BrowserWindow

/**
 * Runs code as if the person had just clicked. The default for `contents` is read at each call, so
 * it follows `window` when that is replaced. `Result` is only asserted, nothing checks it.
 */
const page = <Result>(code: string, contents = window.webContents) =>
  contents.executeJavaScript(code, true) as Promise<Result>

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'mivo-test-'))
  await writeFile(join(folder, 'preload.cjs'), PRELOAD)
  await writeFile(
    join(folder, 'index.html'),
    '<title>Página</title><script type="module" src="page.js"></script>',
  )
  await writeFile(join(folder, 'page.js'), 'window.ready = true')
  server = createServer((request, response) => {
    const { pathname, searchParams } = new URL(request.url!, 'http://site')
    // Chromium asks for the icon on its own, so it is answered before `hits` is written; otherwise
    // the exact lists of paths in the tests would depend on it.
    if (pathname === '/favicon.ico') return response.end()
    hits.push(pathname)
    // Recorded but left without an answer, so whatever asks for it keeps loading until it is
    // stopped or its page goes.
    if (pathname === '/hangs') return
    response.setHeader('content-type', 'text/html')
    // `/redirect?to=/target` answers 302 with `/target` as its location. The content type has to
    // be set before this, as `writeHead` sends off the headers.
    if (pathname === '/redirect') response.writeHead(302, { location: searchParams.get('to')! })
    // The document of `/tracked` arrives whole, title included, but its picture hangs, so the page
    // doesn't end loading by itself.
    response.end(`<title>${pathname}</title><p>oi</p>${pathname === '/tracked' ? '<img src="/hangs">' : ''}`)
  })
  // Port 0 lets the system choose a free one, which `site` reads from the server afterwards.
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
  site = `http://127.0.0.1:${(server.address() as AddressInfo).port}`

  // The data directory lies in `folder`, so it is removed with it, and `leftovers` looks through
  // it as well.
  await layer.prepare(['--headless', `--user-data-dir=${folder}/data`])
  await layer.start()
  // Electron quits when the last window closes and nobody listens for this. The empty listener
  // keeps the application running while the last test closes its window and opens another.
  app.on('window-all-closed', () => {})
  // Set for the default session. The views in partitions such as `guards` belong to other sessions
  // and get nothing from it.
  session.defaultSession.setPermissionRequestHandler((_contents, permission, answer) =>
    answer(permission === 'clipboard-sanitized-write'),
  )
  session.defaultSession.webRequest.onHeadersReceived(({ responseHeaders }, answer) =>
    answer({ responseHeaders: { ...responseHeaders, 'Content-Security-Policy': [CSP] } }),
  )
  // An error thrown here reaches the page as a rejected `invoke`. `isMain` compares the frame
  // objects themselves, so `senderFrame` and `mainFrame` must be the very same object, not two
  // that look alike.
  ipcMain.handle('ask', (event, value) => {
    if (value === 'fail') throw new Error('E_TEST')
    const { origin, url, parent } = event.senderFrame!
    return { value, origin, url, parent, isMain: event.senderFrame === event.sender.mainFrame }
  })
  window = new BrowserWindow({
    width: 900,
    height: 600,
    webPreferences: { preload: join(folder, 'preload.cjs') },
  })
  await window.loadFile(join(folder, 'index.html'))
})

beforeEach(() => {
  // A new array for each test. The server writes to whatever `hits` holds at that moment, so a
  // request that comes late from one test is counted in the next.
  hits = []
})

afterAll(async () => {
  // The hosts are closed before the folder goes, since their data is in it. The retries are for
  // files that are still held for a moment after that.
  await Promise.all([...hosts].map(host => host.close()))
  server.close()
  await rm(folder, { recursive: true, force: true, maxRetries: 5 })
})

test('the page asks the main process, which knows who is asking', async () => {
  // JSON would lose these values: the date would become a string, the map an empty object. `has`
  // is asked besides `get`, because a key that got lost would also give `undefined`.
  const answer = await page(`(async () => {
    const value = { when: new Date(5), map: new Map([['a', undefined]]), bytes: new Uint8Array([0, 255]) }
    const answer = await api.ask(value)
    const { when, map, bytes } = answer.value
    return { ...answer, value: [when.getTime(), map.has('a'), map.get('a') === undefined, ...bytes], ready: window.ready }
  })()`)
  expect(answer).toEqual({
    value: [5, true, true, 0, 255],
    origin: 'file://',
    url: pathToFileURL(join(folder, 'index.html')).href,
    parent: null,
    isMain: true,
    ready: true,
  })
})

test('large messages arrive whole, also when several are on their way', async () => {
  // Length is counted in UTF-16 units: 200,001 emoji of two units each make 400,002, and the last
  // two units are one emoji but two `é`. The quote is the letter that JSON has to escape. The
  // second item shows that a key whose value is `undefined` arrives too.
  const answers = await page(`(async () => {
    const ask = letter => api.ask([letter.repeat(200_001), { [letter]: undefined }])
    const answers = await Promise.all(['é', '😀', '"'].map(ask))
    return answers.map(({ value: [text, rest] }) => [text.length, text.slice(-2), Object.keys(rest)])
  })()`)
  expect(answers).toEqual([
    [200_001, 'éé', ['é']],
    [400_002, '😀', ['😀']],
    [200_001, '""', ['"']],
  ])
})

test('a reload that is stopped at once leaves the page as it is', async () => {
  await page('window.same = true')
  // `reload` remembers the number of the last load and acts only after `ready`; `stop` raises that
  // number at once. When the reload's turn comes the two differ and it does nothing. A new
  // document would have lost `window.same`.
  window.webContents.reload()
  window.webContents.stop()
  await setTimeout(300)
  expect(await page('window.same')).toBe(true)
})

test('callbacks, errors and frozen values cross the bridge, also after a reload', async () => {
  // Listens before the reload is asked for, so that the event can't slip by.
  const loaded = new Promise<void>(resolve => window.webContents.once('did-finish-load', () => resolve()))
  window.webContents.reload()
  await loaded
  await page(`{
    window.heard = []
    window.stop = api.follow(value => heard.push(value))
  }`)
  window.webContents.send('news', { n: 1 })
  // `send` gives no answer, so the page is asked again until the message is there.
  await vi.waitFor(async () => expect(await page('heard')).toEqual([{ n: 1 }]))
  await page('stop()')
  window.webContents.send('news', { n: 2 })
  // `heard` must still hold one message, as the second was sent after `stop()`. `replaced` tries
  // to overwrite the bridge: had that worked, `typeof api` would be `number`.
  const results = await page(`(async () => ({
    heard,
    thrown: (() => { try { api.refuse() } catch (error) { return [error instanceof Error, error.message] } })(),
    rejected: await api.ask('fail').catch(error => error.message),
    frozen: [api, api.list, api.list[1]].every(Object.isFrozen),
    replaced: (() => { window.api = 1; return typeof api })(),
  }))()`)
  expect(results).toEqual({
    heard: [{ n: 1 }],
    thrown: [true, 'não'],
    rejected: "Error invoking remote method 'ask': Error: E_TEST",
    frozen: true,
    replaced: 'object',
  })
})

/** Adds a frame to the window's page and waits until it has loaded, or hasn't. */
const addFrame = (url: string) =>
  page(`new Promise(resolve => {
    const frame = document.createElement('iframe')
    frame.src = '${url}'
    frame.onload = resolve
    setTimeout(resolve, 300)
    document.body.append(frame)
  }).then(() => undefined)`)

/**
 * A frame from another site has a session of its own in Chromium. The last one found is taken, so
 * the frame meant has to be the newest, and `addFrame` must have run before.
 */
const inFrame = (code: string) => {
  const sessions = [...hosts].flatMap(({ connection }) => [...connection.sessions.values()])
  return evaluate(sessions.findLast(({ target }) => target.type === 'iframe')!, code, { userGesture: true })
}

test('frames have no bridge, the page its policy', async () => {
  const refusals: string[] = []
  // Refuses one address and lets the others pass. The page's policy allows both frames, so what
  // keeps `/refused` from the server is this listener.
  const refuse = (event: { url: string; isMainFrame: boolean; preventDefault(): void }) => {
    if (!event.url.endsWith('/refused')) return
    refusals.push(`${event.url} ${event.isMainFrame}`)
    event.preventDefault()
  }
  window.webContents.on('will-frame-navigate', refuse)
  await addFrame(`${site}/frame`)
  await addFrame(`${site}/refused`)
  window.webContents.off('will-frame-navigate', refuse)
  expect(hits).toEqual(['/frame'])
  expect(refusals).toEqual([`${site}/refused false`])
  expect(await inFrame('typeof api')).toBe('undefined')
  // Refused by the page's policy before anything goes out, so the test needs no network.
  const outside = "fetch('https://example.com').catch(error => error.message)"
  expect(await page(outside)).toMatch(/Failed to fetch|Refused/)
})

test('a page goes only where the application lets it', async () => {
  const seen: string[] = []
  const view = new WebContentsView({ webPreferences: { partition: 'guards' } })
  const contents = view.webContents
  contents.on('will-navigate', event => {
    seen.push(`navigate ${event.url}`)
    event.preventDefault()
  })
  contents.on('will-redirect', event => {
    seen.push(`redirect ${event.url}`)
    event.preventDefault()
  })
  contents.setWindowOpenHandler(({ url }) => {
    seen.push(`open ${url}`)
    return { action: 'deny' }
  })
  // A load that the application asks for itself isn't put to `will-navigate`: `seen` has no entry
  // for it. The part after `#` stays in `getURL` but isn't sent to the server, which sees `/home`.
  await contents.loadURL(`${site}/home#part`)
  await contents.executeJavaScript(`location.href = '/elsewhere'`)
  await vi.waitFor(() => expect(seen).toHaveLength(1))
  await contents.executeJavaScript(`window.open('/popup'); 0`, true)
  // One gesture pays for one window. `/popup2` uses it up, so `/unasked` comes without
  // `userGesture` and is ignored; that makes three entries in `seen`, not four. The closing `0`
  // gives the script a plain result instead of what `window.open` returns.
  await contents.executeJavaScript(`window.open('/popup2', '', 'noopener'); window.open('/unasked'); 0`, true)
  await vi.waitFor(() => expect(seen).toHaveLength(3))
  // The server sees `/redirect`, but the listener stops the way to `/target`. The load then fails,
  // and the page keeps the address it had.
  await expect(contents.loadURL(`${site}/redirect?to=/target`)).rejects.toThrow('ERR_FAILED')
  expect(seen).toEqual([
    `navigate ${site}/elsewhere`,
    `open ${site}/popup`,
    `open ${site}/popup2`,
    `redirect ${site}/target`,
  ])
  expect(hits).toEqual(['/home', '/redirect'])
  expect(contents.getURL()).toBe(`${site}/home#part`)
  contents.close()
})

test('what would open a window is only told', async () => {
  const opened: string[] = []
  window.webContents.setWindowOpenHandler(({ url }) => {
    opened.push(url)
    return { action: 'deny' }
  })
  // The block's value is that of its last statement, so `returned` is what `window.open` gave the
  // page: `null`, as nothing was opened. The link to `#here` stays in the document and moves its
  // address without a request.
  const returned = await page(`{
    document.body.innerHTML = '<a id="link" target="_blank" href="${site}/one">a</a><a id="here" href="#here">b</a>'
    link.click()
    here.click()
    window.open('${site}/two')
  }`)
  await vi.waitFor(() => expect(opened).toEqual([`${site}/one`, `${site}/two`]))
  expect(returned).toBe(null)
  expect(window.webContents.getURL()).toMatch(/#here$/)
  expect(hits).toEqual([])
})

test("the application's files reach no view", async () => {
  const view = new WebContentsView({ webPreferences: { partition: 'guards' } })
  await view.webContents.loadURL(`${site}/home`)
  const inner = await page<string>('location.origin')
  const read = `fetch('${inner}/page.js', { mode: 'no-cors' }).then(() => 'read', () => 'refused')`
  expect(await view.webContents.executeJavaScript(read)).toBe('refused')
  await expect(view.webContents.loadURL(`${inner}/index.html`)).rejects.toThrow()
  view.webContents.close()
})

test('only what the application grants is permitted', async () => {
  const view = new WebContentsView({ webPreferences: { partition: 'guards' } })
  await view.webContents.loadURL(`${site}/home`)
  const copy = "navigator.clipboard.writeText('a').then(() => 'copied', error => error.name)"
  const locate = 'navigator.permissions.query({ name: "geolocation" }).then(({ state }) => state)'
  expect(await page(copy)).toBe('copied')
  expect(await page(locate)).toBe('denied')
  // `page` passes a gesture here too, so the want of a click can't be the reason for the refusal.
  expect(await page(copy, view.webContents)).toBe('NotAllowedError')
  view.webContents.close()
})

/** As an application's page does it: the address is gone right after the click. */
const download = (name: string, text: string) => `{
  const link = document.createElement('a')
  link.download = '${name}'
  link.href = URL.createObjectURL(new Blob(['${text}'], { type: 'text/csv;charset=utf-8;' }))
  link.click()
  URL.revokeObjectURL(link.href)
}`

/** What the layer and Chromium have on the disk of a download. */
const leftovers = async () =>
  (await readdir(folder, { recursive: true })).filter(path =>
    /^\.|mivo-downloads.|crdownload|unwanted/.test(path),
  )

describe("downloads of the window's page", () => {
  let answer: string | undefined
  let asked: Electron.SaveDialogOptions[]
  beforeEach(() => {
    answer = undefined
    asked = []
    // Installed before each test, but it reads `answer` when the dialog is asked for, so a test
    // may set it later; left `undefined`, it stands for a person who cancels. The options are the
    // last argument, whether or not a window comes before them.
    vi.spyOn(dialog, 'showSaveDialog').mockImplementation(async (...args: unknown[]) => {
      asked.push(args.at(-1) as Electron.SaveDialogOptions)
      return { canceled: !answer, filePath: answer ?? '' }
    })
  })

  /** Ends with what became of the download, as the application hears it. */
  const save = async (name: string, text: string, isWanted = true) => {
    const state = new Promise(resolve =>
      session.defaultSession.once('will-download', (event, item) => {
        item.setSaveDialogOptions({ title: 'onde?' })
        item.once('done', (_event, state) => resolve(state))
        if (!isWanted) event.preventDefault()
      }),
    )
    await page(download(name, text))
    return state
  }

  test('each is saved where the person says, over what was there, and the next one begins beside it', async () => {
    answer = join(folder, 'Peças à vista.csv')
    await writeFile(answer, 'o que havia antes')
    expect(await save('Orçamento nº 1.csv', 'olá')).toBe('completed')
    expect(await readFile(answer, 'utf8')).toBe('olá')
    // The downloads folder is proposed as long as nothing has been saved. After this file the
    // proposal is the folder it went to, so this test has to come before others that save.
    expect(asked).toEqual([
      { title: 'onde?', defaultPath: join(app.getPath('downloads'), 'Orçamento nº 1.csv') },
    ])
    await save('b.csv', 'b')
    expect(asked[1]!.defaultPath).toBe(join(folder, 'b.csv'))
    expect(await leftovers()).toEqual([])
  })

  // The columns are the target within `folder`, whether the application wants the download, how it
  // ends and how often the person is asked. `data` is the directory of Chromium's data, and a file
  // can't take the place of a directory. A refusal by the application comes before the question,
  // hence 0.
  test.each([
    ['the person cancels', undefined, true, 'cancelled', 1],
    ['the application refuses it', 'a.csv', false, 'cancelled', 0],
    ["it can't be saved there", 'data', true, 'interrupted', 1],
  ])('nothing is left when %s', async (_case, target, isWanted, state, times) => {
    answer = target && join(folder, target)
    expect(await save('a.csv', 'a', isWanted)).toBe(state)
    expect(asked).toHaveLength(times)
    expect(await leftovers()).toEqual([])
    expect(await readdir(folder)).not.toContain('a.csv')
  })

  test('no other page downloads anything, nor asks the person', async () => {
    const hidden = new BrowserWindow({ show: false, webPreferences: { offscreen: true } })
    const view = new WebContentsView({ webPreferences: { partition: 'guards' } })
    for (const contents of [hidden.webContents, view.webContents]) {
      await contents.loadURL(`${site}/home`)
      await page(download('unwanted.txt', 'a'), contents)
    }
    await addFrame(`${site}/frame`)
    await inFrame(download('unwanted.txt', 'a'))
    // Nothing reports a download that doesn't begin, so time is given for one to show up.
    await setTimeout(200)
    expect(asked).toEqual([])
    expect(await leftovers()).toEqual([])
    hidden.destroy()
    view.webContents.close()
  })
})

test('what the layer lacks says its name', () => {
  expect(() => window.setKiosk(true)).toThrow('BrowserWindow.setKiosk')
  expect(() => session.defaultSession.cookies).toThrow('Session.cookies')
  expect(() => session.fromPath('/')).toThrow('session.fromPath')
})

test('partitions share nothing, and only persistent ones are kept', async () => {
  const open = async (partition: string) => {
    const view = new WebContentsView({ webPreferences: { partition } })
    await view.webContents.loadURL(`${site}/`)
    return view.webContents
  }
  const kept = () => `document.cookie + '|' + (localStorage.getItem('a') ?? '')`
  // A cookie without `max-age` would end with the browser and couldn't show what a persistent
  // partition keeps.
  const keep = `document.cookie = 'a=1; max-age=1000'; localStorage.setItem('a', '1')`
  const [first, other, persistent] = await Promise.all([open('one'), open('two'), open('persist:three')])
  await Promise.all([first.executeJavaScript(keep), persistent.executeJavaScript(keep)])
  expect(await other.executeJavaScript(kept())).toBe('|')
  expect(await (await open('one')).executeJavaScript(kept())).toBe('a=1|1')

  // Electron's type has no `host`, hence the cast. With the host closed, the next view can't be
  // served by the old one, so what it finds was kept on disk.
  await (persistent as unknown as WebContents).host.close()
  const again = await open('persist:three')
  expect(await again.executeJavaScript(kept())).toBe('a=1|1')
  await session.fromPartition('persist:three').clearStorageData()
  expect(await again.executeJavaScript(kept())).toBe('|')
})

test('a hidden window is measured and photographed at the size it is given', async () => {
  const hidden = new BrowserWindow({
    show: false,
    width: 1280,
    height: 900,
    webPreferences: { partition: 'hidden', offscreen: true },
  })
  await hidden.loadURL(`${site}/`)
  const measure = (code: string) => hidden.webContents.executeJavaScriptInIsolatedWorld(1045, [{ code }])
  // `kept` is set in the isolated world. The page itself doesn't see it, and it is still there
  // after the new size, which shows that both calls share one world and that resizing loads no new
  // document.
  expect(await measure('self.kept = 1; [innerWidth, innerHeight, devicePixelRatio]')).toEqual([1280, 900, 1])
  expect(await page('typeof kept', hidden.webContents)).toBe('undefined')
  hidden.setBounds({ width: 375, height: 812 })
  expect(await measure('[innerWidth, innerHeight, self.kept]')).toEqual([375, 812, 1])
  const picture = await hidden.webContents.capturePage({ x: 0, y: 0, width: 375, height: 812 })
  expect(picture.getSize()).toEqual({ width: 375, height: 812 })
  // Which error comes depends on whether Chromium refuses port 1 itself or tries to connect.
  await expect(hidden.loadURL('http://127.0.0.1:1/')).rejects.toThrow(/ERR_(CONNECTION_REFUSED|UNSAFE_PORT)/)
  hidden.destroy()
  expect(hidden.isDestroyed()).toBe(true)
})

test('a page that hangs, fails or crashes does not hold up the next', async () => {
  const hidden = new BrowserWindow({ show: false, webPreferences: { partition: 'hidden' } })
  const visited: unknown[] = []
  hidden.webContents.on('did-navigate', (_event, url, status) => visited.push([url, status]))
  // The expectation is attached before the next load aborts this one; otherwise its rejection
  // would for a moment have nobody to handle it.
  const hanging = expect(hidden.loadURL(`${site}/hangs`)).rejects.toThrow('ERR_ABORTED')
  await vi.waitFor(() => expect(hits).toContain('/hangs'))
  await hidden.loadURL('about:blank')
  await hanging
  await expect(hidden.loadURL('http://127.0.0.1:1/')).rejects.toThrow('ERR_')
  await vi.waitFor(() => expect(hidden.webContents.getURL()).toBe('http://127.0.0.1:1/'))
  hidden.webContents.forcefullyCrashRenderer()
  // Asked before the crash is known, so it is the ending process that makes it fail. The next call
  // finds the page marked as crashed and is refused with that message.
  await expect(page('new Promise(() => {})', hidden.webContents)).rejects.toThrow()
  await expect(page('1', hidden.webContents)).rejects.toThrow('crashed')
  await hidden.loadURL(`${site}/`)
  expect(await page('1', hidden.webContents)).toBe(1)
  // Neither the aborted nor the failed load counts as a visit, although `getURL` showed the
  // address of the failed one. `about:blank` has no HTTP status and gives -1.
  expect(visited).toEqual([
    ['about:blank', -1],
    [`${site}/`, 200],
  ])
  hidden.destroy()
})

test('a page that hangs keeps the next one away, unless its process is ended', async () => {
  const hang = async (partition: string) => {
    const { webContents } = new BrowserWindow({ show: false, webPreferences: { partition } })
    await webContents.loadURL(`${site}/`)
    hits = []
    // The timer lets the script answer 0 before the endless loop takes the process. The beacon
    // reaches the server just before that, which tells the test that the page is about to hang.
    await page("setTimeout(() => { navigator.sendBeacon('/stuck'); for (;;); }); 0", webContents)
    await vi.waitFor(() => expect(hits).toContain('/stuck'))
    return webContents
  }
  const frozen = await hang('frozen')
  // Both outcomes become a string, so this can be left waiting and doesn't reject unhandled when
  // the page is closed.
  const next = frozen.loadURL(`${site}/next`).then(() => 'came', String)
  expect(await Promise.race([next, setTimeout(1000, 'waits')])).toBe('waits')
  frozen.close()

  const ended = await hang('ended')
  ended.forcefullyCrashRenderer()
  // Needs no pause after the call before it: `loadURL` waits until the crash command has been
  // dealt with, and then loads in a new process.
  await ended.loadURL(`${site}/next`)
  expect(ended.getURL()).toBe(`${site}/next`)
  ended.close()
})

test('a page answers scripts only when it has ended loading, or was stopped', async () => {
  const hidden = new BrowserWindow({ show: false, webPreferences: { partition: 'hidden' } })
  const load = () => {
    hits = []
    hidden.loadURL(`${site}/tracked`).catch(() => {})
    return vi.waitFor(() => expect(hits).toContain('/hangs'))
  }
  const ask = () => page('document.title', hidden.webContents)
  let answered = false
  // Asked while the page has no address yet, so it waits for the first load to end. By the check
  // below, the picture's request has reached the server, so the document is there, yet the answer
  // is still held back.
  const early = ask().finally(() => (answered = true))
  await load()
  await setTimeout(200)
  expect(answered).toBe(false)
  hidden.webContents.stop()
  expect(await early).toBe('/tracked')

  await load()
  const late = expect(ask()).rejects.toThrow()
  hidden.webContents.forcefullyCrashRenderer()
  await late
  hidden.destroy()
})

test('pages closed at any moment leave nothing behind', async () => {
  const openAndClose = async (partition: Electron.Session, hasLoaded: boolean) => {
    const hidden = new BrowserWindow({ show: false, webPreferences: { session: partition } })
    const loading = hidden.loadURL(`${site}/`).catch(() => {})
    if (hasLoaded) await loading
    hidden.destroy()
    await loading
    await partition.clearStorageData()
  }
  const left = async () => {
    for (const name of ['early', 'late']) await openAndClose(session.fromPartition(name), name === 'late')
    return [...hosts].map(({ pages, connection }) => [pages.size, connection.listenerCount('close')])
  }
  // Each run gives the number of pages and of `close` listeners for each host. Earlier tests leave
  // pages open, so the numbers themselves mean little; a page that wasn't let go would make the
  // second run's higher than the first's.
  expect(await left()).toEqual(await left())
})

test('the window closes when the application agrees, and another one opens', async () => {
  const refuse = (event: { preventDefault(): void }) => event.preventDefault()
  window.on('close', refuse)
  window.close()
  // Checked without waiting: `close` asks its listeners and acts on their answer before it
  // returns.
  expect(window.isDestroyed()).toBe(false)
  window.off('close', refuse)
  window.close()
  expect(window.isDestroyed()).toBe(true)
  window = new BrowserWindow({ webPreferences: { preload: join(folder, 'preload.cjs') } })
  await window.loadFile(join(folder, 'index.html'))
  expect(await page('api.ask(7).then(answer => answer.value)')).toBe(7)
})
