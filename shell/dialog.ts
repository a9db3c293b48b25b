// The system's pickers for files and folders, shown by the desktop's own dialog program.
import { readFile, stat } from 'node:fs/promises'
import { homedir } from 'node:os'
import { join, resolve } from 'node:path'
import { fileURLToPath } from 'node:url'
import type * as Electron from 'electron'
import { app } from './app'
import { options as commandLine } from './options'
import { callPage } from './overlay'
import { findProgram, run } from './programs'
import type { BrowserWindow } from './window'

interface Question {
  kind: 'file' | 'folder' | 'save'
  multiple: boolean
  title: string
  /** A folder ends in a separator: the picker opens inside it, not beside it. */
  start: string
  filters: readonly Electron.FileFilter[]
}

/** Null when the person chose nothing. */
type Answer = string[] | null

interface Picker {
  args(question: Question): string[]
  paths(output: string): string[]
}

const PICKERS: Record<'zenity' | 'kdialog', Picker> = {
  zenity: {
    args: ({ kind, multiple, title, start, filters }) => [
      '--file-selection',
      ...{ file: [], folder: ['--directory'], save: ['--save', '--confirm-overwrite'] }[kind],
      // Parts the paths by the one text that none can hold; names may well hold a line break or a bar.
      ...(multiple ? ['--multiple', '--separator=//'] : []),
      `--title=${title}`,
      `--filename=${start}`,
      ...filters.map(
        ({ name, extensions }) => `--file-filter=${name} | ${patterns(extensions.map(anyCase))}`,
      ),
    ],
    paths: output => output.split('//'),
  },
  kdialog: {
    args: ({ kind, multiple, title, start, filters }) => [
      `--title=${title}`,
      ...(multiple ? ['--multiple', '--separate-output'] : []),
      // Asks for addresses of files, in which a line break in a name is encoded; folders are only given as
      // paths.
      { file: '--getopenurl', folder: '--getexistingdirectory', save: '--getsaveurl' }[kind],
      start,
      ...(filters.length > 0
        ? [filters.map(({ name, extensions }) => `${name} (${patterns(extensions)})`).join('\n')]
        : []),
    ],
    paths: output =>
      output.startsWith('file:') ? output.split('\n').map(address => fileURLToPath(address)) : [output],
  },
}

function patterns(extensions: readonly string[]): string {
  return extensions.map(extension => (extension === '*' ? '*' : `*.${extension}`)).join(' ')
}

/** "htm" as "[hH][tT][mM]": the picker tells "FOTO.JPG" from "foto.jpg", the person doesn't. */
function anyCase(extension: string): string {
  return extension.replace(/[a-z]/gi, letter => `[${letter.toLowerCase()}${letter.toUpperCase()}]`)
}

/** Whoever sees the window from elsewhere, through DevTools, wouldn't see a picker. */
const NO_SCREEN: Record<Question['kind'], string> = {
  folder:
    'Sem uma tela nesta máquina, a escolha de pastas não abre. Para um site novo, use “criar uma pasta nova”.',
  file: 'Sem uma tela nesta máquina, a escolha de arquivos não abre.',
  save: 'Sem uma tela nesta máquina, não dá para escolher onde salvar.',
}

async function startingPlace(path = ''): Promise<string> {
  const place = resolve(homedir(), path)
  const folder = await stat(place).then(
    found => found.isDirectory(),
    () => false,
  )
  return folder ? join(place, '/') : place
}

async function ask(
  kind: Question['kind'],
  multiple: boolean,
  options: Electron.OpenDialogOptions | Electron.SaveDialogOptions,
): Promise<Answer> {
  const script = process.env.MIVO_RESPOSTAS
  if (script) return nextAnswer(script)

  if (commandLine.headless) throw new Error(NO_SCREEN[kind])
  const preferred = process.env.XDG_CURRENT_DESKTOP?.includes('KDE') ? 'kdialog' : 'zenity'
  const program = ([preferred, 'zenity', 'kdialog'] as const).find(findProgram)
  if (!program) throw new Error('Para escolher arquivos e pastas, instale o pacote zenity (ou kdialog).')

  const { title = '', defaultPath, filters = [] } = options
  const question = { kind, multiple, title, start: await startingPlace(defaultPath), filters }
  const { code, stdout, stderr } = await run(program, PICKERS[program].args(question))
  if (code === 0) return PICKERS[program].paths(stdout.replace(/\n$/, ''))
  // Without a display zenity ends just as when the person cancels.
  if (code === 1 && !/open display/i.test(stderr)) return null
  throw new Error('Não deu para mostrar a janela de escolha do sistema.', { cause: stderr })
}

let turn = 0

/** The answers of a whole trial of the application, written down beforehand: one for each picker, in order. */
async function nextAnswer(script: string): Promise<Answer> {
  const index = turn++
  const answers: unknown = await readFile(script, 'utf8')
    .then(JSON.parse)
    .catch(cause => {
      throw new Error(`Não deu para ler as respostas de ${script}.`, { cause })
    })
  if (!Array.isArray(answers)) throw new Error(`As respostas de ${script} não são uma lista.`)
  if (index >= answers.length) throw new Error(`As ${answers.length} respostas de ${script} acabaram.`)
  return answers[index] === null ? null : [answers[index]].flat()
}

type Args<Options> = [Electron.BaseWindow, Options] | [Options]

/**
 * Asks with the system's picker. Where there is none, the window that comes first among the arguments shows
 * why; not every desktop could tie the picker itself to a window.
 */
async function askOver<Options extends Electron.OpenDialogOptions | Electron.SaveDialogOptions>(
  args: Args<Options>,
  kind: Question['kind'],
  multiple = false,
): Promise<Answer> {
  const options = args.at(-1) as Options
  return ask(kind, multiple, options).catch(async error => {
    if (args.length === 1 || process.env.MIVO_RESPOSTAS) throw error
    await tell(args[0], error.message)
    return null
  })
}

async function tell(window: unknown, message: string): Promise<void> {
  await callPage((window as BrowserWindow).webContents, 'tell', [message])
}

export const dialog = {
  async showOpenDialog(...args: Args<Electron.OpenDialogOptions>) {
    const { properties = [] } = args.at(-1) as Electron.OpenDialogOptions
    const kind = properties.includes('openDirectory') ? 'folder' : 'file'
    const paths = await askOver(args, kind, properties.includes('multiSelections'))
    return { canceled: paths === null, filePaths: paths ?? [] }
  },

  async showSaveDialog(...args: Args<Electron.SaveDialogOptions>) {
    const paths = await askOver(args, 'save')
    return { canceled: paths === null, filePath: paths?.[0] ?? '' }
  },

  /** Shows a message with a single button, by which the person takes note of it. */
  async showMessageBox(...args: Args<Electron.MessageBoxOptions>) {
    const window = args.length === 2 ? args[0] : [...app.windows].find(window => window.isVisible())
    if (window) await tell(window, (args.at(-1) as Electron.MessageBoxOptions).message)
    return { response: 0, checkboxChecked: false }
  },
} satisfies Pick<Electron.Dialog, 'showOpenDialog' | 'showSaveDialog' | 'showMessageBox'>
