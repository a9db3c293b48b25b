import { execFile } from 'node:child_process'
import { promisify } from 'node:util'

/** Whether a process runs. An orphan whose end nobody has taken note of yet keeps its number, marked Z. */
export async function vive(pid: number): Promise<boolean> {
  try {
    process.kill(pid, 0)
    if (process.platform === 'win32') return true
    const { stdout } = await promisify(execFile)('ps', ['-o', 'stat=', '-p', String(pid)])
    return !stdout.startsWith('Z')
  } catch {
    return false
  }
}
