// The program that holds the gallery: it unpacks, cleans, reads and searches thousands of pieces.
import type { Envio } from '../../../shared/contrato'
import type { Peca } from '../../../shared/registros/pecas'
import { atender } from '../../base/processos/trabalhador'
import { IndiceLocal } from '../comum/indiceLocal'
import { type Contagens, lerIndice, lerPacote } from './indexar'
import { buscar, montarGaleria } from './procurar'

const galeria = new IndiceLocal(lerIndice, montarGaleria)
/** What a download has brought, until it is stored. */
let chegadas: Peca[] | undefined

const servicos = {
  async buscar(pedido: Envio<'MERCADO_ASSETS'>) {
    return buscar(await galeria.pronto(), pedido)
  },

  async achar(id: string) {
    return (await galeria.pronto()).find(({ peca }) => peca.id === id)?.peca ?? null
  },

  /** Reads the collection's archive; fails when it isn't one. */
  ler(zip: Uint8Array): Contagens {
    const { pecas, contagens } = lerPacote(zip)
    chegadas = pecas
    return contagens
  },

  async guardar() {
    // The thread that had read them has broken down, and this is a new one.
    if (!chegadas) throw new Error('as peças se perderam')
    const pecas = chegadas
    chegadas = undefined
    await galeria.trocar(pecas)
  },
}

export type Indice = typeof servicos

atender(servicos)
