// From a site's file to the screen, whoever has changed it. A development server watches the files and tells its page, and
// yet not every change arrives: of two writes within 50 milliseconds it sees only the first, and a page that is just loading
// hears of none. The person would go on looking at yesterday's colour, also after reloading. So once the files have come to
// rest, the server is made to look again, and a page that is older than its file is loaded again. Files that are served as
// they are have nobody to tell of them, so all of it is done here.
import { stat, utimes } from 'node:fs/promises'
import { extname } from 'node:path'
import { mudarAMao } from '../editor/vezDeGravar'
import { estaEmCena } from '../projetos/cena'
import type { ProjectRecord } from '../projetos/projeto'
import { portaDoSite, urlDoDevServer } from '../servidor/servidores'
import { preview } from './vista'

/** When the agent has written nothing for so long, its files have come to rest. */
const REPOUSO_DO_AGENTE_MS = 500
/** After so long, a development server has told its page of a change. */
const AVISO_DO_SERVIDOR_MS = 250

interface Serie {
  /** When each file was last written. */
  escritos: Map<string, number>
  repouso?: NodeJS.Timeout
}

/** What has been written and not yet looked after, by project id. */
const series = new Map<string, Serie>()

/** To be called when the agent has written a file. */
export const acompanharEscrita = (projectId: string, arquivo: string): void =>
  acompanhar(projectId, [arquivo], REPOUSO_DO_AGENTE_MS)

/**
 * Makes a change by hand. It may take several files, and the preview shows it once, with all of them. `jaMostrada` is for
 * what the preview shows already, such as a text that was typed there.
 */
export async function mudarAoVivo<T>(
  { id, realRoot }: ProjectRecord,
  mudar: () => Promise<T>,
  jaMostrada = false,
): Promise<{ resposta: T; mudou: boolean }> {
  const vista = estaEmCena(id) ? preview() : null
  try {
    const { resposta, arquivos } = await mudarAMao(realRoot, () => {
      vista?.segurar(true, 'gravando')
      return mudar()
    })
    const mudou = arquivos.length > 0
    vista?.dispensar(jaMostrada ? AVISO_DO_SERVIDOR_MS : 0)
    if (mudou && !jaMostrada) acompanhar(id, arquivos, urlDoDevServer(id) ? AVISO_DO_SERVIDOR_MS : 0)
    return { resposta, mudou }
  } finally {
    vista?.segurar(false, 'gravando')
  }
}

function acompanhar(projectId: string, arquivos: readonly string[], pausa: number): void {
  const serie: Serie = series.get(projectId) ?? { escritos: new Map() }
  series.set(projectId, serie)
  for (const arquivo of arquivos) serie.escritos.set(arquivo, performance.now())
  clearTimeout(serie.repouso)
  serie.repouso = setTimeout(conferir, pausa, projectId, serie)
}

function conferir(projectId: string, { escritos }: Serie): void {
  series.delete(projectId)
  const vista = estaEmCena(projectId) && portaDoSite(projectId) ? preview() : null
  const paginas = doTipo(escritos, '.html')
  if (urlDoDevServer(projectId)) {
    for (const arquivo of escritos.keys()) if (!paginas.has(arquivo)) void tocar(arquivo)
    vista?.recarregarSeForAnteriorA(Math.max(...paginas.values()))
  } else if (paginas.size) vista?.recarregarSeForAnteriorA(Math.max(...escritos.values()))
  else if (doTipo(escritos, '.css').size) vista?.renovarFolhas()
}

const doTipo = (escritos: Serie['escritos'], tipo: string) =>
  new Map([...escritos].filter(([arquivo]) => extname(arquivo) === tipo))

/**
 * Gives a file another time, at which the server looks at it again. It's an earlier one, as the agent takes a file that is
 * newer than what it wrote for somebody else's work.
 */
async function tocar(arquivo: string): Promise<void> {
  // The file may be gone.
  const feito = await stat(arquivo).catch(() => null)
  if (feito) await utimes(arquivo, feito.atime, new Date(feito.mtimeMs - 1)).catch(() => {})
}
