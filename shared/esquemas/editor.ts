// The site's preview, the visual editor that works on the page shown there, and the tools beside them.
import { LIMITES } from '../limites'
import { ID_CURTO, id, ProjectIdSchema, RelPathSchema, RetanguloSchema } from './base'
import { inteiro, lista, logico, mapa, numero, objeto, opcional, ouNulo, padrao, texto, um } from './tipos'

const projectId = ProjectIdSchema

export const InspectModeSchema = objeto({ on: logico })
export const ModoEdicaoSchema = objeto({ projectId, on: logico })

/** What the preview's own script reports when the person picks an element. The page shown there may forge it. */
export const InspectorSelectionSchema = objeto({
  tag: texto(0, LIMITES.tag),
  id: texto(0, LIMITES.id),
  classes: lista(texto(0, LIMITES.classe), 0, LIMITES.classes),
  cssPath: texto(0, LIMITES.cssPath),
  rect: objeto({ x: numero(), y: numero(), width: numero(), height: numero() }),
  outerHTML: texto(0, LIMITES.html),
})

/** The place of a section in its page, or of an element in its parent. */
export const IndiceSchema = inteiro(0, LIMITES.indice)
/** The way from a section down to one element, child by child. */
export const CaminhoSchema = lista(IndiceSchema, 0, LIMITES.passos)

/** What the person did in the preview's edit mode. The page shown there may forge it, too. */
export const EdicaoPreviewSchema = objeto({
  acao: um('selecionar', 'abrir', 'texto', 'fechar', 'mover', 'recusar', 'sair'),
  /** "fora" is beside the sections, where nothing has an address. */
  tipo: um('secao', 'elemento', 'fora'),
  secao: IndiceSchema,
  indice: inteiro(-1, LIMITES.indice),
  caminho: CaminhoSchema,
  tag: texto(0, LIMITES.tag),
  /** The new text, or why the mode was refused. */
  texto: texto(0, LIMITES.texto),
  /** What the element said before, by which the file's side knows it again. */
  antes: texto(0, LIMITES.texto),
})

const secao = IndiceSchema
const indice = IndiceSchema
const caminho = CaminhoSchema
const NOME = /^[A-Za-z-]{1,20}$/
const VALOR = texto(0, 2_000)
const atributo = { nome: padrao(NOME), valor: VALOR }

// Whole sections, and texts and styles found by what they are now
export const SecaoOpSchema = objeto({
  projectId,
  op: um('mover', 'duplicar', 'remover', 'inserir'),
  de: opcional(indice),
  para: opcional(indice),
  indice: opcional(ouNulo(indice)),
  blocoId: opcional(padrao(/^[a-z-]{1,30}$/)),
})
export const EditarTextoSchema = objeto({ projectId, antigo: texto(1, 5_000), novo: texto(0, 5_000) })
export const EditarEstiloSchema = objeto({
  projectId,
  seletor: texto(1, 300),
  prop: um(
    'color',
    'background-color',
    'background-image',
    'font-family',
    'font-size',
    'font-weight',
    'line-height',
    'letter-spacing',
    'text-align',
    'margin',
    'margin-top',
    'margin-bottom',
    'padding',
    'padding-top',
    'padding-bottom',
    'max-width',
    'border-radius',
    'border',
    'gap',
    'display',
    'justify-content',
    'align-items',
  ),
  valor: texto(1, 200),
  valorAtual: ouNulo(texto(0, 200)),
})

// Direct children of a section
export const ElRefSchema = objeto({ projectId, secao })
export const ElMoverSchema = objeto({ projectId, secao, de: indice, para: indice })
export const ElIndiceSchema = objeto({ projectId, secao, indice })
export const ElInserirSchema = objeto({
  projectId,
  secao,
  blocoId: padrao(ID_CURTO),
  depoisDe: ouNulo(indice),
})
export const ElTextoSchema = objeto({ projectId, secao, indice, texto: texto(0, 4_000) })
export const ElAtributoSchema = objeto({ projectId, secao, indice, ...atributo })

// Any element below a section
/** No section when nothing is chosen. */
export const NoRefSchema = objeto({ projectId, secao: ouNulo(secao), caminho })
export const NoTextoSchema = objeto({ projectId, secao, caminho, texto: texto(0, 4_000) })
export const NoAtributoSchema = objeto({
  projectId,
  secao,
  caminho,
  ...atributo,
  /** Others of the same element that change with it. */
  junto: opcional(mapa(NOME, VALOR)),
})
export const NoOpSchema = objeto({
  projectId,
  secao,
  caminho,
  op: um('mover', 'remover', 'duplicar'),
  delta: inteiro(-1, 1),
})
export const NoEstiloSchema = objeto({
  projectId,
  secao,
  caminho,
  props: mapa(/^[a-z-]{2,40}$/, texto(0, 400)),
})
export const NoImagemSchema = objeto({ projectId, src: texto(0, 1_000) })

// Tools
export const FerramentaAbrirSchema = objeto({ id, bounds: RetanguloSchema })
export const MidiaSchema = objeto({ projectId, pasta: RelPathSchema })
export const RevisaoSchema = objeto({ projectId, minutos: inteiro(5, 480) })
/** The name and the folder are judged where the file is written, with the site's own folder at hand. */
export const UploadSchema = objeto({
  projectId,
  nome: texto(1, 180),
  pasta: texto(0, 255),
  dados: texto(1, 20_000_000),
})
