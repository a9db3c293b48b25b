// Which run owns the data folder. The first one listens on a local socket named for the folder; a later one finds
// it there, leaves the folder's browser profiles alone and, when only one run is wanted, tells the first one
// that the person has started the application again.
import { createHash } from 'node:crypto'
import { EventEmitter } from 'node:events'
import { rmSync } from 'node:fs'
import { connect, createServer, type Socket } from 'node:net'
import { tmpdir, userInfo } from 'node:os'
import { join } from 'node:path'

export interface SecondStart {
  args: string[]
  folder: string
}

/** The name ends with its process, except on macOS, where it is a file that a run struck down leaves behind. */
function addressOf(dataFolder: string): string {
  // In a container the user may have no name.
  const user = process.getuid?.() ?? userInfo().username
  const name = `mivo-${createHash('sha256').update(`${user}\0${dataFolder}`).digest('hex').slice(0, 20)}`
  if (process.platform === 'win32') return `\\\\.\\pipe\\${name}`
  return process.platform === 'linux' ? `\0${name}` : join(tmpdir(), `${name}.sock`)
}

/** Any program on the machine could write to the socket. */
function readStart(text: string): SecondStart | undefined {
  try {
    const { args, folder } = JSON.parse(text)
    return { args: Array.from(args, String), folder: String(folder) }
  } catch {
    return undefined
  }
}

/** Emits `second-start` with a SecondStart. */
class Instance extends EventEmitter {
  ownsFolder = false
  /** The first run wants to be the only one. */
  #alone = false
  #leaving = false
  #first: Socket | undefined
  #firstIsAlone = false

  async claim(dataFolder: string): Promise<void> {
    const address = addressOf(dataFolder)
    for (let attempt = 0; attempt < 3; attempt++) {
      this.ownsFolder = await this.#listen(address)
      if (this.ownsFolder || (await this.#meet(address))) return
      // Nobody answers: the first run has ended by now.
      if (process.platform === 'darwin') rmSync(address, { force: true })
    }
  }

  /** Whoever comes now gets no answer, and takes the folder over when this process has gone. */
  leave(): void {
    this.#leaving = true
  }

  /** True when this run may go on as the only one; otherwise the first run has been told. */
  requestLock(): boolean {
    if (this.ownsFolder) this.#alone = true
    if (!this.#firstIsAlone) return true
    const start: SecondStart = { args: process.argv, folder: process.cwd() }
    this.#first?.end(JSON.stringify(start))
    return false
  }

  #listen(address: string): Promise<boolean> {
    return new Promise(resolve => {
      const server = createServer({ allowHalfOpen: true }, socket => this.#greet(socket))
      server.once('error', () => resolve(false))
      server.listen(address, () => resolve(true))
      server.unref()
    })
  }

  #greet(socket: Socket): void {
    let text = ''
    socket.unref()
    socket.on('error', () => {})
    socket.on('data', data => {
      text += data
    })
    socket.on('end', () => {
      socket.end()
      const start = readStart(text)
      if (start) this.emit('second-start', start)
    })
    if (!this.#leaving) socket.write(this.#alone ? '1' : '0')
  }

  #meet(address: string): Promise<boolean> {
    return new Promise(resolve => {
      const socket = connect(address)
      socket.once('error', () => resolve(false))
      socket.once('close', () => resolve(false))
      socket.once('data', answer => {
        this.#first = socket
        this.#firstIsAlone = answer.toString() === '1'
        socket.unref()
        resolve(true)
      })
    })
  }
}

export const instance = new Instance()
