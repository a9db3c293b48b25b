import type { Elemento } from '../secoes'

export interface SecaoDaPagina {
  indice: number
  rotulo: string
  tag: string
}

/** A block that can be inserted as a new section. */
export interface BlocoDoEditor {
  id: string
  nome: string
  icone: string
}

type Tipo = 'titulo' | 'texto' | 'botao' | 'imagem' | 'lista' | 'outro'

/** An element in the flat list of its section (see `main/site/editor/listaDaSecao.ts`). */
export interface ElementoDaLista {
  tag: string
  tipo: Tipo | 'grupo'
  rotulo: string
  texto: string
  atributos: Record<string, string>
}

/** The address of an element, the same on the live page and in the file's text. */
export interface EnderecoDoNo {
  secao: number
  /** Child by child from the section; empty for the section itself. */
  caminho: number[]
}

export interface NoDoArquivo {
  caminho: number[]
  nivel: number
  tag: string
  tipo: Tipo | 'container'
  rotulo: string
  texto: string
  atributos: Record<string, string>
  inicio: number
  fim: number
  temFilhos: boolean
}

export interface SecaoDaArvore {
  secao: number
  rotulo: string
  tag: string
  nos: NoDoArquivo[]
}

export interface NoComEstilo {
  no: NoDoArquivo
  /** CSS properties of the element's own rule. */
  estilo: Record<string, string>
}

/** An element of the page's file, with what it takes to know it again on the screen. */
export interface Contorno extends Elemento<Contorno> {
  id: string
  classes: string[]
  /** How its own text begins, or the picture that it shows. */
  texto: string
  children: Contorno[]
}

/** A text that the editor's column has written into the page's file. */
export interface TextoDaColuna {
  onde: EnderecoDoNo
  antes: string
  texto: string
}

/** What the preview's script is told of the edit mode. */
export interface ModoDeEdicao {
  /** The body of the page's file; null switches the mode off. */
  pagina: Contorno | null
  escolhido: EnderecoDoNo | null
}
