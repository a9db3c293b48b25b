// A development server watches the site's files, and yet not every change arrives: of two writes within a few milliseconds
// it may see only the first, and a page that is just loading hears of none. The person would go on looking at yesterday's
// colour, also after reloading. So once the agent's writes have come to rest, the server is made to look again, and a
// page that is older than its file is loaded again.
import { stat, utimes } from 'node:fs/promises'
import { extname } from 'node:path'
import { estaEmCena } from '../projetos/cena'
import { preview } from './vista'

const REPOUSO_MS = 500

/** When each file was last written, and of which site it is. */
const escritos = new Map<string, { projectId: string; quando: number }>()
let repouso: NodeJS.Timeout | undefined

export function acompanharEscrita(projectId: string, arquivo: string): void {
  escritos.set(arquivo, { projectId, quando: Date.now() })
  clearTimeout(repouso)
  repouso = setTimeout(conferir, REPOUSO_MS)
}

function conferir(): void {
  for (const [arquivo, { projectId, quando }] of escritos)
    if (extname(arquivo) !== '.html')
      void tocar(arquivo).catch(() => {}) // by now it may be gone
    else if (estaEmCena(projectId)) preview()?.recarregarSeForAnteriorA(quando)
  escritos.clear()
}

/** Back in time, as the agent takes a file that is newer than what it wrote for somebody else's work. */
async function tocar(arquivo: string): Promise<void> {
  const { atime, mtimeMs } = await stat(arquivo)
  await utimes(arquivo, atime, new Date(mtimeMs - 1))
}
