// Embedded views as the person meets them: a real window without a display, clicked, typed in and looked at from
// outside.
import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { app, BrowserWindow, Menu, WebContentsView } from 'electron'
import { type Browser, chromium, type Page } from 'playwright-core'
import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { corDe } from '../test/apoio/cor'
import { app as layer } from './app'
import type { WebContents } from './contents'
import { hosts } from './host'
import { options } from './options'

/**
 * In pixels of the 900 by 600 window: the view covers x 300 to 700 and y 100 to 400. The bare
 * points used below, such as (20, 500), and the window's text field at the top left lie outside
 * it.
 */
const BOUNDS = { x: 300, y: 100, width: 400, height: 300 }
const WINDOW = '#102030'
const SITE = '#204060'

/**
 * The style sits in a file of its own because the policy set in beforeAll allows styles from
 * 'self' only; an inline one would be refused.
 */
const WINDOW_PAGE = `<!doctype html><meta charset="utf-8"><link rel="stylesheet" href="style.css">
  <textarea id="field"></textarea>`
/**
 * Fixed positions make clicks predictable: the elements start at y 20, 60, 100 and 140, so the
 * tests aim at y 30, 72, 110 and 152. The script leaves events undeclared, hence global, so that
 * inView can read it, and reaches list through its id.
 */
const SITE_PAGE = `<!doctype html><meta charset="utf-8"><title>site</title>
  <style>
    body { margin: 0; background: ${SITE}; font: 16px/20px monospace }
    body > * { position: absolute; left: 20px; width: 150px; height: 24px; margin: 0 }
  </style>
  <input id="field" style="top: 20px">
  <select id="list" style="top: 60px">
    <option>um</option>
    <optgroup label="grupo"><option disabled>dois</option><option value="3">três</option></optgroup>
  </select>
  <p style="top: 100px">palavra</p>
  <input id="file" type="file" style="top: 140px">
  <script>
    events = []
    for (const type of ['input', 'change']) list.addEventListener(type, () => events.push(type + list.value))
  </script>`

/**
 * One window and one view serve all tests, in order. A test that moves, hides, zooms or navigates
 * has to put things back, or the next one looks at the wrong colours.
 */
let folder: string
let server: Server
let browser: Browser
let page: Page
let window: BrowserWindow
let view: WebContentsView

const inView = (code: string) => view.webContents.executeJavaScript(code)

/** The colour that the person sees at a point of the window. */
async function colorAt(x: number, y: number): Promise<string> {
  const picture = await window.webContents.capturePage({ x, y, width: 1, height: 1 })
  return corDe(picture.toPNG())
}

/**
 * Polls, because a picture crosses from the view's process to the window's page some time after
 * the call that caused it.
 */
const seeAt = (x: number, y: number, color: string) =>
  vi.waitFor(async () => expect(await colorAt(x, y)).toBe(color), { timeout: 3000 })

/**
 * Passes as soon as the point has any other colour than the ground. It proves that something lies
 * there, not what, so the point must show plain ground beforehand.
 */
const seeCovered = (x: number, y: number, ground: string) =>
  vi.waitFor(async () => expect(await colorAt(x, y)).not.toBe(ground))

/** The first time, Chromium has to start what zooms. */
const ZOOMING = { timeout: 10_000 }

/** A point of the view, in the window. */
const at = (x: number, y: number): [number, number] => [BOUNDS.x + x, BOUNDS.y + y]

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'mivo-test-'))
  await writeFile(join(folder, 'index.html'), WINDOW_PAGE)
  await writeFile(join(folder, 'style.css'), `body { background: ${WINDOW} }`)
  server = createServer((request, response) => {
    // Closing the socket without a byte of answer is what Chromium reports as ERR_EMPTY_RESPONSE.
    if (request.url === '/lost') return request.socket.destroy()
    response.setHeader('content-type', 'text/html')
    response.end(SITE_PAGE)
  })
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
  const site = `http://127.0.0.1:${(server.address() as AddressInfo).port}`

  await layer.prepare(['--headless', `--user-data-dir=${folder}/data`, '--remote-debugging-port=0'])
  await layer.start()
  app.on('window-all-closed', () => {})
  window = new BrowserWindow({ width: 900, height: 600 })
  // Has to be registered before loadFile, whose response gets the header. The strict policy shows
  // that drawing views, lists and messages works in a page that forbids inline scripts and styles.
  // The view has a partition of its own, so the site's inline code still runs.
  window.webContents.session.webRequest.onHeadersReceived(({ responseHeaders }, answer) =>
    answer({
      responseHeaders: {
        ...responseHeaders,
        'Content-Security-Policy': ["default-src 'none'; script-src 'self'; style-src 'self'"],
      },
    }),
  )
  await window.loadFile(join(folder, 'index.html'))
  // The port was asked for as 0 and stays so until announceWindow has read the real one from the
  // profile folder; connecting earlier would go nowhere.
  await vi.waitFor(() => expect(options.port).toBeGreaterThan(0))
  browser = await chromium.connectOverCDP(`http://127.0.0.1:${options.port}`)
  // This is the window's page. Its mouse and keyboard play the person, and input for the view goes
  // through it too, while inView looks directly into the site.
  page = browser.contexts()[0]!.pages()[0]!

  const preload = join(folder, 'preload.js')
  // A page that swallows copy events before its own listeners get them. The menu test still
  // expects the copied word to arrive in the window.
  await writeFile(preload, "addEventListener('copy', event => event.stopImmediatePropagation(), true)")
  view = new WebContentsView({ webPreferences: { partition: 'site', preload } })
  window.contentView.addChildView(view)
  view.setBounds(BOUNDS)
  await view.webContents.loadURL(site)
})

