// Pictures on their way to become references.
import { recusa } from '../../../shared/registros/resultado'
import { recusaDe } from '../../base/envio/envio'
import { lerBase64 } from '../../base/envio/leitura'
import { pedir } from './pedir'

const DE_IMAGEM = /\.(png|jpe?g|webp|avif|gif)$/i

let ultimo = 0

/** A name that no picture has had, even before a restart: a reference replaces the one with the same name. */
export function nomeNovo(tipo: string): string {
  ultimo = Math.max(ultimo + 1, Date.now())
  return `colado-${ultimo}.${/^image\/(jpeg|webp|avif|gif)$/.exec(tipo)?.[1] ?? 'png'}`
}

/** The pictures in what was pasted. They get new names, as each is called "image.png". */
export function imagensColadas({ clipboardData, target }: ClipboardEvent): File[] {
  if (!clipboardData) return []
  // When a text is copied, office programs add a picture of it.
  const ehTexto = ['text/plain', 'text/html'].every(tipo => clipboardData.types.includes(tipo))
  if (ehTexto && (target as Element).matches('input, textarea')) return []
  return [...clipboardData.files]
    .filter(({ type }) => type.startsWith('image/'))
    .map(imagem => new File([imagem], nomeNovo(imagem.type), imagem))
}

export async function mandarImagem(projectId: string, imagem: File): Promise<void> {
  const { name, type } = imagem
  const nome = DE_IMAGEM.test(name) ? name.slice(-180) : nomeNovo(type)
  async function mandar() {
    const motivo = recusaDe(imagem, 'image/*')
    const resposta = motivo
      ? recusa(motivo)
      : await mivo.estudio.adicionar(projectId, nome, await lerBase64(imagem))
    return resposta.ok ? resposta : recusa(`${name}: ${resposta.motivo || 'não deu'}`)
  }
  await pedir(mandar(), `não deu para ler ${name}`)
}
