// Whole runs of a small application over the layer: how it starts, stands beside another run, and ends.
import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdir, mkdtemp, readdir, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { chromium } from 'playwright-core'
import { build } from 'vite'
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import { abrirNavegador } from '../test/apoio/navegador'

const windows = process.platform === 'win32'
/**
 * Ends with a slash, so paths below are appended to it without one.
 */
const root = fileURLToPath(new URL('..', import.meta.url))

/**
 * Events go to stderr, which leaves stdout to the layer's own messages. Without --alone a run
 * never asks for the lock and counts as alone.
 */
const APPLICATION = `
  import { app, BrowserWindow } from 'electron'
  const tell = text => console.error(text)
  const alone = !process.argv.includes('--alone') || app.requestSingleInstanceLock()
  if (!alone) app.quit()
  app.on('second-instance', (_event, args) => tell('second ' + args.at(-1)))
  app.on('before-quit', () => tell('before-quit'))
  app.on('will-quit', () => tell('will-quit'))
  app.whenReady().then(async () => {
    if (!alone) return
    const window = new BrowserWindow({ width: 800, height: 500 })
    await window.loadFile(import.meta.dirname + '/page/index.html').catch(() => {})
  })`

/** On Linux it's enough that the tests give no display. */
const withoutScreen = process.platform === 'linux' ? [] : ['--headless', '--remote-debugging-port=0']

interface Run {
  process: ChildProcess
  output: { stdout: string; stderr: string }
  ended: Promise<unknown>
}

let folder: string
const runs: Run[] = []

function start(args: string[], env: NodeJS.ProcessEnv = {}): Run {
  // Apart from Windows, a run inherits nothing but PATH, so it has no DISPLAY, and its home is an
  // empty folder that a test can look into. The caller's variables come last and may replace even
  // PATH.
  const process_ = spawn(process.execPath, [join(folder, 'index.js'), ...args], {
    // Windows tells there where browsers are installed.
    env: { ...(windows ? process.env : { PATH: process.env.PATH }), HOME: join(folder, 'home'), ...env },
  })
  const output = { stdout: '', stderr: '' }
  for (const name of ['stdout', 'stderr'] as const)
    process_[name].on('data', text => {
      output[name] += text
    })
  // 'close' comes after both output streams have ended, so whoever has awaited this can compare
  // the whole output. It resolves to the exit code and the signal, [0, null] for an orderly end.
  const run = { process: process_, output, ended: once(process_, 'close') }
  runs.push(run)
  return run
}

/**
 * Anchored at both ends without the m flag: stdout must be exactly these five lines. The first
 * group is the address of the DevTools port, the second that of the inspector.
 */
const READY = /^mivo: janela pronta em (http:\/\/127\.0\.0\.1:\d+)\n.*no Chrome:\n {2}(http:\S+)\n.*\n.*\n$/

/** Starts a run without a display and answers where its DevTools port is, and the inspector that shows the window. */
async function startHeadless(...args: string[]): Promise<Run & { address: string; inspector: string }> {
  const run = start([...withoutScreen, ...args])
  await vi.waitFor(() => expect(run.output.stdout).toMatch(READY))
  expect(run.output.stderr).toBe('')
  const [, address, inspector] = READY.exec(run.output.stdout)!
  return { ...run, address: address!, inspector: inspector! }
}

/**
 * Any HTTP response counts, whatever its status; false means that the request itself failed, as it
 * does once nobody listens on the port.
 */
const answers = (address: string) =>
  fetch(`${address}/json/version`).then(
    () => true,
    () => false,
  )

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'mivo-test-'))
  await mkdir(join(folder, 'home'))
  await mkdir(join(folder, 'page'))
  await writeFile(
    join(folder, 'page', 'index.html'),
    '<title>Página</title><body style="background: #123456">',
  )
  await writeFile(join(folder, 'application.ts'), APPLICATION)
  // Bundles the real entry, shell/start.ts, but puts the layer in place of 'electron' and the
  // small application in place of the main one. Dependencies are bundled too, since the temporary
  // folder has no node_modules to find them in. That folder already holds the page and the
  // application, so it must not be emptied.
  await build({
    root,
    configFile: false,
    logLevel: 'error',
    publicDir: false,
    resolve: {
      alias: [
        { find: 'electron', replacement: `${root}shell/index.ts` },
        { find: '../main/index', replacement: join(folder, 'application.ts') },
      ],
    },
    ssr: { noExternal: true },
    build: {
      ssr: true,
      target: 'node20',
      outDir: folder,
      emptyOutDir: false,
      minify: false,
      rolldownOptions: {
        input: `${root}shell/start.ts`,
        output: { entryFileNames: 'index.js', chunkFileNames: '[name].js' },
      },
    },
  })
})

