// What the person has taken from the catalogs of the home screen. No two entries have the same id, whatever
// their families.
import { FamiliaSchema, idDaComunidade } from '../../../shared/esquemas/biblioteca'
import { aoMenos, type Leitor, mapa, ou, texto, uteis } from '../../../shared/leitores'
import type { ItemBaixado } from '../../../shared/registros/biblioteca'
import { emDados } from '../../base/disco/dados'
import { Arquivo, json, type Mudanca } from '../../base/disco/disco'

type Peca = NonNullable<ItemBaixado['peca']>

const lerItem = aoMenos<Omit<ItemBaixado, 'peca'>>({
  id: idDaComunidade,
  familia: FamiliaSchema,
  em: texto,
})
const linha = ou('', texto)
const lerPeca = aoMenos<Peca>({
  nome: texto,
  tipo: linha,
  tags: ou([], uteis(texto)),
  autor: linha,
  markup: texto,
  css: linha,
  licenca: linha,
  fonte: linha,
})

/** Leaves out a piece whose content can't be read: the person can take it from the catalog again. */
const ler: Leitor<ItemBaixado> = valor => {
  const item = lerItem(valor)
  const crua = mapa(valor)?.peca
  if (!item || crua === undefined) return item
  const peca = lerPeca(crua)
  return peca && { ...item, peca }
}

const FORMATO = json<ItemBaixado[]>(lido => uteis(ler)(mapa(lido)?.itens) ?? [], {
  embrulhar: itens => ({ itens }),
})

const arquivo = () => new Arquivo(emDados('baixados'), FORMATO, { copiaAnterior: true })

export const listar = (): Promise<ItemBaixado[]> => arquivo().ler()

/** Answers the whole list. */
const mudar = (muda: Mudanca<ItemBaixado[]>): Promise<ItemBaixado[]> => arquivo().mudar(muda)

const tem = (itens: readonly ItemBaixado[], id: string) => itens.some(item => item.id === id)

function acrescentar(novo: Omit<ItemBaixado, 'em'>): Promise<ItemBaixado[]> {
  const item: ItemBaixado = { ...novo, em: new Date().toISOString() }
  return mudar(itens => (tem(itens, item.id) ? itens : [...itens, item]))
}

export const baixar = (id: string, familia: ItemBaixado['familia']): Promise<ItemBaixado[]> =>
  acrescentar({ id, familia })

export const baixarPeca = (id: string, peca: Peca): Promise<ItemBaixado[]> =>
  acrescentar({ id, familia: 'asset', peca })

export const remover = (id: string): Promise<ItemBaixado[]> =>
  mudar(itens => (tem(itens, id) ? itens.filter(item => item.id !== id) : itens))
