import { lerMedida } from '../../base/controles/numeros'

interface Medidas {
  largura: number
  altura: number
}

/** How large a picture is by itself, in pixels. Null for a drawing that fits any size, and for what can't be shown. */
export async function medidasDe(arquivo: File): Promise<Medidas | null> {
  if (arquivo.type === 'image/svg+xml') return medidasDoSvg(await arquivo.text())
  const imagem = await createImageBitmap(arquivo).catch(() => null)
  return imagem && { largura: imagem.width, altura: imagem.height }
}

function medidasDoSvg(texto: string): Medidas | null {
  const { documentElement: svg } = new DOMParser().parseFromString(texto, 'image/svg+xml')
  const [largura, altura] = ['width', 'height'].map(nome => {
    const medida = lerMedida(svg.getAttribute(nome) ?? '')
    return medida && /^(?:px)?$/.test(medida.unidade) ? medida.numero : 0
  })
  return largura && altura ? { largura, altura } : null
}

type Atributos = Readonly<Record<string, string>>

/**
 * The size that an `img` tells of its new picture, where it told one of the old. Many pages show a picture as large as this
 * says: a photograph straight from the camera takes no more room than the one before.
 */
export function medidasNoLugar(nova: Medidas | null, { width, height }: Atributos): Atributos | undefined {
  if (!width && !height) return undefined
  if (!nova) return { width: '', height: '' }
  // A width in percent is a share of the room that there is, for any picture.
  if (width?.includes('%')) return { height: '' }
  const escala = Math.min(1, Number(width) / nova.largura || Number(height) / nova.altura || 1)
  const [largura, altura] = [nova.largura, nova.altura].map(medida => String(Math.round(medida * escala)))
  return { width: largura!, height: altura! }
}
