// What a child process sees of the environment: a short list of variables that programs can't do without, plus
// what each kind of child is given on purpose. Secrets travel to a child only here, never on its command line.
import { delimiter, dirname, join } from 'node:path'
import { app } from 'electron'
import { emDados } from '../disco/dados'
import { LOOPBACK_HOSTS } from '../security/windows/enderecos'
import { antesDosComandos, bashEmbarcado, gitEmbarcado, nodeEmbarcado, nodeProprio } from './embarcados'

export type Ambiente = Record<string, string>

interface Nomes {
  windows: readonly string[]
  outros: readonly string[]
}

const daqui = ({ windows, outros }: Nomes) => (process.platform === 'win32' ? windows : outros)

const ESSENCIAIS: Nomes = {
  windows: [
    ...['PATH', 'Path', 'PATHEXT', 'SystemRoot', 'SystemDrive', 'windir', 'ComSpec', 'TEMP', 'TMP'],
    ...['USERPROFILE', 'APPDATA', 'LOCALAPPDATA', 'NUMBER_OF_PROCESSORS', 'PROCESSOR_ARCHITECTURE'],
  ],
  outros: ['PATH', 'HOME', 'TMPDIR', 'LANG', 'LC_ALL', 'SHELL', 'USER'],
}

/** Where the person's screen, session, input method and installed programs are found. */
const DA_SESSAO: Nomes = {
  windows: ['ProgramFiles', 'ProgramFiles(x86)', 'ProgramW6432', 'ProgramData', 'PUBLIC', 'USERNAME'],
  outros: [
    ...['DISPLAY', 'WAYLAND_DISPLAY', 'XAUTHORITY', 'DBUS_SESSION_BUS_ADDRESS', 'DESKTOP_SESSION'],
    ...['XDG_RUNTIME_DIR', 'XDG_SESSION_TYPE', 'XDG_CURRENT_DESKTOP', 'XDG_CONFIG_HOME', 'XDG_DATA_HOME'],
    ...['XDG_DATA_DIRS', 'GTK_IM_MODULE', 'QT_IM_MODULE', 'XMODIFIERS', 'SSH_AUTH_SOCK'],
    // Without it, what opens a page on KDE looks for a program that was given up long ago.
    'KDE_SESSION_VERSION',
  ],
}

/** Where the agent's login, conversations and, on Windows, shell are. */
const DO_AGENTE = ['CLAUDE_CONFIG_DIR', 'CLAUDE_CODE_GIT_BASH_PATH']

const PROXIES = ['HTTPS_PROXY', 'https_proxy', 'HTTP_PROXY', 'http_proxy']

/** Lets a build that isn't packaged be tried with another model than the real one. */
const DE_ENSAIO = [
  'ANTHROPIC_BASE_URL',
  'CLAUDE_CODE_DISABLE_NONESSENTIAL_TRAFFIC',
  'CLAUDE_CODE_MAX_RETRIES',
]

/** Variables that carry a credential of the application or change what a runtime executes. */
const NUNCA_REPASSAR = [
  'ELECTRON_RUN_AS_NODE',
  'ANTHROPIC_API_KEY',
  'CLAUDE_CODE_OAUTH_TOKEN',
  'NODE_OPTIONS',
]

export type Fonte = Readonly<Record<string, string | undefined>>

function escolher(nomes: readonly string[], fonte: Fonte): Ambiente {
  const ambiente: Ambiente = {}
  for (const nome of nomes) {
    const valor = fonte[nome]
    if (valor) ambiente[nome] = valor
  }
  return ambiente
}

/** The path with these folders in front. Those that it has already stay where they are. */
function comPastas(pastas: readonly string[], caminho?: string): string {
  const noCaminho = caminho?.split(delimiter) ?? []
  return [...pastas.filter(pasta => !noCaminho.includes(pasta)), ...noCaminho].join(delimiter)
}

/** Where people install git and Node on a Mac. */
const DO_MAC = ['/opt/homebrew/bin', '/usr/local/bin']

export function minimalBase(source: Fonte = process.env): Ambiente {
  const ambiente = escolher(daqui(ESSENCIAIS), source)
  if (process.platform !== 'darwin') return ambiente
  // A program opened from the desktop isn't told what a terminal knows. Without a language many tools garble accents.
  return { LANG: 'en_US.UTF-8', ...ambiente, PATH: comPastas(DO_MAC, ambiente.PATH) }
}

/**
 * How a company's network lets programs out, and who vouches for what comes in: its own authorities, or an antivirus that
 * opens what is encrypted. A proxy's address often holds a password, so a site's server, its build and the person's commands
 * don't see it. `NO_PROXY` is there whenever a proxy is.
 */
