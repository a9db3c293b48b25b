// The program that holds the template catalog: it reads, judges and searches thousands of templates.
import type { Envio } from '../../../shared/contrato'
import { aoMenos, inteiroAparado, logico, mapa, ou, texto, um, uteis } from '../../../shared/leitores'
import type { EstadoDoIndiceDeTemplates, TemplateDeSite } from '../../../shared/registros/templates'
import { atender } from '../../base/processos/trabalhador'
import { IndiceLocal, lerJson } from '../comum/indiceLocal'
import type { Veredito } from './demos'
import { indexar, pontuar, vale } from './indexar'
import { buscarTemplates, type Exposto, montarCatalogo, resumir } from './procurar'

const lerTemplate = aoMenos<TemplateDeSite>({
  ...{ id: texto, repo: texto, autor: texto, foto: ou('', texto), nome: texto, resumo: texto },
  ...{ estrelas: inteiroAparado(1e9), linguagem: texto, licenca: texto, livre: logico },
  ...{ ramo: texto, demo: texto, motor: um('estatico', 'node', 'outro') },
  ...{ nicho: texto, tags: ou([], uteis(texto)), kb: inteiroAparado(1e9), atualizadoEm: texto },
})

/** Reads the stored index, leaving out what makes no sense. */
const lerIndice = ou(
  [],
  uteis<TemplateDeSite>(valor => {
    const template = lerTemplate(valor)
    const vivo = logico(mapa(valor)?.vivo)
    return template && { ...template, ...(vivo !== undefined && { vivo }) }
  }),
)

const catalogo = new IndiceLocal(lerIndice, montarCatalogo)

const indexados = (expostos: readonly Exposto[]): TemplateDeSite[] =>
  expostos.map(({ template }) => template).filter(({ curado }) => !curado)

/** What a download has found so far, by ids. */
let chegados = new Map<string, TemplateDeSite>()

const servicos = {
  async buscar(pedido: Envio<'MERCADO_MODELOS'>, baixados: readonly string[]) {
    return buscarTemplates(await catalogo.pronto(), pedido, baixados)
  },

  async achar(id: string): Promise<TemplateDeSite | null> {
    return (await catalogo.pronto()).find(({ template }) => template.id === id)?.template ?? null
  },

  async resumir() {
    return resumir(await catalogo.pronto())
  },

  /** To be called before a download. */
  esquecerChegados() {
    chegados = new Map()
  },

  /** Takes in one page of GitHub's search. Answers how many it had, and how many have been kept in all. */
  julgar(pagina: Uint8Array) {
    const itens = mapa(lerJson(pagina))?.items
    const vistos = Array.isArray(itens) ? itens : []
    for (const template of vistos.map(indexar))
      if (template && vale(template) && !chegados.has(template.id)) chegados.set(template.id, template)
    return { vistos: vistos.length, achados: chegados.size }
  },

  /** Makes what has come the new index. With `juntar`, templates of the old one that haven't come again stay. */
  async guardar(juntar: boolean): Promise<Omit<EstadoDoIndiceDeTemplates, 'baixadoEm' | 'continuaEm'>> {
    if (juntar)
      for (const template of await catalogo.itens())
        if (!chegados.has(template.id)) chegados.set(template.id, template)
    const templates = [...chegados.values()].sort((a, b) => pontuar(b) - pontuar(a))
    chegados = new Map()
    await catalogo.trocar(templates)
    return {
      guardados: templates.length,
      livres: templates.filter(({ livre }) => livre).length,
      estaticos: templates.filter(({ motor }) => motor === 'estatico').length,
    }
  },

  /** The templates whose demos may be gone: somebody has looked at those of the hand-picked ones. */
  async indexados(): Promise<TemplateDeSite[]> {
    return indexados(await catalogo.pronto())
  },

  async guardarVereditos(vereditos: readonly Veredito[]): Promise<void> {
    const vivos = new Map(vereditos.map(({ id, vivo }) => [id, vivo]))
    const templates = indexados(await catalogo.pronto())
    await catalogo.trocar(
      templates.map(template => ({ ...template, vivo: vivos.get(template.id) ?? template.vivo })),
    )
  },
}

export type Indice = typeof servicos

atender(servicos)
