/*
 * Holds the shelves on which 3D models are browsed, grouped in families, and gives them out in two
 * forms. The page gets names and ids through `listarPrateleiras`; when a shelf is opened, its two
 * ids come back to `buscar3D`, which has `subDe` find the whole entry, search words included. So
 * the words and categories can change without the page knowing, while an id has to stay the same
 * on both sides. Nothing here is changed while the application runs.
 */
import type { FamiliaDe3D } from '../../../shared/registros/tresd'

/**
 * One shelf as the search needs it. `buscar3D` spreads the whole entry into what it hands to
 * `buscarNoSketchfab`, so a field added here arrives there too. Poly Haven's search gets `q`
 * alone, and `categoria` doesn't narrow it.
 */
interface Prateleira3D {
  /**
   * Has to be unique within its family, as `subDe` takes the first that matches; a second one with
   * the same id would be listed but never found.
   */
  id: string
  /**
   * What people read, in Portuguese. It isn't searched for, so it may differ freely from `q`:
   * "Cadeira" asks for "armchair".
   */
  nome: string
  /**
   * The words that the collections are asked for. Names of brands bring devices as they're sold, and not as
   * games draw them.
   */
  q: string
  /** The category's name in Sketchfab's addresses. */
  categoria?: string
}

/**
 * `subs` is swapped for the fuller type, so that the words and categories are checked here though
 * `FamiliaDe3D` needn't have them. Write `q` in English, as it skips `traduzir`, which only typed
 * text goes through, and never leave it empty, or the shelf answers with nothing. Each further
 * word narrows Poly Haven's part: "computer monitor" finds only models with both words in their
 * name or tags. The order here is the order in which the page receives families and shelves.
 */