export function redeEnv(source: Fonte = process.env): Ambiente {
  const proxies = escolher(PROXIES, source)
  const diretos = source.no_proxy || source.NO_PROXY
  const NO_PROXY = [diretos, ...LOOPBACK_HOSTS].filter(Boolean).join()
  // Without the last one, Node's own requests, and so most connectors', go past the proxy.
  const peloProxy = { ...proxies, NO_PROXY, no_proxy: NO_PROXY, NODE_USE_ENV_PROXY: '1' }
  return {
    ...(Object.keys(proxies).length > 0 && diretos !== '*' && peloProxy),
    ...escolher(['NODE_EXTRA_CA_CERTS'], source),
    NODE_USE_SYSTEM_CA: '1',
  }
}

/**
 * What npm installs for all sites it puts beside its node. Beside the one that Mivo carries it would be refused, or gone with
 * the next update, so it gets a folder among the person's data, which comes last on the path: nothing there can stand in for
 * another program.
 */
function comNpmGlobal(ambiente: Ambiente): Ambiente {
  if (!nodeProprio()) return ambiente
  const pasta = emDados('programasDoNpm')
  const comandos = process.platform === 'win32' ? pasta : join(pasta, 'bin')
  const PATH = [ambiente.PATH, comandos].filter(Boolean).join(delimiter)
  return { ...ambiente, PATH, NPM_CONFIG_PREFIX: pasta }
}

/**
 * What the tools see that a site brings along, and that run in its folder. Without the last variables a file
 * there could name the program that opens a page, and on Windows even pass for a program that a tool starts
 * by its name. Tools look for node themselves, and `nodePath` may not be on the path: a carried one isn't,
 * nor one that only terminals know of.
 */
export function siteEnv(nodePath?: string): Ambiente {
  const base = comNpmGlobal(minimalBase())
  return {
    ...base,
    ...(nodePath && { PATH: [dirname(nodePath), base.PATH].filter(Boolean).join(delimiter) }),
    BROWSER: 'none',
    // Vite opens any file of this machine in the person's editor for every page that asks, whatever its origin.
    LAUNCH_EDITOR: 'none',
    ...(process.platform === 'win32' && { NoDefaultCurrentDirectoryInExePath: '1' }),
  }
}

/** What npm sees while it installs packages. */
export const npmEnv = (nodePath: string): Ambiente => ({ ...siteEnv(nodePath), ...redeEnv() })

/**
 * What programs with a window of their own see, such as the code editor: without these they find no screen.
 */
export const desktopEnv = (source: Fonte = process.env): Ambiente => ({
  ...minimalBase(source),
  ...escolher(daqui(DA_SESSAO), source),
})

/** A git that never waits for an answer nobody can give, and never takes a lock just to look. */
export const gitEnv = (): Ambiente => ({
  ...minimalBase(),
  GIT_TERMINAL_PROMPT: '0',
  GIT_OPTIONAL_LOCKS: '0',
})

export function agentEnv(apiKey: string | null, source: Fonte = process.env): Ambiente {
  const nomes = [...DO_AGENTE, ...(app.isPackaged ? [] : DE_ENSAIO)]
  const ambiente = comNpmGlobal({ ...minimalBase(source), ...redeEnv(source), ...escolher(nomes, source) })
  // The commands of the agent look for programs themselves, and carried ones aren't on the path.
  const pastas = [nodeEmbarcado(), gitEmbarcado()].flatMap(programa => (programa ? dirname(programa) : []))
  if (pastas.length) ambiente.PATH = comPastas(pastas, ambiente.PATH)
  if (apiKey) ambiente.ANTHROPIC_API_KEY = apiKey
  const antes = antesDosComandos()
  if (antes) ambiente.CLAUDE_ENV_FILE = antes
  if (process.platform === 'win32') {
    const bash = bashEmbarcado()
    if (bash) ambiente.CLAUDE_CODE_GIT_BASH_PATH ??= bash
    // Keeps our credentials from the agent's commands, as `antesDosComandos` does for Bash alone, and
    // PowerShell reads no such file. On Linux this would ask for a sandbox that not everybody has.
    ambiente.CLAUDE_CODE_SUBPROCESS_ENV_SCRUB = '1'
  }
  return ambiente
}

export const mcpEnv = (declaredKeys: readonly string[], values: Fonte): Ambiente => ({
  ...minimalBase(),
  ...escolher(declaredKeys, values),
})

/** Leaves out of our environment what is ours alone. Windows reads names whatever their case. */
export const scrub = (env: Readonly<Ambiente>): Ambiente =>
  Object.fromEntries(Object.entries(env).filter(([nome]) => !NUNCA_REPASSAR.includes(nome.toUpperCase())))