// Runs in the site, so each test must leave it loaded. The choice in the list isn't reset.
beforeEach(() => inView('events.length = 0; field.value = ""; getSelection().empty()'))

afterAll(async () => {
  await browser?.close()
  // The processes go first, since the profile they write to is inside the folder removed below.
  await Promise.all([...hosts].map(host => host.close()))
  server.close()
  await rm(folder, { recursive: true, force: true, maxRetries: 5 })
})

test('a view is seen exactly at its bounds, whatever the zoom of the page below', async () => {
  // Ends with 1, the zoom that the following tests count on.
  for (const zoom of [0.9, 0.8, 1.25, 1]) {
    window.webContents.setZoomFactor(zoom)
    view.webContents.setZoomFactor(zoom)
    await seeAt(BOUNDS.x + 1, BOUNDS.y + 1, SITE)
    // The page's width grows as the zoom shrinks: 900 / 0.8 is 1125, and 900 / 1.25 is 720.
    // Waiting for it makes sure that the three points below are checked with the new zoom in
    // force.
    await vi.waitFor(async () => expect(await page.evaluate('innerWidth')).toBe(900 / zoom), ZOOMING)
    await seeAt(BOUNDS.x + BOUNDS.width - 2, BOUNDS.y + BOUNDS.height - 2, SITE)
    await seeAt(BOUNDS.x - 2, BOUNDS.y + 1, WINDOW)
    await seeAt(BOUNDS.x + BOUNDS.width + 2, BOUNDS.y + BOUNDS.height - 2, WINDOW)
  }
  // After the last round the site has the size of the bounds, one pixel for one.
  expect(await inView('[innerWidth, innerHeight, devicePixelRatio]')).toEqual([400, 300, 1])
})

test('a still view is there again after the window has reloaded', async () => {
  const { cdp } = view.webContents as unknown as WebContents
  let pictures = 0
  cdp.on('Page.screencastFrame', () => pictures++)
  // Pictures of the sizes before may still be on their way.
  await vi.waitFor(
    async () => {
      // Starts over on each attempt, so the wait ends only after 200 ms without a single picture.
      pictures = 0
      await new Promise(resolve => setTimeout(resolve, 200))
      expect(pictures).toBe(0)
    },
    { timeout: 5000 },
  )
  window.webContents.reload()
  await new Promise<void>(resolve => window.webContents.once('dom-ready', () => resolve()))
  await seeAt(...at(200, 200), SITE)
  // No new picture came, so what is seen is the last one, drawn again by attached for the new
  // document.
  expect(pictures).toBe(0)
})

test('a hidden view is neither seen nor streamed, and its page knows', async () => {
  const { cdp } = view.webContents as unknown as WebContents
  view.setVisible(false)
  // Waits until the view is really gone, so that pictures from before hiding aren't counted.
  await seeAt(...at(200, 200), WINDOW)
  let pictures = 0
  cdp.on('Page.screencastFrame', () => pictures++)
  // The change of colour would cause a picture if the stream still ran; the promise holds the test
  // for 200 ms to let one arrive.
  await inView(`new Promise(resolve => {
    document.body.style.background = '#604020'
    setTimeout(resolve, 200)
  })`)
  expect(pictures).toBe(0)
  expect(await inView('document.hidden')).toBe(true)
  view.setVisible(true)
  // The colour changed while hidden, so an old picture drawn again wouldn't pass.
  await seeAt(...at(200, 200), '#604020')
  await inView(`document.body.style.background = '${SITE}'`)
  await seeAt(...at(200, 200), SITE)
})

