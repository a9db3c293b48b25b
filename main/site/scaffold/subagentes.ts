// Helpers that the agent of a new site can hand work to. They lie in the site as files, where the agent's program looks
// for them, so the person can change them or put others in their place.
import { createHash } from 'node:crypto'
import { mkdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { criarArquivo, substituir } from '../../base/disco/disco'
import auditor from './subagentes/auditor.md?raw'
import revisorVisual from './subagentes/revisor-visual.md?raw'
import seoBuild from './subagentes/seo-build.md?raw'

const AGENTES = [
  { id: 'revisor-visual', corpo: revisorVisual },
  { id: 'auditor', corpo: auditor },
  { id: 'seo-build', corpo: seoBuild },
]

/**
 * The mark of every text that these files have had, the present ones included. By it a site's copy is known for ours,
 * unchanged by the person.
 */
export const VERSOES: readonly string[] = [
  ...['2a42aa8e9362ed88', '88a7ec846b6989b8', '7fea59a236a869a1'],
  ...['a76504c1834f7a55', 'd71b4286cd7a8a5b', '8f66243250fc5eac'],
  ...['564780558554a087', 'e3d33437a6be577d'],
]

/** A program that touched only the ends of the lines changed nothing. */
export const marcaDe = (texto: string): string =>
  createHash('sha256').update(texto.replaceAll('\r\n', '\n')).digest('hex').slice(0, 16)

const pastaDosAgentes = (realRoot: string) => join(realRoot, '.claude', 'agents')

/** Writes the ones that are missing and answers how many it wrote. */
export async function instalarAgentes(realRoot: string): Promise<number> {
  const pasta = pastaDosAgentes(realRoot)
  await mkdir(pasta, { recursive: true })
  let escritos = 0
  for (const { id, corpo } of AGENTES) if (await criarArquivo(join(pasta, `${id}.md`), corpo)) escritos += 1
  return escritos
}

/** Brings those that the site has from an earlier version up to date, unless the person made them theirs. */
export async function renovarAgentes(realRoot: string): Promise<void> {
  for (const { id, corpo } of AGENTES) {
    const arquivo = join(pastaDosAgentes(realRoot), `${id}.md`)
    const texto = await readFile(arquivo, 'utf8').catch(() => corpo)
    if (texto !== corpo && VERSOES.includes(marcaDe(texto))) await substituir(arquivo, corpo).catch(() => {})
  }
}
