import { join } from 'node:path'
import { type Resultado, recusa } from '../../../shared/registros/resultado'
import { arquivosEm, copiarArquivo, DE_GERENCIADORES } from '../../base/disco/arvore'
import { emDados } from '../../base/disco/dados'
import { containPath } from '../../base/security/paths'
import { emEndereco, listarBaixados3D } from './baixados'

const PASTA = 'public/modelos'

/** The formats that a page can show, the best first. */
const PRINCIPAIS = [/\.glb$/i, /\.gltf$/i, /\.usdz$/i]

/** Copies a downloaded model into a site, its credit included. Answers where its main file lies there. */
export async function levarAoSite(realRoot: string, id: string): Promise<Resultado<{ caminho: string }>> {
  const objeto = (await listarBaixados3D()).find(baixado => baixado.id === id)
  if (!objeto) return recusa('este modelo não está mais na pasta')
  const de = join(emDados('tresd'), id)
  const arquivos = await arquivosEm(de, DE_GERENCIADORES)
  const principal = PRINCIPAIS.flatMap(forma => arquivos.filter(rel => forma.test(rel)))[0]
  if (!principal) return recusa('este modelo veio num formato que páginas não mostram')

  const pasta = `${PASTA}/${emEndereco(objeto.nome)}`
  for (const rel of arquivos) {
    const lugar = await containPath({ realRoot, candidate: `${pasta}/${rel}`, intent: 'write' })
    if (!lugar.ok) return recusa(`não deu para copiar ${rel}`)
    await copiarArquivo(join(de, rel), lugar.canonical)
  }
  return { ok: true, caminho: `${pasta}/${principal}` }
}