const FAMILIAS: readonly (Omit<FamiliaDe3D, 'subs'> & { subs: readonly Prateleira3D[] })[] = [
  {
    id: 'mockups',
    nome: 'Mockups',
    resumo: 'Aparelhos modelados: notebook, celular, livro, embalagem.',
    subs: [
      { id: 'notebook', nome: 'Notebook', q: 'macbook', categoria: 'electronics-gadgets' },
      { id: 'computador', nome: 'Computador', q: 'imac' },
      { id: 'celular', nome: 'Celular', q: 'iphone', categoria: 'electronics-gadgets' },
      { id: 'tablet', nome: 'Tablet', q: 'tablet' },
      { id: 'monitor', nome: 'Monitor', q: 'computer monitor' },
      { id: 'relogio', nome: 'Relógio', q: 'apple watch' },
      { id: 'livro', nome: 'Livro', q: 'hardcover book' },
      { id: 'camiseta', nome: 'Camiseta', q: 'tshirt', categoria: 'fashion-style' },
      { id: 'embalagem', nome: 'Embalagem', q: 'packaging' },
      { id: 'papelaria', nome: 'Papelaria', q: 'stationery' },
      { id: 'placa', nome: 'Placa', q: 'signage' },
    ],
  },
  {
    id: 'eletronicos',
    nome: 'Eletrônicos',
    resumo: 'Aparelhos, de fone a drone.',
    subs: [
      { id: 'fone', nome: 'Fone', q: 'headphones', categoria: 'electronics-gadgets' },
      { id: 'camera', nome: 'Câmera', q: 'camera', categoria: 'electronics-gadgets' },
      { id: 'console', nome: 'Console', q: 'gamepad' },
      { id: 'teclado', nome: 'Teclado e mouse', q: 'keyboard' },
      { id: 'drone', nome: 'Drone', q: 'drone' },
      { id: 'caixa-som', nome: 'Caixa de som', q: 'speaker' },
    ],
  },
  {
    id: 'moveis',
    nome: 'Móveis & Casa',
    resumo: 'O que mobilia um ambiente.',
    subs: [
      { id: 'cadeira', nome: 'Cadeira', q: 'armchair', categoria: 'furniture-home' },
      { id: 'mesa', nome: 'Mesa', q: 'desk', categoria: 'furniture-home' },
      { id: 'sofa', nome: 'Sofá', q: 'sofa', categoria: 'furniture-home' },
      { id: 'luminaria', nome: 'Luminária', q: 'lamp', categoria: 'furniture-home' },
      { id: 'estante', nome: 'Estante', q: 'bookshelf' },
      { id: 'cama', nome: 'Cama', q: 'double bed', categoria: 'furniture-home' },
      { id: 'vaso', nome: 'Vaso', q: 'vase' },
    ],
  },
  {
    id: 'comida',
    nome: 'Comida & Bebida',
    resumo: 'Cardápio, delivery, cafeteria.',
    subs: [
      { id: 'cafe', nome: 'Café', q: 'mug', categoria: 'food-drink' },
      { id: 'pizza', nome: 'Pizza', q: 'pizza', categoria: 'food-drink' },
      { id: 'hamburguer', nome: 'Hambúrguer', q: 'burger', categoria: 'food-drink' },
      { id: 'fruta', nome: 'Fruta', q: 'fruit', categoria: 'food-drink' },
      { id: 'garrafa', nome: 'Garrafa', q: 'bottle' },
      { id: 'doce', nome: 'Doce', q: 'cake', categoria: 'food-drink' },
      { id: 'prato', nome: 'Prato', q: 'plate', categoria: 'food-drink' },
    ],
  },
  {
    id: 'natureza',
    nome: 'Natureza & Plantas',
    resumo: 'Verde para respirar o layout.',
    subs: [
      { id: 'planta', nome: 'Planta', q: 'houseplant', categoria: 'nature-plants' },
      { id: 'arvore', nome: 'Árvore', q: 'tree', categoria: 'nature-plants' },
      { id: 'flor', nome: 'Flor', q: 'flower', categoria: 'nature-plants' },
      { id: 'folha', nome: 'Folhagem', q: 'green leaf', categoria: 'nature-plants' },
      { id: 'pedra', nome: 'Pedra', q: 'boulder', categoria: 'nature-plants' },
    ],
  },
  {
    id: 'pessoas',
    nome: 'Pessoas & Personagens',
    resumo: 'Figura humana, avatar, manequim.',
    subs: [
      { id: 'pessoa', nome: 'Pessoa', q: 'businessman', categoria: 'people' },
      { id: 'avatar', nome: 'Avatar', q: 'character head', categoria: 'people' },
      { id: 'mao', nome: 'Mão', q: 'hand', categoria: 'people' },
      { id: 'manequim', nome: 'Manequim', q: 'mannequin' },
    ],
  },
  {
    id: 'veiculos',
    nome: 'Veículos',
    resumo: 'Oficina, concessionária, transportadora.',
    subs: [
      { id: 'carro', nome: 'Carro', q: 'car', categoria: 'cars-vehicles' },
      { id: 'moto', nome: 'Moto', q: 'motorcycle', categoria: 'cars-vehicles' },
      { id: 'caminhao', nome: 'Caminhão', q: 'cargo truck', categoria: 'cars-vehicles' },
      { id: 'bicicleta', nome: 'Bicicleta', q: 'bicycle', categoria: 'cars-vehicles' },
      { id: 'aviao', nome: 'Avião', q: 'airplane', categoria: 'cars-vehicles' },
    ],
  },
  {
    id: 'formas',
    nome: 'Ícones & Formas',
    resumo: 'Ornamento abstrato, seta, símbolo.',
    subs: [
      { id: 'icone', nome: 'Ícone 3D', q: '3d icon' },
      { id: 'seta', nome: 'Seta', q: 'ui arrow' },
      { id: 'abstrato', nome: 'Forma abstrata', q: 'abstract', categoria: 'art-abstract' },
      { id: 'simbolo', nome: 'Símbolo', q: 'icon symbol' },
      { id: 'balao', nome: 'Balão', q: 'party balloon' },
    ],
  },
  {
    id: 'cenas',
    nome: 'Ambientes',
    resumo: 'Interior inteiro, para fundo de seção.',
    subs: [
      { id: 'sala', nome: 'Sala', q: 'livingroom', categoria: 'architecture' },
      { id: 'escritorio', nome: 'Escritório', q: 'office', categoria: 'architecture' },
      { id: 'loja', nome: 'Loja', q: 'shop', categoria: 'architecture' },
      { id: 'cozinha', nome: 'Cozinha', q: 'kitchen', categoria: 'architecture' },
      { id: 'fachada', nome: 'Fachada', q: 'facade', categoria: 'architecture' },
      { id: 'consultorio', nome: 'Consultório', q: 'clinic' },
    ],
  },
  {
    id: 'trabalho',
    nome: 'Ferramentas & Trabalho',
    resumo: 'Oficina, obra, consultório, indústria.',
    subs: [
      { id: 'ferramenta', nome: 'Ferramenta', q: 'toolbox' },
      { id: 'medico', nome: 'Equipamento médico', q: 'medical', categoria: 'science-technology' },
      { id: 'maquina', nome: 'Máquina', q: 'machine', categoria: 'science-technology' },
      { id: 'obra', nome: 'Obra', q: 'excavator' },
      { id: 'beleza', nome: 'Beleza', q: 'scissors' },
    ],
  },
]

/** The shelves for the page, which needs no search words. */
export const listarPrateleiras = (): FamiliaDe3D[] =>
  FAMILIAS.map(familia => ({ ...familia, subs: familia.subs.map(({ id, nome }) => ({ id, nome })) }))

/**
 * Looks for the family first and then only among its own shelves: "moveis" with "cadeira" gives
 * the entry that asks for "armchair", while "moveis" with "notebook" gives undefined, though
 * "mockups" has a shelf of that id. Ids have to match exactly, case included. An unknown pair is
 * no error; `buscar3D` turns it into an empty answer without asking either collection. The entry
 * is the one in the list and not a copy, so callers mustn't change it.
 */
export const subDe = (familia: string, sub: string): Prateleira3D | undefined =>
  FAMILIAS.find(({ id }) => id === familia)?.subs.find(({ id }) => id === sub)
