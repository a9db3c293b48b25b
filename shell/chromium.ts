// Finds the installed Chromium (or a browser built on it) and starts it under our control.
import { type ChildProcess, spawn } from 'node:child_process'
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { homedir, tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import type { Readable, Writable } from 'node:stream'
import { Connection } from './cdp'
import { options } from './options'
import { findProgram } from './programs'
import { strict } from './strict'

const LINUX = [
  'chromium',
  'chromium-browser',
  'google-chrome',
  'google-chrome-stable',
  'microsoft-edge',
  'brave-browser',
]
const MAC = ['Google Chrome', 'Chromium', 'Microsoft Edge', 'Brave Browser']
const WINDOWS = [
  'Google/Chrome/Application/chrome.exe',
  'Chromium/Application/chrome.exe',
  'Microsoft/Edge/Application/msedge.exe',
  'BraveSoftware/Brave-Browser/Application/brave.exe',
]

function candidates(): string[] {
  if (process.platform === 'darwin')
    return ['/Applications', join(homedir(), 'Applications')].flatMap(folder =>
      MAC.map(name => join(folder, `${name}.app`, 'Contents', 'MacOS', name)),
    )
  if (process.platform === 'win32')
    return [process.env.ProgramFiles, process.env['ProgramFiles(x86)'], process.env.LOCALAPPDATA]
      .filter(folder => folder !== undefined)
      .flatMap(folder => WINDOWS.map(path => join(folder, path)))
  return LINUX.map(findProgram).filter(path => path !== undefined)
}

/** The browser named by MIVO_CHROMIUM, else the first one installed in the usual places. */
export function findChromium(): string | undefined {
  const named = process.env.MIVO_CHROMIUM
  return named ? [named].find(existsSync) : candidates().find(existsSync)
}

const UNWANTED = [
  // Pages that wait behind the address bar of every window, unseen ones included, in a process of their own.
  'WebUIOmniboxPopup',
  'WebUIOmniboxAimPopup',
  // Pages that were left go on beside the one that is there, and keep their connections. Electron has none of them.
  'BackForwardCache',
]

/** Of several such lists Chromium heeds the last. */
export const withoutFeatures = (...features: string[]): string =>
  `--disable-features=${[...UNWANTED, ...features].join()}`

const FLAGS = [
  // Hides the bar that warns of the other flags.
  '--test-type',
  '--no-first-run',
  '--no-default-browser-check',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-sync',
  '--disable-breakpad',
  '--password-store=basic',
  '--use-mock-keychain',
  // A picture taken or streamed from a page that nobody looks at must be as fresh as any other.
  '--disable-backgrounding-occluded-windows',
  '--disable-renderer-backgrounding',
  '--disable-background-timer-throttling',
  // Without this a page would be told that a program drives it, not a person.
  '--disable-blink-features=AutomationControlled',
  // Requests over QUIC can't be held back by the guard.
  '--disable-quic',
  withoutFeatures(),
]

const added = new Map<string, string>()

/** What the application adds to the command line of every Chromium that starts from then on. */
export const commandLine = strict('CommandLine', {
  appendSwitch: (name, value = '') => void added.set(name, value),
} satisfies Pick<Electron.CommandLine, 'appendSwitch'>)

/** Chromium makes a socket in the folder for temporary files, and the path of a socket can't be long. */
const LONGEST_TEMP = 60

/** In a locale of plain letters Chromium drops the name of a download that has others. */
function letters(): NodeJS.ProcessEnv {
  const { LC_ALL, LC_CTYPE, LANG = '' } = process.env
  if (process.platform !== 'linux' || /utf-?8/i.test(LC_ALL || LC_CTYPE || LANG)) return {}
  return { LC_ALL: '', LC_CTYPE: 'C.UTF-8' }
}

/** Our variables, as any Chromium can start with them. */
export function variablesForChromium(): NodeJS.ProcessEnv {
  const isLong = process.platform === 'linux' && Buffer.byteLength(tmpdir()) > LONGEST_TEMP
  return { ...process.env, ...letters(), ...(isLong && { TMPDIR: '/tmp' }) }
}

/** Chromium leaves caches and certificate stores in the home folder; a run without a display gets its own. */
function environment(profile: string): NodeJS.ProcessEnv {
  if (!options.headless) return variablesForChromium()
  const home = join(profile, 'home')
  mkdirSync(home, { recursive: true })
  const { XDG_CONFIG_HOME, XDG_CACHE_HOME, XDG_DATA_HOME, XDG_STATE_HOME, ...rest } = variablesForChromium()
  return { ...rest, HOME: home, USERPROFILE: home }
}

/** What a browser would offer over a page, and an application's window mustn't. Chromium keeps the rest itself. */
const PREFERENCES = {
  translate: { enabled: false },
  credentials_enable_service: false,
  autofill: { profile_enabled: false, credit_card_enabled: false },
  browser: { enable_spellchecking: false },
  // Pages that are fetched ahead are bound by no policy of the page that names them.
  net: { network_prediction_options: 2 },
}

type Preferences = { [name: string]: Preferences | boolean | number }

const merge = (kept: Preferences, ours: Preferences): Preferences => ({
  ...kept,
  ...Object.fromEntries(
    Object.entries(ours).map(([name, value]) => [
      name,
      typeof value === 'object' ? merge(Object(kept[name]), value) : value,
    ]),
  ),
})

/** Adds our preferences to the file in which Chromium keeps its own. */
function prepareProfile(profile: string): void {
  const file = join(profile, 'Default', 'Preferences')
  let kept: Preferences = {}
  try {
    kept = Object(JSON.parse(readFileSync(file, 'utf8')))
  } catch {
    // A new profile, or a file that Chromium couldn't read either.
    mkdirSync(dirname(file), { recursive: true })
  }
  writeFileSync(file, JSON.stringify(merge(kept, PREFERENCES)))
}

let userAgent = ''

/** The name that Chromium gives itself to websites; empty until one has been started. */
export const defaultUserAgent = (): string => userAgent

export interface Chromium {
  connection: Connection
  exited: Promise<void>
  kill(): void
}

export function startChromium(
  profile: string,
  args: readonly string[],
  variables: NodeJS.ProcessEnv,
): Chromium {
  prepareProfile(profile)
  // By itself Chromium would say that it's headless, and sites turn such a browser away.
  const identity = userAgent ? [`--user-agent=${userAgent}`] : []
  const browser: ChildProcess = spawn(
    findChromium()!,
    [
      ...FLAGS,
      ...[...added].map(([name, value]) => `--${name}=${value}`),
      ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
      `--user-data-dir=${profile}`,
      '--remote-debugging-pipe',
      ...identity,
      ...args,
    ],
    {
      env: { ...environment(profile), ...variables },
      // A Ctrl+C in the terminal is for us: Chromium is closed in order, not struck down beside us.
      detached: process.platform !== 'win32',
      stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
    },
  )
  const [, , , output, input] = browser.stdio
  const connection = new Connection(output as Writable, input as Readable)
  connection.send<{ userAgent: string }>('Browser.getVersion').then(
    version => (userAgent = version.userAgent.replace('Headless', '')),
    () => {},
  )
  return {
    connection,
    kill: () => browser.kill('SIGKILL'),
    exited: new Promise(resolve => {
      // At 'close' the connection knows of the end too. On Windows it may hear of it later than 'exit' comes.
      browser.once('close', () => resolve())
      browser.once('error', () => resolve())
    }),
  }
}
