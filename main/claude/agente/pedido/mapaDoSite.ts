// The files of a site as the agent gets them with its first request: a few hundred tokens that spare it whole rounds of
// listing folders.
import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { PASTA_NA_COPIA } from '../../../base/disco/arvore'

const TETO_DE_CAMINHOS = 120
/** Once so many files are found, no more folders are opened: of a site that large the map only tells how many there are. */
const TETO_DA_LEITURA = 12 * TETO_DE_CAMINHOS
const PROFUNDIDADE_MAX = 6

/** Folders that tools fill. Those whose names begin with a dot stay out as well. */
const PASTAS_FORA = ['node_modules', 'dist', 'deploy', 'build', 'out', 'coverage', PASTA_NA_COPIA]

async function lerCaminhos(realRoot: string): Promise<string[]> {
  const caminhos: string[] = []
  const olhar = async (pasta: string, nivel: number): Promise<void> => {
    const entradas = await readdir(join(realRoot, pasta), { withFileTypes: true }).catch(() => [])
    for (const entrada of entradas) {
      const { name } = entrada
      if (name.startsWith('.') && name !== '.gitignore') continue
      // A line break in a name could end the list and go on in the person's voice.
      if (/[\u0000-\u001f\u007f\u0085\u2028\u2029]/.test(name)) continue
      if (entrada.isFile()) caminhos.push(pasta + name)
      if (!entrada.isDirectory() || PASTAS_FORA.includes(name)) continue
      if (nivel < PROFUNDIDADE_MAX && caminhos.length <= TETO_DA_LEITURA)
        await olhar(`${pasta}${name}/`, nivel + 1)
    }
  }
  await olhar('', 0)
  return caminhos
}

/** Every path; of a large site, the files at its root and how many there are in each folder. */
function formatarMapa(caminhos: readonly string[]): string {
  const ordem = [...caminhos].sort()
  if (ordem.length <= TETO_DE_CAMINHOS) return ordem.join('\n')
  const naRaiz = ordem.filter(caminho => !caminho.includes('/'))
  const quantosEm = new Map<string, number>()
  for (const caminho of ordem.filter(caminho => caminho.includes('/'))) {
    const pasta = `${caminho.split('/')[0]}/`
    quantosEm.set(pasta, (quantosEm.get(pasta) ?? 0) + 1)
  }
  const pastas = [...quantosEm]
    .sort(([a], [b]) => a.localeCompare(b, 'pt-BR'))
    .map(([pasta, quantos]) => `${pasta} (${quantos} arquivos)`)
  return [...naRaiz, ...pastas].join('\n')
}

/** Empty for a folder without files, or one that can't be read. */
export const lerMapa = async (realRoot: string): Promise<string> => formatarMapa(await lerCaminhos(realRoot))
