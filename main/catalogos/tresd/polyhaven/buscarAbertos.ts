// Poly Haven has no search: it hands out its whole list, in which we look for ourselves. All of it is in the public domain.
import { setTimeout as pausa } from 'node:timers/promises'
import { idAberto } from '../../../../shared/esquemas/biblioteca'
import { emUmaLinha, lerContagem, mapa, ou, texto, uteis } from '../../../../shared/leitores'
import { comHifens } from '../../../../shared/letras'
import type { Modelo3D } from '../../../../shared/registros/tresd'
import { ENDERECOS } from '../../../base/rede/enderecos'
import { baixarJson } from '../../../base/rede/rede'

/** Its terms want to know which program asks. */
export const DO_POLY_HAVEN = {
  cabecalhos: { 'user-agent': 'Mivo' },
  tetoBytes: 8 * 1024 ** 2,
  timeoutMs: 20_000,
}
const TETO_NA_GRADE = 24
/** How long a search waits for the list, which goes on coming for the next one. */
const PACIENCIA_MS = 5_000

function lerAberto([id, valor]: [string, unknown]): Modelo3D[] {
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
      // Only a further request would tell how large it is.
      formatos: [{ id: 'gltf', bytes: 0 }],
    },
  ]
}

async function lerCatalogo(): Promise<readonly Modelo3D[]> {
  const assets = mapa(await baixarJson(`${ENDERECOS.polyHavenApi}/assets?type=models`, DO_POLY_HAVEN))
  if (!assets) throw new Error('Poly Haven answered something else than its list')
  return Object.entries(assets)
    .flatMap(lerAberto)
    .sort((a, b) => b.curtidas - a.curtidas)
}

let catalogo: Promise<readonly Modelo3D[]> | undefined

/** The most downloaded first. Read once, by whoever needs it first; after a failure the next one tries again. */
function listarAbertos(): Promise<readonly Modelo3D[]> {
  catalogo ??= lerCatalogo().catch(erro => {
    catalogo = undefined
    throw erro
  })
  return catalogo
}

/** Each word of the query, where one of the model's ends: a chair may be an armchair, but a car is no carpet. */
function fala(modelo: Modelo3D, termos: readonly string[]): boolean {
  const palavras = `${comHifens([modelo.nome, ...modelo.tags].join(' '))}-`
  return termos.every(termo => {
    const plural = /(?:[sx]|[cs]h)$/.test(termo) ? 'es' : 's'
    return palavras.includes(`${termo}-`) || palavras.includes(`${termo}${plural}-`)
  })
}

export async function buscarAbertos(q: string): Promise<Modelo3D[]> {
  const termos = comHifens(q).split('-')
  const todos = await Promise.race([listarAbertos(), pausa(PACIENCIA_MS, null)])
  if (!todos) throw new Error('Poly Haven is slow')
  return todos.filter(modelo => fala(modelo, termos)).slice(0, TETO_NA_GRADE)
}
