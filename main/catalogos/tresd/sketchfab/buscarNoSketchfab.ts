// The search of Sketchfab, where anyone publishes. What comes of it is only what a client's site may use and a page can carry.
import { uidDoSketchfab } from '../../../../shared/esquemas/biblioteca'
import { emUmaLinha, type Leitor, lerContagem, mapa, ou, texto, uteis } from '../../../../shared/leitores'
import type { Objeto3D } from '../../../../shared/registros/tresd'
import { ENDERECOS } from '../../../base/rede/enderecos'
import { baixarJson } from '../../../base/rede/rede'
import { lerUrl } from '../../../base/security/windows/enderecos'
import { exigeCredito } from '../creditos'

/**
 * `cursor` takes the `proximo` of the previous answer. Left out or 0, it asks for the first page.
 */
interface Pedido {
  q: string
  categoria?: string
  porPopularidade?: boolean
  animados?: boolean
  cursor?: number
}

const POR_PAGINA = 24
const MAX_FACES = 200_000
const LARGURA_MAXIMA = 1_024
const LIMITES = { tetoBytes: 4 * 1024 ** 2, timeoutMs: 20_000 }

/** In order of preference: a card offers the first one that a model has. */
const ORDEM_DOS_FORMATOS = ['glb', 'gltf', 'usdz', 'source'] as const
/**
 * The dot stands for one character or none, so "NonCommercial", "Non-Commercial" and "non
 * commercial" are all caught.
 */
const NAO_COMERCIAL = /non.?commercial|editorial/i

function montarUrl({ q, categoria, animados, cursor }: Pedido): string {
  const criterios = new URLSearchParams({
    type: 'models',
    count: String(POR_PAGINA),
    max_face_count: String(MAX_FACES),
    downloadable: 'true',
    q,
  })
  if (categoria) criterios.set('categories', categoria)
  if (animados) criterios.set('animated', 'true')
  // A cursor of 0 is never sent, so the search then starts from the beginning.
  if (cursor) criterios.set('cursor', String(cursor))
  return `${ENDERECOS.sketchfabApi}/v3/search?${criterios}`
}

const lerMapas = ou([], uteis(mapa))

/** The address of the widest picture within the limit. */
function melhorThumb(imagens: unknown): string | undefined {
  // A picture without a usable width counts as 0 and is dropped. The slash after the address
  // matters: without it, a longer host name that merely begins the same would pass too.
  const servem = lerMapas(imagens)
    .map(({ url, width }) => ({ url: emUmaLinha(url, 400), largura: lerContagem(width) }))
    .filter(
      ({ url, largura }) =>
        url.startsWith(`${ENDERECOS.sketchfabMidia}/`) && largura > 0 && largura <= LARGURA_MAXIMA,
    )
  // Of the widths 200, 1024 and 1920, the filter leaves the first two and 1024 wins. With no
  // picture left, the result is undefined, and `lerObjeto` drops the model.
  return servem.sort((a, b) => b.largura - a.largura)[0]?.url
}

function lerFormatos(arquivos: unknown): Objeto3D['formatos'] {
  const porFormato = mapa(arquivos) ?? {}
  // Goes through the fixed order and not through the keys of the answer, since a card offers the
  // first entry. A model with `source` and `glb` yields `glb` first, and formats that it lacks add
  // nothing.
  return ORDEM_DOS_FORMATOS.flatMap(id => {
    const arquivo = mapa(porFormato[id])
    return arquivo ? [{ id, bytes: lerContagem(arquivo.size) }] : []
  })
}

const lerObjeto: Leitor<Objeto3D> = valor => {
  const cru = mapa(valor) ?? {}
  const uid = uidDoSketchfab(cru.uid)
  const nome = emUmaLinha(cru.name, 120)
  const thumb = melhorThumb(mapa(cru.thumbnails)?.images)
  const licenca = emUmaLinha(mapa(cru.license)?.label, 60) || 'não declarada'
  // Anything but a literal true leaves the list of formats empty, which the next check takes as a
  // reason to drop the model.
  const formatos = cru.isDownloadable === true ? lerFormatos(cru.archives) : []
  // A model is left out whole rather than shown with gaps. A missing licence doesn't drop it: "não
  // declarada" passes the pattern, and the card shows it as such.
  if (!uid || !nome || !thumb || !formatos.length || NAO_COMERCIAL.test(licenca)) return undefined

  const { displayName, username, profileUrl } = mapa(cru.user) ?? {}
  // The profile becomes a link only if it lies on Sketchfab itself; otherwise `autorUrl` stays
  // empty while the author's name is still given.
  const perfil = emUmaLinha(profileUrl, 200)
  return {
    fonte: 'sketchfab',
    precisaToken: true,
    uid,
    nome,
    autor: emUmaLinha(displayName, 80) || emUmaLinha(username, 80) || 'autor não informado',
    autorUrl: perfil.startsWith(`${ENDERECOS.sketchfab}/`) ? perfil : '',
    licenca,
    exigeCredito: exigeCredito(licenca),
    faces: lerContagem(cru.faceCount),
    curtidas: lerContagem(cru.likeCount),
    animado: lerContagem(cru.animationCount) > 0,
    destaque: !!texto(cru.staffpickedAt),
    thumb,
    pagina: `${ENDERECOS.sketchfab}/3d-models/${uid}`,
    tags: ou(
      [],
      uteis(mapa),
    )(cru.tags)
      .map(({ name }) => emUmaLinha(name, 30))
      .filter(Boolean)
      .slice(0, 6),
    formatos,
  }
}

/**
 * Fetches one page of at most 24 models, fewer once `lerObjeto` has dropped some. Sorting by likes
 * covers this page alone, so a later page may begin with more likes than this one ended with.
 */
export async function buscarNoSketchfab(pedido: Pedido): Promise<{ itens: Objeto3D[]; proximo: number }> {
  const resposta = mapa(await baixarJson(montarUrl(pedido), LIMITES))
  const itens = ou([], uteis(lerObjeto))(resposta?.results)
  // Sorted here: Sketchfab's own order by likes begins with popular models that hardly fit the search.
  if (pedido.porPopularidade) itens.sort((a, b) => b.curtidas - a.curtidas)
  // The next page comes as a full address, of which only the cursor is kept; `montarUrl` builds
  // the rest again from the same criteria.
  const cursor = lerUrl(texto(resposta?.next) ?? '')?.searchParams.get('cursor')
  return { itens, proximo: lerContagem(Number(cursor)) }
}
