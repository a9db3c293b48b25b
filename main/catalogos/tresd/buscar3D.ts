import type { Envio } from '../../../shared/contrato'
import type { ResultadoDe3D } from '../../../shared/registros/tresd'
import { buscarAbertos } from './polyhaven/buscarAbertos'
import { subDe } from './prateleiras'
import { buscarNoSketchfab } from './sketchfab/buscarNoSketchfab'
import { traduzir } from './traducao'

/**
 * Searches both collections at once; what needs no token comes first. One answer is enough: the search fails
 * only when there is nothing to show because a collection didn't answer.
 */
export async function buscar3D(pedido: Envio<'TRESD_BUSCAR'>): Promise<ResultadoDe3D> {
  const { busca, familia, sub, populares, animados, cursor } = pedido
  // What was typed is searched everywhere, and not only on the shelf that was open.
  const procurado = busca.trim() ? { q: traduzir(busca) } : subDe(familia, sub)
  if (!procurado?.q) return { itens: [], proximo: 0, consulta: '', incompleto: false }

  const [abertos, pagina] = await Promise.allSettled([
    // Poly Haven's models have no further pages, and none of them is animated.
    cursor === undefined && !animados ? buscarAbertos(procurado.q) : [],
    buscarNoSketchfab({ ...procurado, porPopularidade: populares, animados, cursor }),
  ])
  const doSketchfab = pagina.status === 'fulfilled' ? pagina.value : { itens: [], proximo: 0 }
  const itens = [...(abertos.status === 'fulfilled' ? abertos.value : []), ...doSketchfab.itens]
  const falha = [abertos, pagina].find(parte => parte.status === 'rejected')
  if (!itens.length && falha) throw falha.reason
  return { itens, proximo: doSketchfab.proximo, consulta: procurado.q, incompleto: !!falha }
}
