// The program that holds the gallery, on a thread of its own: unpacking, cleaning, reading and searching thousands of pieces takes
// longer than a window may stand still.
import { workerData } from 'node:worker_threads'
import type { Envio } from '../../../shared/contrato'
import type { Peca } from '../../../shared/registros/pecas'
import { lerInteiro, substituir } from '../../base/disco/disco'
import { atender } from '../../base/processos/trabalhador'
import { buscar, type Exposta, montarGaleria } from './galeria'
import { type Contagens, lerIndice, lerPacote } from './indexar'

const ARQUIVO: string = workerData

/** Read when somebody first asks, and kept. */
let montada: Promise<Exposta[]> | undefined
/** What a download has brought, until it is stored. */
let chegadas: Peca[] | undefined

async function lerColecao(): Promise<Peca[]> {
  try {
    const bytes = await lerInteiro(ARQUIVO)
    return lerIndice(bytes && JSON.parse(new TextDecoder().decode(bytes)))
  } catch {
    return []
  }
}

const galeria = () => (montada ??= lerColecao().then(montarGaleria))

const servicos = {
  async buscar(pedido: Envio<'MERCADO_ASSETS'>) {
    return buscar(await galeria(), pedido)
  },

  async achar(id: string) {
    return (await galeria()).find(({ peca }) => peca.id === id)?.peca ?? null
  },

  /** Fails when it isn't an archive. */
  ler(zip: Uint8Array): Contagens {
    const { pecas, contagens } = lerPacote(zip)
    chegadas = pecas
    return contagens
  },

  /** Puts what has come in the place of the collection, even while the old one is still being read. */
  async guardar() {
    // They were on a thread that has broken down since.
    if (!chegadas) throw new Error('as peças se perderam')
    const pecas = chegadas
    chegadas = undefined
    await substituir(ARQUIVO, JSON.stringify(pecas))
    montada = Promise.resolve(montarGaleria(pecas))
  },
}

export type Indice = typeof servicos

atender(servicos)
