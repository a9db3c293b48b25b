// The site's preview, the visual editor that works on the page shown there, and the tools beside them.
import {
  inteiro,
  lista,
  logico,
  mapaDe,
  numero,
  objeto,
  opcional,
  ouNulo,
  padrao,
  textoDe,
  um,
} from '../leitores'
import { LIMITES } from '../limites'
import { ID_CURTO, id, ProjectIdSchema, RelPathSchema, RetanguloSchema } from './base'

const projectId = ProjectIdSchema

export const InspectModeSchema = objeto({ on: logico })
export const ModoEdicaoSchema = objeto({ projectId, on: logico })

/** What the preview's own script reports when the person picks an element. The page shown there may forge it. */
export const InspectorSelectionSchema = objeto({
  tag: textoDe(0, LIMITES.tag),
  id: textoDe(0, LIMITES.id),
  classes: lista(textoDe(0, LIMITES.classe), 0, LIMITES.classes),
  cssPath: textoDe(0, LIMITES.cssPath),
  rect: objeto({ x: numero(), y: numero(), width: numero(), height: numero() }),
  outerHTML: textoDe(0, LIMITES.html),
})

/** The place of a section in its page, or of an element in its parent. */
export const IndiceSchema = inteiro(0, LIMITES.indice)
/** The way from a section down to one element, child by child. */
export const CaminhoSchema = lista(IndiceSchema, 0, LIMITES.passos)

/** What the person did in the preview's edit mode. The page shown there may forge it, too. */
export const EdicaoPreviewSchema = objeto({
  acao: um('selecionar', 'abrir', 'digitar', 'longo', 'texto', 'fechar', 'mover', 'recusar', 'sair'),
  /** "fora" is beside the sections, where nothing has an address. A text that is typed there has no field in the column. */
  tipo: um('secao', 'elemento', 'fora'),
  secao: IndiceSchema,
  indice: inteiro(-1, LIMITES.indice),
  caminho: CaminhoSchema,
  tag: textoDe(0, LIMITES.tag),
  /** The new text, or why the mode was refused. */
  texto: textoDe(0, LIMITES.texto),
  /** What the element said before, by which it is found again in the page's file. */
  antes: textoDe(0, LIMITES.texto),
})

const secao = IndiceSchema
const indice = IndiceSchema
const caminho = CaminhoSchema
const NOME = /^[A-Za-z-]{1,20}$/
const VALOR = textoDe(0, 2_000)
const atributo = { nome: padrao(NOME), valor: VALOR }

// Changes to whole sections, and to texts and styles that are found by their present value
export const SecaoOpSchema = objeto({
  projectId,
  op: um('mover', 'duplicar', 'remover', 'inserir'),
  de: opcional(indice),
  para: opcional(indice),
  indice: opcional(ouNulo(indice)),
  blocoId: opcional(padrao(/^[a-z-]{1,30}$/)),
})
export const EditarTextoSchema = objeto({ projectId, antigo: textoDe(1, 5_000), novo: textoDe(0, 5_000) })
export const EditarEstiloSchema = objeto({
  projectId,
  seletor: textoDe(1, 300),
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
  valor: textoDe(1, 200),
  valorAtual: ouNulo(textoDe(0, 200)),
})

// Changes to the direct children of a section
export const ElRefSchema = objeto({ projectId, secao })
export const ElMoverSchema = objeto({ projectId, secao, de: indice, para: indice })
export const ElIndiceSchema = objeto({ projectId, secao, indice })
export const ElInserirSchema = objeto({
  projectId,
  secao,
  blocoId: padrao(ID_CURTO),
  depoisDe: ouNulo(indice),
})
export const ElTextoSchema = objeto({ projectId, secao, indice, texto: textoDe(0, 4_000) })
export const ElAtributoSchema = objeto({ projectId, secao, indice, ...atributo })

// Changes to any element below a section
/** `secao` is null when nothing is chosen. */
export const NoRefSchema = objeto({ projectId, secao: ouNulo(secao), caminho })
export const NoTextoSchema = objeto({ projectId, secao, caminho, texto: textoDe(0, 4_000) })
export const NoAtributoSchema = objeto({
  projectId,
  secao,
  caminho,
  ...atributo,
  /** Other attributes of the same element that change with it. */
  junto: opcional(mapaDe(NOME, VALOR)),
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
  props: mapaDe(/^[a-z-]{2,40}$/, textoDe(0, 400)),
})
export const NoImagemSchema = objeto({ projectId, src: textoDe(0, 1_000) })

// Tools
export const FerramentaAbrirSchema = objeto({ id, bounds: RetanguloSchema })
export const MidiaSchema = objeto({ projectId, pasta: RelPathSchema })
export const RevisaoSchema = objeto({ projectId, minutos: inteiro(5, 480) })
export const TratarSchema = objeto({ projectId, ids: lista(id, 1, 10_000), tratado: logico })
/** The name and the folder are judged where the file is written, with the site's own folder at hand. */
export const UploadSchema = objeto({
  projectId,
  nome: textoDe(1, 180),
  pasta: textoDe(0, 255),
  dados: textoDe(1, 20_000_000),
  /** A photograph stays as the camera left it, since what goes into pages is made from it later. */
  original: opcional(logico),
})
