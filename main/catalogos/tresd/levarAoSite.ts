import { mkdir, open } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { type Resultado, recusa } from '../../../shared/registros/resultado'
import { arquivosEm, copiarParaNova, DE_GERENCIADORES } from '../../base/disco/arvore'
import { emDados } from '../../base/disco/dados'
import { diferentes } from '../../base/disco/emMassa'
import { porInteira } from '../../base/disco/pastaInteira'
import { containPath } from '../../base/security/paths'
import { essenciaisDaCopia } from '../../site/projetos/pastas'
import { emEndereco, listarBaixados3D } from './baixados'
import { DE_PAGINA, vaiAoSite } from './partes'

const PASTA = 'public/modelos'

/**
 * Whether a file begins as pages do, whatever its name says. Many hosts don't know the formats of models, and then browsers go
 * by how a file begins. Numbers may begin like anything, and every host knows ".bin" and ".txt".
 */
async function passaPorPagina(caminho: string): Promise<boolean> {
  if (/\.(bin|txt)$/i.test(caminho)) return false
  const arquivo = await open(caminho)
  try {
    const { buffer, bytesRead } = await arquivo.read(Buffer.alloc(1_024))
    return /^(?:\xef\xbb\xbf)?\s*</.test(buffer.toString('latin1', 0, bytesRead))
  } finally {
    await arquivo.close()
  }
}

/** The first folder of this name that is free, or that `serve` says has everything already. */
async function acharPasta(realRoot: string, nome: string, serve: (pasta: string) => Promise<boolean>) {
  for (let vez = 1; ; vez++) {
    const pasta = `${PASTA}/${vez === 1 ? nome : `${nome}-${vez}`}`
    const lugar = await containPath({ realRoot, candidate: pasta, intent: 'write' })
    if (!lugar.ok || !lugar.existed || (await serve(lugar.canonical))) return { pasta, lugar }
  }
}

/**
 * Copies a downloaded model into a folder of its own in a site, its credit included, and nothing else that lies beside it.
 * Nothing in the site is replaced: another model may have the same name. Answers where its main file lies there.
 */
export async function levarAoSite(realRoot: string, id: string): Promise<Resultado<{ caminho: string }>> {
  const objeto = (await listarBaixados3D()).find(baixado => baixado.id === id)
  if (!objeto) return recusa('este modelo não está mais na pasta')
  const de = join(emDados('tresd'), id)
  const arquivos: string[] = []
  for (const rel of await arquivosEm(de, DE_GERENCIADORES))
    if (vaiAoSite(rel) && !(await passaPorPagina(join(de, rel)))) arquivos.push(rel)
  const principal = DE_PAGINA.flatMap(forma => arquivos.filter(rel => rel.toLowerCase().endsWith(forma)))[0]
  if (!principal) return recusa('este modelo veio num formato que páginas não mostram')

  const { pasta, lugar } = await acharPasta(
    realRoot,
    emEndereco(objeto.nome),
    async la => !(await diferentes(de, la, arquivos)).length,
  )
  if (!lugar.ok) return recusa(`não deu para copiar ${principal}`)
  for (const rel of arquivos) {
    const dentro = await containPath({ realRoot, candidate: `${pasta}/${rel}`, intent: 'write' })
    if (!dentro.ok) return recusa(`não deu para copiar ${rel}`)
  }
  if (!lugar.existed) {
    await mkdir(dirname(lugar.canonical), { recursive: true })
    // Half a model, should the application end just then, would be published.
    const chegando = join(essenciaisDaCopia(realRoot), 'modelo.parcial')
    const encher = async (parcial: string) => {
      for (const rel of arquivos) await copiarParaNova(join(de, rel), join(parcial, rel))
    }
    await porInteira(lugar.canonical, encher, chegando)
  }
  return { ok: true, caminho: `${pasta}/${principal}` }
}
