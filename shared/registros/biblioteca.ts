import type { Envio } from '../contrato'

/** A client's visual identity. */
export type BrandKit = Envio<'BIBLIOTECA_SALVAR_KIT'>

/** A section of a site, saved for reuse. */
export interface BlocoSalvo {
  id: string
  nome: string
  origem: string
  html: string
  /** The styles that belong to it; empty for a section that was saved before styles were. */
  css: string
  criadoEm: string
  /** The id of the site that it comes from. Sections that were saved earlier don't say. */
  site?: string
  /** Somebody else made that site: its code stays there. */
  deOutros?: boolean
  /** The names in the library of the files that it shows, by their addresses in `html` and `css`. */
  arquivos?: Record<string, string>
}

/** A built-in piece of a page, with its licence spelled out. */
export interface CartaoDeBloco {
  id: string
  nome: string
  tipo: 'componente' | 'animacao' | 'efeito'
  tags: string[]
  fonte: string
  markup: string
  css: string
  secao: string
  licenca: string
  licencaNota: string
  livreParaCliente: boolean
}

export interface ItemBaixado {
  id: string
  familia: Envio<'BIBLIOTECA_BAIXAR'>['familia']
  em: string
  /** The whole piece, when it comes from the public collection: nothing here could find it by its id later. */
  peca?: Omit<Envio<'BIBLIOTECA_BAIXAR_PECA'>, 'id'>
}

export interface Prateleira {
  id: string
  nome: string
  resumo: string
  /** The ids of what lies on the shelf, in order. */
  itens: string[]
}

export type Prateleiras = Record<
  'assets' | 'mockups' | 'templates' | 'conexoes' | 'skills',
  readonly Prateleira[]
>
