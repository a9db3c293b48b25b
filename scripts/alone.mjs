// Two commands at once would pull the files from under each other, so one waits until the other is done or
// dead. The system takes the lock back when its process ends, however it ends. Stored files have a lock of
// this kind, too: main/base/disco/tranca.ts.
import { createHash } from 'node:crypto'
import { constants } from 'node:fs'
import { open } from 'node:fs/promises'
import { createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout } from 'node:timers/promises'

const takeName = name =>
  new Promise((done, failed) => {
    const server = createServer(visitor => visitor.destroy())
    server.once('error', failed)
    server.listen(`\0${name}`, () => done(() => server.close()))
  })

/** Node doesn't name the flag that opens a file for one process alone. */
const ALONE = process.platform === 'win32' ? 0x10000000 : 0x20 | constants.O_NONBLOCK

async function takeFile(name) {
  const file = await open(join(tmpdir(), name), constants.O_RDWR | constants.O_CREAT | ALONE, 0o600)
  return () => file.close()
}

const take = process.platform === 'linux' ? takeName : takeFile

const TAKEN = ['EADDRINUSE', 'EAGAIN', 'EBUSY']

export async function alone(task) {
  const name = `mivo-${createHash('sha256')
    .update(import.meta.dirname)
    .digest('hex')
    .slice(0, 20)}`
  // Where no lock can be had, the command runs all the same: it had better run beside another than never.
  const attempt = () => take(name).catch(error => (TAKEN.includes(error.code) ? undefined : () => {}))
  let release = await attempt()
  if (!release) console.error('mivo: outro comando do Mivo está preparando tudo; esperando por ele')
  while (!release) {
    await setTimeout(100)
    release = await attempt()
  }
  try {
    return await task()
  } finally {
    await release()
  }
}
