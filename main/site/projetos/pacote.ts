import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { mapa } from '../../../shared/leitores'

/** What a site's "package.json" says of how to run it. The agent or anybody else wrote it. */
interface Pacote {
  scripts: Record<string, unknown>
  dependencies: Record<string, unknown>
  devDependencies: Record<string, unknown>
}

/** Never fails: a site without a readable package has an empty one. */
export async function lerPacote(realRoot: string): Promise<Pacote> {
  const { scripts, dependencies, devDependencies } = await readFile(join(realRoot, 'package.json'))
    // The decoder leaves out the mark with which some editors of Windows begin every file.
    .then(bytes => Object(JSON.parse(new TextDecoder().decode(bytes))))
    .catch(() => ({}))
  const lido = (valor: unknown) => mapa(valor) ?? {}
  return { scripts: lido(scripts), dependencies: lido(dependencies), devDependencies: lido(devDependencies) }
}

export const temBuild = ({ scripts }: Pacote): boolean => Object.hasOwn(scripts, 'build')
