// Deleted leads go at once, and a notice offers to bring them back. Those that are deleted in a row come back together.
import type { LeadNaTela } from '../../../shared/registros/scrapper'
import { avisar, avisos, dispensar, oferecer } from '../../base/avisos/avisos'
import { Observavel } from '../../base/observavel'

/** The last notice, and the leads that it brings back. */
let oferta = { aviso: 0, ids: [] as string[] }

/** Grows whenever leads may have come back: whoever shows leads reads them again. */
export const voltas = new Observavel(0)

export async function apagar({ id, nome }: LeadNaTela): Promise<void> {
  const emSeguida = avisos.valor.some(aviso => aviso.id === oferta.aviso)
  const ids = emSeguida ? [...oferta.ids, id] : [id]
  dispensar(oferta.aviso)
  const texto = ids.length > 1 ? `${ids.length} leads apagados` : `lead apagado: ${nome}`
  const aviso = oferecer(texto, { nome: 'desfazer', fazer: () => recuperar(ids) })
  oferta = { aviso, ids }
  try {
    await mivo.scrapper.apagar([id])
  } catch {
    dispensar(aviso)
    avisar('não deu para apagar', 'erro')
    // On a full disk the lead has left the memory all the same.
    await recuperar([id])
  }
}

async function recuperar(ids: string[]): Promise<void> {
  await mivo.scrapper.recuperar(ids).catch(() => avisar('não deu para trazer de volta', 'erro'))
  voltas.mudar(voltas.valor + 1)
}
