import { mkdtemp, readFile, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { ehHeic } from '../../../shared/heic'
import { apagarTudo } from '../../base/disco/disco'
import { minimalBase } from '../../base/processos/env'
import { runSafe } from '../../base/processos/processos'

/**
 * A photograph that browsers can show: of a HEIC file, the same as JPEG. Null where the system can't read that: the format
 * needs a licence, which macOS has.
 */
export async function semHeic(nome: string, foto: Uint8Array): Promise<Uint8Array | null> {
  if (!ehHeic(nome)) return foto
  if (process.platform !== 'darwin') return null
  const cwd = await mkdtemp(join(tmpdir(), 'mivo-foto-'))
  try {
    await writeFile(join(cwd, 'foto.heic'), foto)
    await runSafe({
      command: '/usr/bin/sips',
      args: ['-s', 'format', 'jpeg', 'foto.heic', '--out', 'foto.jpg'],
      cwd,
      env: minimalBase(),
    })
    return await readFile(join(cwd, 'foto.jpg')).catch(() => null)
  } finally {
    await apagarTudo(cwd)
  }
}
