// Poly Haven has no search: it hands out its whole list, in which we look for ourselves. All of it is in the public domain.
import { setTimeout as pausa } from 'node:timers/promises'
import { idAberto } from '../../../../shared/esquemas/biblioteca'
import { emUmaLinha, lerContagem, mapa, ou, texto, uteis } from '../../../../shared/leitores'
import { comHifens } from '../../../../shared/letras'
import type { Objeto3D } from '../../../../shared/registros/tresd'
import { ENDERECOS } from '../../../base/rede/enderecos'
import { baixarJson } from '../../../base/rede/rede'

/** Poly Haven's terms ask each program to name itself. */
export const DO_POLY_HAVEN = {
  cabecalhos: { 'user-agent': 'Mivo' },
  tetoBytes: 8 * 1024 ** 2,
  timeoutMs: 20_000,
}
const TETO_NA_GRADE = 24
/** How long a search waits for the list, which goes on coming for the next one. */
const PACIENCIA_MS = 5_000

function lerAberto([id, valor]: [string, unknown]): Objeto3D[] {
  const cru = mapa(valor)
  if (!cru || !idAberto(id)) return []
  const [autor] = Object.keys(mapa(cru.authors) ?? {})
  return [
    {
      fonte: 'polyhaven',
      precisaToken: false,
      uid: id,
      nome: emUmaLinha(cru.name, 120) || id,
      autor: emUmaLinha(autor, 80) || 'Poly Haven',
      autorUrl: `${ENDERECOS.polyHaven}/all`,
      licenca: 'CC0 Public Domain',
      exigeCredito: false,
      faces: lerContagem(cru.polycount),
      curtidas: lerContagem(cru.download_count),
      animado: false,
      destaque: false,
      thumb: emUmaLinha(cru.thumbnail_url, 300),
      pagina: `${ENDERECOS.polyHaven}/a/${id}`,
      tags: ou([], uteis(texto, 12))(cru.tags),
      // The list doesn't tell how large the files are.
      formatos: [{ id: 'gltf', bytes: 0 }],
    },
  ]
}

async function lerCatalogo(): Promise<readonly Objeto3D[]> {
  const assets = mapa(await baixarJson(`${ENDERECOS.polyHavenApi}/assets?type=models`, DO_POLY_HAVEN))
  if (!assets) throw new Error('Poly Haven answered something else than its list')
  return Object.entries(assets)
    .flatMap(lerAberto)
    .sort((a, b) => b.curtidas - a.curtidas)
}

let catalogo: Promise<readonly Objeto3D[]> | undefined

/** All models, the most downloaded first. The list is read once; after a failure the next search tries again. */
function listarAbertos(): Promise<readonly Objeto3D[]> {
  catalogo ??= lerCatalogo().catch(erro => {
    catalogo = undefined
    throw erro
  })
  return catalogo
}

/**
 * Whether each word of the query ends one of the model's own words: "chair" finds an armchair, but "car" no
 * carpet.
 */
function fala(objeto: Objeto3D, termos: readonly string[]): boolean {
  const palavras = `${comHifens([objeto.nome, ...objeto.tags].join(' '))}-`
  return termos.every(termo => {
    const plural = /(?:[sx]|[cs]h)$/.test(termo) ? 'es' : 's'
    return palavras.includes(`${termo}-`) || palavras.includes(`${termo}${plural}-`)
  })
}

export async function buscarAbertos(q: string): Promise<Objeto3D[]> {
  const termos = comHifens(q).split('-')
  const todos = await Promise.race([listarAbertos(), pausa(PACIENCIA_MS, null)])
  if (!todos) throw new Error('Poly Haven is slow')
  return todos.filter(objeto => fala(objeto, termos)).slice(0, TETO_NA_GRADE)
}
