// The program that holds the template catalog, on a thread of its own: reading, judging and searching thousands of templates takes
// longer than a window may stand still.
import { workerData } from 'node:worker_threads'
import type { Envio } from '../../../shared/contrato'
import { aoMenos, inteiroAparado, logico, mapa, ou, texto, um, uteis } from '../../../shared/leitores'
import type { EstadoDoIndiceDeModelos, ModeloDeSite } from '../../../shared/registros/mercado'
import { lerInteiro, substituir } from '../../base/disco/disco'
import { atender } from '../../base/processos/trabalhador'
import { buscarModelos, type Exposto, montarCatalogo, resumir } from './catalogo'
import type { Veredito } from './demos'
import { indexar, pontuar, vale } from './julgar'

const ARQUIVO: string = workerData

const lerModelo = aoMenos<ModeloDeSite>({
  ...{ id: texto, repo: texto, autor: texto, foto: ou('', texto), nome: texto, resumo: texto },
  ...{ estrelas: inteiroAparado(1e9), linguagem: texto, licenca: texto, livre: logico },
  ...{ ramo: texto, demo: texto, motor: um('estatico', 'node', 'outro') },
  ...{ nicho: texto, tags: ou([], uteis(texto)), kb: inteiroAparado(1e9), atualizadoEm: texto },
})

/** What an earlier run has written, or somebody else since. */
const lerIndice = ou(
  [],
  uteis<ModeloDeSite>(valor => {
    const modelo = lerModelo(valor)
    const vivo = logico(mapa(valor)?.vivo)
    return modelo && { ...modelo, ...(vivo !== undefined && { vivo }) }
  }),
)

const lerJson = (bytes: Uint8Array): unknown => JSON.parse(new TextDecoder().decode(bytes))

async function lerArquivo(): Promise<ModeloDeSite[]> {
  try {
    const bytes = await lerInteiro(ARQUIVO)
    return lerIndice(bytes && lerJson(bytes))
  } catch {
    return []
  }
}

/** Read when somebody first asks, and kept. */
let montada: Promise<Exposto[]> | undefined
const catalogo = () => (montada ??= lerArquivo().then(montarCatalogo))

const indexados = (expostos: readonly Exposto[]): ModeloDeSite[] =>
  expostos.map(({ modelo }) => modelo).filter(({ curado }) => !curado)

/** By their ids, what a download has found so far. */
let chegados = new Map<string, ModeloDeSite>()

async function guardarIndice(modelos: readonly ModeloDeSite[]): Promise<void> {
  await substituir(ARQUIVO, JSON.stringify(modelos))
  montada = Promise.resolve(montarCatalogo(modelos))
}

const servicos = {
  async buscar(pedido: Envio<'MERCADO_MODELOS'>, baixados: readonly string[]) {
    return buscarModelos(await catalogo(), pedido, baixados)
  },

  async achar(id: string): Promise<ModeloDeSite | null> {
    return (await catalogo()).find(({ modelo }) => modelo.id === id)?.modelo ?? null
  },

  async resumir() {
    return resumir(await catalogo())
  },

  /** Before a download. */
  esquecerChegados() {
    chegados = new Map()
  },

  /** Takes in one page of GitHub's search. Answers how many it had, and how many have been kept in all. */
  julgar(pagina: Uint8Array) {
    const itens = mapa(lerJson(pagina))?.items
    const vistos = Array.isArray(itens) ? itens : []
    for (const modelo of vistos.map(indexar))
      if (modelo && vale(modelo) && !chegados.has(modelo.id)) chegados.set(modelo.id, modelo)
    return { vistos: vistos.length, achados: chegados.size }
  },

  /** Makes what has come the index. With `juntar`, what was there and hasn't come again stays. */
  async guardar(juntar: boolean): Promise<Omit<EstadoDoIndiceDeModelos, 'baixadoEm' | 'continuaEm'>> {
    if (juntar)
      for (const modelo of await lerArquivo()) if (!chegados.has(modelo.id)) chegados.set(modelo.id, modelo)
    const modelos = [...chegados.values()].sort((a, b) => pontuar(b) - pontuar(a))
    chegados = new Map()
    await guardarIndice(modelos)
    return {
      guardados: modelos.length,
      livres: modelos.filter(({ livre }) => livre).length,
      estaticos: modelos.filter(({ motor }) => motor === 'estatico').length,
    }
  },

  /** Those whose demo may be gone: the hand-picked ones were looked at by hand. */
  async indexados(): Promise<ModeloDeSite[]> {
    return indexados(await catalogo())
  },

  async guardarVereditos(vereditos: readonly Veredito[]): Promise<void> {
    const vivos = new Map(vereditos.map(({ id, vivo }) => [id, vivo]))
    const modelos = indexados(await catalogo())
    await guardarIndice(modelos.map(modelo => ({ ...modelo, vivo: vivos.get(modelo.id) ?? modelo.vivo })))
  },
}

export type Indice = typeof servicos

atender(servicos)
