// Takes a site out of the application: its files as they are in the working copy, and nothing of the application's own.
import { mkdir, realpath, stat } from 'node:fs/promises'
import { basename, dirname, join, relative, resolve, sep } from 'node:path'
import type { Resposta } from '../../shared/contrato'
import { andar, copiarArquivo } from '../disco/arvore'
import { containPath, DENIED_FILES, DENIED_SUBTREES } from '../security/paths'
import { ESSENCIAIS, SUFIXO_COPIA } from './pastas'

const NUNCA = new Set([...DENIED_SUBTREES, ...DENIED_FILES, 'node_modules', '.DS_Store', 'Thumbs.db'])

const DO_SITE = 'essa pasta já faz parte do site. escolha outra para salvar os arquivos'

const MAX_ARQUIVOS = 5_000
const MAX_BYTES = 512 * 1024 * 1024

/** Where a folder is, or will be once it is made, whatever links lead there. */
async function lugarReal(pasta: string): Promise<string> {
  const pai = dirname(pasta)
  return realpath(pasta).catch(async () =>
    pai === pasta ? pasta : join(await lugarReal(pai), basename(pasta)),
  )
}

/**
 * Whether a folder is one of the site's own. In the working copy, an export would copy itself without end; in the
 * others it would write over the project memory, the settings or the published site.
 */
async function ehDoSite(copia: string, pasta: string): Promise<boolean> {
  const [primeira = ''] = relative(dirname(copia), await lugarReal(pasta)).split(sep)
  const oficial = basename(copia, SUFIXO_COPIA)
  return ['', basename(copia), oficial, ESSENCIAIS].includes(primeira)
}

/** Never throws. What was copied before a refusal stays. */
export async function exportarProjeto(
  realRoot: string,
  destino: string,
): Promise<Resposta<'PROJECTS_EXPORTAR'>> {
  const raiz = resolve(destino)
  let arquivos = 0
  let bytes = 0
  const recusa = (motivo: string) => ({ ok: false, motivo, arquivos, bytes }) as const
  try {
    if (await ehDoSite(realRoot, raiz)) return recusa(DO_SITE)
    await mkdir(raiz, { recursive: true })
    for await (const { rel, tipo } of andar(realRoot, { pular: NUNCA, exigente: true })) {
      if (tipo === 'atalho') continue
      const dentro = await containPath({ realRoot, candidate: rel, intent: 'read' })
      if (!dentro.ok) continue
      const para = join(raiz, rel)
      if (tipo === 'pasta') {
        await mkdir(para, { recursive: true })
        continue
      }
      arquivos += 1
      bytes += (await stat(dentro.canonical)).size
      if (arquivos > MAX_ARQUIVOS) return recusa('a pasta tem arquivos demais para exportar')
      if (bytes > MAX_BYTES) return recusa('a pasta é grande demais para exportar')
      await copiarArquivo(dentro.canonical, para)
    }
    return { ok: true, arquivos, bytes }
  } catch (erro) {
    return recusa((erro instanceof Error && erro.message) || 'falhou')
  }
}