afterEach(async () => {
  // Emptying the list keeps later tests from ending the same runs again. Each is awaited, so that
  // none still uses the shared folder when it's deleted.
  for (const run of runs.splice(0)) {
    run.process.kill()
    await run.ended
  }
})

afterAll(() => rm(folder, { recursive: true, force: true, maxRetries: 5 }))

test('a run without a display shows its window on the DevTools port and ends in order', async ({ skip }) => {
  skip(windows, 'it knows no signals that ask a program to end')
  const run = await startHeadless(`--user-data-dir=${folder}/one`)
  const browser = await chromium.connectOverCDP(run.address)
  const [page] = browser.contexts()[0]!.pages()
  expect(await page!.title()).toBe('Página')
  // Playwright answers null where it has set no viewport itself; then the page is asked for its
  // size.
  expect(
    page!.viewportSize() ?? (await page!.evaluate('({ width: innerWidth, height: innerHeight })')),
  ).toEqual({
    width: 800,
    height: 500,
  })
  // The picture isn't compared; taking it only has to succeed.
  await page!.screenshot()
  await browser.close()
  // What somebody sees who opens the printed address in a browser of their own.
  const another = await abrirNavegador()
  const seen = await another.newPage()
  await seen.goto(run.inspector)
  // The page's background colour appears as text only if the inspector has really reached the
  // page.
  await seen.getByText('#123456').first().waitFor()
  await another.close()
  // npm passes on a Ctrl+C that the terminal has sent already.
  run.process.kill('SIGINT')
  // The second signal has to arrive while the run is already quitting. It must neither cut the end
  // short nor start it again: the exact stderr below has each event once, and the exit code is 0.
  await vi.waitFor(() => expect(run.output.stderr).toContain('before-quit'))
  run.process.kill('SIGINT')
  expect(await run.ended).toEqual([0, null])
  expect(run.output.stderr).toBe('before-quit\nwill-quit\n')
  expect(await answers(run.address)).toBe(false)
  // With a data folder given, nothing may be left in the home folder.
  expect(await readdir(join(folder, 'home'))).toEqual([])
})

test('two runs share a data folder; one that wants to be alone is told of the second', async () => {
  const data = `--user-data-dir=${folder}/two`
  const first = await startHeadless(data, '--alone')
  // Without --alone this run takes no part in the lock, so it opens its window in the same data
  // folder and the first run hears nothing of it.
  const beside = await startHeadless(data)
  expect(await answers(beside.address)).toBe(true)
  // The application reports the last argument of the second run, hence the 'x'. The second run
  // ends normally without announcing a window.
  const second = start([...withoutScreen, data, '--alone', 'x'])
  expect(await second.ended).toEqual([0, null])
  expect(second.output.stdout).toBe('')
  await vi.waitFor(() => expect(first.output.stderr).toBe('second x\n'))
  // SIGKILL leaves the run no chance to clean up, and still its DevTools port has to fall silent.
  first.process.kill('SIGKILL')
  await vi.waitFor(async () => expect(await answers(first.address)).toBe(false))
})

// Each row has a name, the arguments, the environment and a text that the message must contain.
// /dev/null is no folder, so nothing can be created below it.
test.runIf(process.platform === 'linux').each([
  ['no browser', ['--headless'], { MIVO_CHROMIUM: '/nowhere' }, 'MIVO_CHROMIUM'],
  ['no browser installed', ['--headless'], { PATH: '/nowhere' }, 'sudo apt install chromium'],
  ['no place for its data', ['--headless', '--user-data-dir=/dev/null/mivo'], {}, '/dev/null/mivo'],
])('with %s it says what is wrong', async (_name, args, env, help) => {
  // The row's arguments follow the common ones, so in the last row the second --user-data-dir has
  // to win. An empty search path doesn't keep the run from starting, as Node is spawned by its
  // full path.
  const run = start([`--user-data-dir=${folder}/three`, ...args], env)
  expect(await run.ended).toEqual([1, null])
  expect(run.output.stderr).toContain(help)
  // One line means a message for the user and no stack trace.
  expect(run.output.stderr.trim().split('\n')).toHaveLength(1)
})

test('a browser that opens no window is named, and the run has failed', async () => {
  // Node itself serves as a program that exists and can be started but is no browser.
  const run = start(['--headless', `--user-data-dir=${folder}/four`], { MIVO_CHROMIUM: process.execPath })
  expect(await run.ended).toEqual([1, null])
  const [why, ...rest] = run.output.stderr.split('\n')
  expect(why).toContain(process.execPath)
  // The application still gets its quit events although the exit code is 1. The empty string is
  // what follows the last line break.
  expect(rest).toEqual(['before-quit', 'will-quit', ''])
})
