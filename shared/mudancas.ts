/**
 * How a site's history begins to tell of a change by hand. Many of one kind in a row are told together, as "12 alterações
 * de aparência".
 */
export const MUDANCAS = {
  texto: ['texto alterado', 'descrição da imagem alterada', 'legenda alterada'],
  aparência: ['estilo alterado', 'classes alteradas', 'largura alterada', 'altura alterada'],
  foto: ['foto trocada'],
  link: ['link alterado'],
  // Earlier versions had one name for whatever was done with an element as a whole.
  estrutura: ['seção movida', 'elemento movido', 'estrutura alterada'],
} as const

/** These are always told one by one: people look for what they have put in or thrown away. */
type Marco =
  | 'seção duplicada'
  | 'seção removida'
  | 'elemento duplicado'
  | 'elemento removido'
  | 'bloco inserido'
  | 'peça inserida'
  | 'modelo 3D trazido'

/** Attributes that are seldom changed go by their own names. */
export type Mudanca = (typeof MUDANCAS)[keyof typeof MUDANCAS][number] | Marco | `${string} alterado`
