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

function addressOf(dataFolder: string): string {
  const name = `mivo-${createHash('sha256').update(`${userInfo().username}\0${dataFolder}`).digest('hex').slice(0, 20)}`
  return process.platform === 'win32' ? `\\\\.\\pipe\\${name}` : join(tmpdir(), `${name}.sock`)
}

/** Emits `second-start` with a SecondStart. */
class Instance extends EventEmitter {
  ownsFolder = false
  /** The first run wants to be the only one. */
  #alone = false
  #first: Socket | undefined
  #firstIsAlone = false

  async claim(dataFolder: string): Promise<void> {
    const address = addressOf(dataFolder)
    this.ownsFolder = await this.#listen(address)
    if (this.ownsFolder || (await this.#meet(address))) return
    // A run that was struck down leaves its socket's file behind; a live one would have answered.
    rmSync(address, { force: true })
    this.ownsFolder = await this.#listen(address)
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
      if (text) this.emit('second-start', JSON.parse(text) as SecondStart)
    })
    socket.write(this.#alone ? '1' : '0')
  }

  #meet(address: string): Promise<boolean> {
    return new Promise(resolve => {
      const socket = connect(address)
      socket.once('error', () => resolve(false))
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
