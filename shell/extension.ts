// Some things about its window Chromium lets only extensions change. Ours lend the layer their right to it.
import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { Host } from './host'

/** Without this flag Chromium takes no extension from the layer. */
export const EXTENSION_FLAG = '--enable-unsafe-extension-debugging'

interface Extension {
  /** Also the name of its folder. */
  name: string
  permissions: string[]
  /** What it does by itself, once. */
  script?: string
}

/** Ends with the address of its worker, which may not be there yet. */
export async function addExtension(
  { connection, folder }: Host,
  { name, permissions, script = '' }: Extension,
): Promise<string> {
  const path = join(folder, name)
  const manifest = {
    manifest_version: 3,
    name,
    version: '1',
    background: { service_worker: 'worker.js' },
    permissions,
  }
  await mkdir(path, { recursive: true })
  await writeFile(join(path, 'manifest.json'), JSON.stringify(manifest))
  await writeFile(join(path, 'worker.js'), script)
  const { id } = await connection.send<{ id: string }>('Extensions.loadUnpacked', { path })
  return `chrome-extension://${id}/worker.js`
}
