// People go back to an earlier Mivo, or open two of them over the same data. What a file holds that this one doesn't
// understand, be it a field, an entry of a list or a value, is somebody's work all the same: a change leaves it as it stands.
import { mapa } from '../../../shared/leitores'

const campo = (registro: Record<string, unknown>, nome: string) =>
  Object.hasOwn(registro, nome) ? registro[nome] : undefined

/**
 * Makes a change to what a file holds: `lido` is what was understood of `cru`, and `novo` what it shall be. Entries of lists
 * are known by the field `chave`, or by themselves.
 */
export function mesclar(cru: unknown, lido: unknown, novo: unknown, chave: string): unknown {
  if (novo === lido) return cru
  if (Array.isArray(cru) && Array.isArray(lido) && Array.isArray(novo))
    return mesclarListas(cru, lido, novo, chave)
  const [antes, entendido, depois] = [mapa(cru), mapa(lido), mapa(novo)]
  if (!antes || !entendido || !depois) return novo
  const nomes = new Set([...Object.keys(antes), ...Object.keys(depois)])
  return Object.fromEntries(
    [...nomes].map(nome => {
      const valor = campo(depois, nome)
      if (!Object.hasOwn(antes, nome)) return [nome, valor]
      return [nome, mesclar(antes[nome], campo(entendido, nome), valor, chave)]
    }),
  )
}

type Lista = readonly unknown[]

function mesclarListas(cru: Lista, lido: Lista, novo: Lista, chave: string): Lista {
  const chaveDe = (entrada: unknown) => mapa(entrada)?.[chave] ?? entrada
  const porChave = (lista: Lista) => new Map(lista.map(entrada => [chaveDe(entrada), entrada]))
  const [crus, lidos, novos] = [porChave(cru), porChave(lido), porChave(novo)]
  // Where keys don't tell which entry is which, the list is one value.
  if (crus.size < cru.length || [...lidos.keys()].some(qual => !crus.has(qual))) return novo

  // What isn't understood goes on following the entry that it followed.
  const seguem = new Map<unknown, unknown[]>()
  let anterior: unknown
  for (const [qual, entrada] of crus) {
    if (novos.has(qual)) anterior = qual
    else if (!lidos.has(qual)) {
      const seguintes = seguem.get(anterior) ?? []
      seguintes.push(entrada)
      seguem.set(anterior, seguintes)
    }
  }
  const depoisDe = (qual: unknown) => seguem.get(qual) ?? []
  const mudada = (entrada: unknown, qual: unknown) =>
    lidos.has(qual) ? mesclar(crus.get(qual), lidos.get(qual), entrada, chave) : entrada
  return [
    ...depoisDe(undefined),
    ...novo.flatMap(entrada => {
      const qual = chaveDe(entrada)
      return [mudada(entrada, qual), ...depoisDe(qual)]
    }),
  ]
}
