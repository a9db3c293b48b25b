// Builds a model from files in memory. By itself, three.js would fetch them, which the page's policy forbids.
import { Box3, type Group, Loader, LoadingManager, Texture, Vector3 } from 'three'
import { GLTFLoader, type GLTFLoaderPlugin } from 'three/addons/loaders/GLTFLoader.js'
import type { ArquivoDe3D } from '../../../../shared/registros/tresd'

/** What the model's main file says of the others. */
interface Gltf {
  buffers?: { uri: string }[]
  bufferViews?: { buffer: number; byteOffset?: number; byteLength: number }[]
  images?: { uri: string }[]
}

export interface Objeto {
  cena: Group
  /** A box around the whole model. */
  caixa: Box3
  /** The pictures on it, which hold memory until somebody closes them. */
  imagens: ImageBitmap[]
}

class DaMemoria extends Loader<Texture> {
  constructor(private readonly imagens: ReadonlyMap<string, ImageBitmap>) {
    super()
  }

  override load(uri: string, aoVir: (textura: Texture) => void): void {
    const textura = new Texture(this.imagens.get(uri))
    textura.needsUpdate = true
    aoVir(textura)
  }
}

/** Fails when a file is missing or broken, or when the model needs an extension that we don't know. */
export async function montar(arquivos: readonly ArquivoDe3D[]): Promise<Objeto> {
  const texto = new TextDecoder().decode(arquivos[0]!.bytes)
  const { buffers = [], bufferViews = [], images = [] }: Gltf = JSON.parse(texto)

  const bytesDe = (uri: string) => {
    const arquivo = arquivos.find(({ rel }) => rel === decodeURIComponent(uri))
    if (!arquivo) throw new Error(`falta o arquivo ${uri}`)
    return arquivo.bytes
  }
  const imagens = new Map(
    await Promise.all(
      images.map(async ({ uri }) => {
        const imagem = await createImageBitmap(new Blob([bytesDe(uri).slice()]), {
          premultiplyAlpha: 'none',
          colorSpaceConversion: 'none',
        })
        return [uri, imagem] as const
      }),
    ),
  )

  const leitor: GLTFLoaderPlugin & { name: string } = {
    name: 'da-memoria',
    loadBufferView: async i => {
      const { buffer, byteOffset = 0, byteLength } = bufferViews[i]!
      return bytesDe(buffers[buffer]!.uri).slice(byteOffset, byteOffset + byteLength).buffer
    },
  }
  const gerente = new LoadingManager().addHandler(/^/, new DaMemoria(imagens))
  const { scene } = await new GLTFLoader(gerente).register(() => leitor).parseAsync(texto, '')
  const caixa = new Box3().setFromObject(scene, true)
  const tamanho = caixa.getSize(new Vector3()).length()
  if (!tamanho || !Number.isFinite(tamanho)) throw new Error('não há o que mostrar')
  return { cena: scene, caixa, imagens: [...imagens.values()] }
}
