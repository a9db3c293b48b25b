// A photograph that goes straight into a page. As the camera left it, it weighs several MB and tells where it was taken.
import { LIMITE_DA_IMAGEM } from '../../../shared/limites'
import { findNodeRuntime } from '../../aplicativo/maquina/node'
import { paraWebp } from './imagens'

const FOTO = /\.(?:png|jpe?g|webp|avif)$/i
/** In bytes; smaller pictures go in as they are. */
const PEQUENA = 200 * 1_024

/** How the formats mark notes on the camera, the place and the person. */
const COM_NOTAS = /Exif|EXIF|eXIf|ns\.adobe\.com\/xap/
/** How they mark pictures that move, of which only the first one would be left. They tell so at their beginning. */
const QUE_MOVE = /^RIFF.{4}WEBPVP8X.{14}ANIM|^.PNG.{0,2000}acTL|^.{4}ftypavis/s

interface Arquivo {
  nome: string
  bytes: Uint8Array
}

/** The photograph as a WebP file, as wide as it can be and still be light. Null for what goes in as it is. */
export async function fotoLeve({ nome, bytes }: Arquivo): Promise<Arquivo | null> {
  const cru = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.length)
  if (!FOTO.test(nome) || QUE_MOVE.test(cru.toString('latin1', 0, 4_096))) return null
  if (bytes.length <= PEQUENA && !COM_NOTAS.test(cru.toString('latin1'))) return null
  const node = await findNodeRuntime()
  const foto = node && (await paraWebp(node, bytes))
  if (!foto) return null
  const versoes = foto.versoes.map(({ dados }) => Buffer.from(dados, 'base64'))
  const leve = versoes.findLast(({ length }) => length <= LIMITE_DA_IMAGEM) ?? versoes[0]!
  return { nome: nome.replace(FOTO, '.webp'), bytes: leve }
}