test('where a page is lost, only the background of the view shows', async () => {
  const site = view.webContents.getURL()
  view.setBackgroundColor('#608040')
  // With a page in place the new background must not show through.
  await seeAt(...at(200, 200), SITE)
  await expect(view.webContents.loadURL(`${site}lost`)).rejects.toThrow('ERR_EMPTY_RESPONSE')
  await seeAt(...at(200, 200), '#608040')
  // The tests after this one need the site back.
  await view.webContents.loadURL(site)
  await seeAt(...at(200, 200), SITE)
})

test('Tab leads from the window into the first field of a view, and back', async () => {
  await page.locator('#field').focus()
  await page.keyboard.press('Tab')
  // Both pages have an element called field, so each check asks the page that should have the
  // focus now.
  await vi.waitFor(async () => expect(await inView('document.activeElement.id')).toBe('field'))
  await page.keyboard.press('Shift+Tab')
  await vi.waitFor(async () => expect(await page.evaluate('document.activeElement.id')).toBe('field'))
})

test.each([0.8, 1])(
  'a view that was put aside takes no focus, with the window at a zoom of %f',
  async zoom => {
    // Registered before anything is changed, so the view returns to its place even when the test
    // fails.
    onTestFinished(async () => {
      window.webContents.setZoomFactor(1)
      view.setBounds(BOUNDS)
      await seeAt(...at(200, 200), SITE)
    })
    window.webContents.setZoomFactor(zoom)
    await vi.waitFor(async () => expect(await page.evaluate('innerWidth')).toBe(900 / zoom), ZOOMING)
    // The left edge goes to -399 and the right one to 1. That single pixel is within IN_CORNER, so
    // the view counts as put aside though it is still visible and goes on working.
    view.setBounds({ ...BOUNDS, x: 1 - BOUNDS.width })
    await seeAt(...at(200, 200), WINDOW)
    await page.locator('#field').focus()
    await page.keyboard.press('Tab')
    expect(view.webContents.isFocused()).toBe(false)
  },
)

test('what is typed in a view reaches its page and not the one below', async () => {
  await page.evaluate(`keys = []; addEventListener('keydown', event => keys.push(event.key))`)
  await page.mouse.click(...at(60, 30))
  await page.keyboard.type('Olá, você')
  await page.keyboard.press('Backspace')
  // As a screen keyboard types.
  const { cdp } = window.webContents as unknown as WebContents
  // Text without a key name. Backspace has left 'Olá, voc', and this completes it again.
  await cdp.send('Input.dispatchKeyEvent', { type: 'keyDown', text: 'ê' })
  await vi.waitFor(async () => expect(await inView('field.value')).toBe('Olá, você'))
  expect(view.webContents.isFocused()).toBe(true)
  // The listener in the window's page has seen none of the keys typed so far.
  expect(await page.evaluate('keys')).toEqual([])
  await page.mouse.click(20, 20)
  await page.keyboard.type('x')
  expect(await page.evaluate('field.value')).toBe('x')
  await vi.waitFor(() => expect(view.webContents.isFocused()).toBe(false))
})

test('a list opens over the window, and a choice is a change in the page', async () => {
  await page.mouse.click(...at(60, 72))
  // The point is just below the closed list, on bare ground, so only the opened list can change
  // its colour.
  await seeCovered(...at(100, 92), SITE)
  // Skips the disabled 'dois' and lands on 'três', whose value is 3.
  await page.keyboard.press('ArrowDown')
  await page.keyboard.press('Enter')
  await vi.waitFor(async () => expect(await inView('events')).toEqual(['input3', 'change3']), 3000)
  await seeAt(...at(100, 92), SITE)
  await page.mouse.click(...at(60, 72))
  await seeCovered(...at(100, 92), SITE)
  // Moves to another option, and Escape then drops it: the value stays 3 and no third event
  // follows.
  await page.keyboard.press('ArrowUp')
  await page.keyboard.press('Escape')
  await seeAt(...at(100, 92), SITE)
  expect(await inView('list.value + events')).toBe('3input3,change3')
})

test('a field for files gets the one that the person picks', async () => {
  vi.stubEnv('MIVO_RESPOSTAS', join(folder, 'answers.json'))
  await writeFile(join(folder, 'answers.json'), JSON.stringify([join(folder, 'style.css')]))
  await page.mouse.click(...at(60, 152))
  // The click opens no picker of Chromium's; ViewInput intercepts it and sets the chosen path on
  // the field.
  await vi.waitFor(async () => expect(await inView('file.files[0]?.name')).toBe('style.css'))
})

