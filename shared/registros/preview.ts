import type { EnderecoDoNo } from './editor'

/** What the preview tells Mivo's page of its edit mode. */
export type EventoDeEdicao =
  | { tipo: 'recusado'; motivo: string }
  | ({
      tipo: 'selecionado'
      alvo: 'secao' | 'elemento' | 'fora'
      /** Place of the element in its section, -1 for the section itself. */
      indice: number
      /** The tag that the preview saw, to compare with the file before editing. */
      tag: string
    } & EnderecoDoNo)
  /** What the text in which the person types in the site says by now; `onde` is null for one that no field shows. */
  | { tipo: 'digitando'; onde: EnderecoDoNo | null; texto: string }
  /** The window is about to close, and waits for what the person was changing. */
  | { tipo: 'fechando' }
  | { tipo: 'aplicado'; acao: 'texto' | 'mover'; ok: boolean; motivo: string | null }

/** An element that the person picked with the inspector. Its texts come from the site's page. */
export interface SelecaoDoPreview {
  tag: string
  id: string
  classes: string[]
  cssPath: string
  rect: { x: number; y: number; width: number; height: number }
  outerHTML: string
  provenance: 'external'
}

/** The address at which a client sees the site and comments on it. */
export interface LinkDeRevisao {
  url: string
  expiraEm: string
}

/** A client's remark on the site, left through the review link. */
export interface ComentarioDeRevisao {
  id: string
  /** The part of the page that it is about, with the beginning of what that part says. */
  seletor: string
  texto: string
  em: string
  /** The person has handed it to the agent, or has seen to it otherwise. */
  tratado?: boolean
}

/** A photo turned into WebP files of several widths. */
export interface FotoPronta {
  original: string
  markup: string
  placeholder: string
  /** How many files it has. */
  tamanhos: number
  /** Bytes of the original, and of the widest file. */
  antes: number
  depois: number
}
