import { open } from 'node:fs/promises'
import { join } from 'node:path'
import { type Resultado, recusa } from '../../../shared/registros/resultado'
import { arquivosEm, copiarArquivo, DE_GERENCIADORES } from '../../base/disco/arvore'
import { emDados } from '../../base/disco/dados'
import { containPath } from '../../base/security/paths'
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

/**
 * Copies a downloaded model into a site, its credit included, and nothing else that lies in its folder. Answers where its main
 * file lies there.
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

  const pasta = `${PASTA}/${emEndereco(objeto.nome)}`
  for (const rel of arquivos) {
    const lugar = await containPath({ realRoot, candidate: `${pasta}/${rel}`, intent: 'write' })
    if (!lugar.ok) return recusa(`não deu para copiar ${rel}`)
    await copiarArquivo(join(de, rel), lugar.canonical)
  }
  return { ok: true, caminho: `${pasta}/${principal}` }
}