// Left to itself, Chromium would open such a file as a page.
test('a file dropped where nothing takes it opens no window', async () => {
  const opened = vi.fn()
  page.context().on('page', opened)
  const input = await page.context().newCDPSession(page)
  const data = { items: [], files: [join(folder, 'style.css')], dragOperationsMask: 1 }
  for (const type of ['dragEnter', 'dragOver', 'drop'] as const)
    await input.send('Input.dispatchDragEvent', { type, x: 20, y: 500, data })
  await seeAt(20, 500, WINDOW)
  expect(opened).not.toHaveBeenCalled()
})

test('a page that asks waits for the answer', async () => {
  // Not awaited here: confirm holds the page, and so this promise, until Enter is pressed below.
  // Awaiting it at once would block the test for good.
  const answer = inView(`confirm('Apagar?\\n'.repeat(99))`)
  await seeCovered(...at(200, 30), SITE)
  // The message's buttons are within reach, however much it says.
  await seeAt(500, 580, WINDOW)
  await page.keyboard.press('Enter')
  expect(await answer).toBe(true)
  await seeAt(...at(200, 30), SITE)
})

test('a menu copies from the view that was clicked, and pastes into the window', async () => {
  const asked: object[] = []
  for (const { webContents } of [view, window])
    webContents.on('context-menu', (_event, { isEditable, selectionText, editFlags }) => {
      asked.push({ isEditable, selectionText, canPaste: editFlags.canPaste })
      Menu.buildFromTemplate([
        { label: 'nada', enabled: false },
        { type: 'separator' },
        { label: 'copiar', role: 'copy' },
        { label: 'colar', role: 'paste' },
      ]).popup()
    })
  // A double click selects the word, which the right click then finds as the selection.
  await page.mouse.dblclick(...at(40, 110))
  await page.mouse.click(...at(40, 110), { button: 'right' })
  await vi.waitFor(() =>
    expect(asked).toEqual([{ isEditable: false, selectionText: 'palavra', canPaste: false }]),
  )
  await seeCovered(...at(100, 180), SITE)
  // From no choice at all, down goes to the first item that can be chosen, 'copiar', past the
  // disabled one and the separator. Further below, up goes to the last, 'colar'.
  await page.keyboard.press('ArrowDown')
  await page.keyboard.press('Enter')
  await page.evaluate('field.value = ""')
  await page.mouse.click(20, 20, { button: 'right' })
  await vi.waitFor(() => expect(asked[1]).toEqual({ isEditable: true, selectionText: '', canPaste: true }))
  await seeCovered(100, 110, WINDOW)
  await page.keyboard.press('ArrowUp')
  await page.keyboard.press('Enter')
  await vi.waitFor(async () => expect(await page.evaluate('field.value')).toBe('palavra'))
})

test('what was copied in the window is pasted into the view', async () => {
  await page.evaluate('field.value = "do texto"; field.select()')
  await page.keyboard.press('Control+C')
  await page.mouse.click(...at(60, 30))
  // The view's process has its own clipboard, so the window's text is handed over together with
  // the paste.
  await page.keyboard.press('Control+V')
  await vi.waitFor(async () => expect(await inView('field.value')).toBe('do texto'))
})

test('a page by itself reaches neither the keys, the clipboard nor the browser of the person', async () => {
  const opened = vi.fn(() => ({ action: 'deny' }) as const)
  view.webContents.setWindowOpenHandler(opened)
  // A fresh document forgets the clicks of earlier tests; with them, Chromium could take open for
  // something the person wanted.
  await view.webContents.loadURL(view.webContents.getURL())
  await page.evaluate('field.value = ""; field.focus()')
  // Events made by a script aren't trusted by the browser, and none of these may pass as the
  // person's. The alert comes from a timer, so that this call can return before the page stands
  // still.
  await inView(`
    const copied = new DataTransfer()
    copied.setData('text/plain', 'outro texto')
    addEventListener('copy', event => event.preventDefault(), { capture: true, once: true })
    dispatchEvent(new ClipboardEvent('copy', { clipboardData: copied, cancelable: true }))
    dispatchEvent(new KeyboardEvent('keydown', { key: 'Tab' }))
    dispatchEvent(new Event('blur'))
    open('https://exemplo.com.br')
    setTimeout(() => alert('oi'))`)
  await seeCovered(...at(200, 30), SITE)
  // The message is on view, but the window's field keeps the focus: the space must end up as text
  // and not press a button.
  await page.keyboard.type('a b')
  await page.keyboard.press('Control+V')
  // Whatever an earlier test copied may follow: 'a bdo texto' passes, 'a boutro texto' doesn't.
  expect(await page.evaluate('field.value')).toMatch(/^a b(?!outro)/)
  expect(opened).not.toHaveBeenCalled()
  view.setVisible(false)
  await seeAt(...at(200, 30), WINDOW)
  view.setVisible(true)
})
