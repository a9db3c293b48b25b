import { lstat, unlink } from 'node:fs/promises'
import { basename, join } from 'node:path'

const ehAtalho = (caminho: string) =>
  lstat(caminho).then(
    achado => achado.isSymbolicLink(),
    () => false,
  )

/**
 * Deletes the agent's own settings from a working copy and answers the names of what it deleted. A site brought in from
 * elsewhere may carry rules in them that approve tools in advance, past the application's questions to the person.
 */
export async function neutralizarAjustes(realRoot: string): Promise<string[]> {
  const pasta = join(realRoot, '.claude')
  // A link may lead to the settings of the whole machine, so it goes itself and what it leads to stays.
  const ajustes = (await ehAtalho(pasta))
    ? [pasta]
    : ['settings.json', 'settings.local.json'].map(nome => join(pasta, nome))
  const apagados: string[] = []
  for (const caminho of ajustes) {
    const apagou = await unlink(caminho).then(
      () => true,
      () => false,
    )
    if (apagou) apagados.push(basename(caminho))
  }
  return apagados
}
