// What the window's page offers as a download is saved where the person says. The page may let go of it right after the
// click, so Chromium fetches it at once, into a folder of the layer's, and the person is asked meanwhile.
import { copyFile, rename, rm } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import type { BaseWindow, SaveDialogOptions } from 'electron'
import type { Connection } from './cdp'
import type { WebContents } from './contents'
import { dialog } from './dialog'
import { addExtension } from './extension'
import { getPath } from './paths'
import { StrictEmitter } from './strict'

interface Begun {
  guid: string
  /** The frame that began the download. */
  frameId: string
  suggestedFilename: string
}

interface Progress {
  guid: string
  state: 'inProgress' | 'completed' | 'canceled'
  /** Where the file is. Another program that drives the page may have named a folder of its own. */
  filePath?: string
}

class DownloadItem extends StrictEmitter {
  dialogOptions: SaveDialogOptions = {}

  setSaveDialogOptions(options: SaveDialogOptions): void {
    this.dialogOptions = options
  }
}

/** To be called before the first document of the window. */
export async function takeDownloads(contents: WebContents): Promise<void> {
  const { connection, folder } = contents.host
  const downloadPath = join(folder, 'mivo-downloads')
  // A run that was cut short may have left something.
  await rm(downloadPath, { recursive: true, force: true })
  connection.on('Browser.downloadWillBegin', (begun: Begun) => take(contents, downloadPath, begun))
  await connection.send('Browser.setDownloadBehavior', {
    behavior: 'allowAndName',
    downloadPath,
    eventsEnabled: true,
  })
}

/** Keeps Chromium from showing, at the window's edge, that a download begins. */
export async function hideDownloadSigns({ host }: WebContents): Promise<void> {
  await addExtension(host, {
    name: 'mivo-quiet',
    permissions: ['downloads', 'downloads.ui'],
    script: 'chrome.downloads.setUiOptions({ enabled: false })',
  })
}

async function take(contents: WebContents, folder: string, begun: Begun): Promise<void> {
  const { guid, frameId, suggestedFilename } = begun
  const { connection } = contents.host
  const ended = end(connection, guid)
  const item = new DownloadItem()
  // Frames and pop-ups hold other people's pages.
  const target = frameId === contents.targetId && (await whereTo(contents, item, suggestedFilename))
  if (!target) connection.tell('Browser.cancelDownload', { guid })
  const { state, filePath = join(folder, guid) } = await ended
  const isSaved = target && state === 'completed' && (await put(filePath, target))
  await rm(filePath, { force: true })
  item.emit('done', {}, !target ? 'cancelled' : isSaved ? 'completed' : 'interrupted')
}

/** What Chromium last tells of a download. */
function end(connection: Connection, guid: string): Promise<Progress> {
  return new Promise(resolve => {
    const follow = (progress: Progress) => {
      if (progress.guid !== guid || progress.state === 'inProgress') return
      connection.off('Browser.downloadProgress', follow)
      resolve(progress)
    }
    connection.on('Browser.downloadProgress', follow)
  })
}

/** Where the last file was saved, the next one may go too. */
let lastFolder: string | undefined

/** Where the file shall go. Empty when the application or the person doesn't want it. */
async function whereTo(contents: WebContents, item: DownloadItem, name: string): Promise<string> {
  let refused = false
  contents.session.emit('will-download', { preventDefault: () => (refused = true) }, item, contents)
  if (refused) return ''
  const options = { defaultPath: join(lastFolder ?? getPath('downloads'), name), ...item.dialogOptions }
  const { filePath } = await dialog
    .showSaveDialog(contents.window as unknown as BaseWindow, options)
    .catch(error => {
      console.error(error.message)
      return { filePath: '' }
    })
  if (filePath) lastFolder = dirname(filePath)
  return filePath
}

/** Puts the file in place whole or not at all: what had this name before stays until then. */
async function put(file: string, target: string): Promise<boolean> {
  const partial = join(dirname(target), `.${crypto.randomUUID()}`)
  try {
    await copyFile(file, partial)
    await rename(partial, target)
    return true
  } catch {
    await rm(partial, { force: true }).catch(() => {})
    return false
  }
}
