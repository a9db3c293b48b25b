// A fence around the tools that build a site, or serve it while somebody works on it. Any of its pages may name a file that
// lies elsewhere on this machine, such as a key or a letter: they'd put it into the page, and publishing on the internet.
// `leituras.ts` stands in every Node program that the site's scripts start, and lets it read nothing out there.
import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { apagarTudo } from '../../base/disco/disco'
import type { Ambiente } from '../../base/processos/env'
import { programa } from '../../base/processos/raiz'
import { FORA } from './quemPuxa'

export interface Cerca {
  env: Ambiente
  /** To be called when nothing runs any more that had `env`. */
  desfazer: () => Promise<void>
}

export function cercar(realRoot: string, env: Ambiente): Cerca {
  // Other programs leave letters and tables among the temporary files, so these tools have a folder of their own there.
  const temp = mkdtempSync(join(tmpdir(), 'mivo-'))
  const antes = `--require ${JSON.stringify(programa('leituras.cjs'))}`
  return {
    env: {
      ...env,
      ...{ NODE_OPTIONS: antes, MIVO_CERCA: antes, MIVO_SITE: realRoot },
      ...{ TMPDIR: temp, TEMP: temp, TMP: temp },
    },
    desfazer: () => apagarTudo(temp).catch(() => {}),
  }
}

/** Which of the site's files asked for something out there, in sentences for the person, taken from what its tools wrote. */
export const recusas = (saida: string): string[] => [
  ...new Set(Array.from(saida.matchAll(RegExp(`^\\[(.*${FORA}.*)\\]$`, 'gm')), ([, frase = '']) => frase)),
]
