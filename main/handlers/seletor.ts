// The system's own picker of files and folders, over the main window.
import { homedir } from 'node:os'
import { dirname } from 'node:path'
import { type BrowserWindow, dialog, type OpenDialogOptions } from 'electron'
import { composto } from '../base/disco/caminhos'

/** Where the next picker opens: beside what was chosen last. Left to itself it would show the downloads each time. */
let defaultPath = homedir()

/** Null when the person chose nothing. */
export async function escolher(
  janela: BrowserWindow | null,
  opcoes: OpenDialogOptions,
): Promise<string | null> {
  if (!janela) return null
  // macOS shows no title on a picker.
  const completas = { defaultPath, message: opcoes.title, ...opcoes }
  const { canceled, filePaths } = await dialog.showOpenDialog(janela, completas)
  const [escolhido] = canceled ? [] : filePaths
  if (!escolhido) return null
  if (!opcoes.defaultPath) defaultPath = dirname(escolhido)
  return composto(escolhido)
}

/** The folder of a new site, which may be made in the picker. */
export const ondeCriar = (janela: BrowserWindow | null, nome: string): Promise<string | null> =>
  escolher(janela, { title: `onde criar "${nome}"`, properties: ['openDirectory', 'createDirectory'] })
