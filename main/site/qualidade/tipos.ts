// What a review measures of a site and what it finds. Only types, so that the functions that run in the page, which
// are compiled apart with the page's own library, speak of the same records.

export interface Grade {
  seletor: string
  colunas: number
  itens: number
  /** Cells that items take beyond one each. */
  spansExtras: number
  fioDeCabelo: boolean
  autoAjuste: boolean
}

export interface Caixa {
  seletor: string
  largura: number
  altura: number
  fundo: string
  filhosVisiveis: number
  caracteres: number
  /** Something drawn, or something to use: what a person would come to this box for. */
  temSujeito: boolean
  maiorTexto: number
  /** What its words take, with the padding around them: a band of colour around a sentence is no hole. */
  alturaOcupada: number
}

export interface Imagem {
  seletor: string
  src: string
  temAlt: boolean
  carregou: boolean
}

export interface Texto {
  seletor: string
  /** Its first words, by which it's found when many share a class. */
  comeco: string
  razao: number
  tamanho: number
  negrito: boolean
}

export interface Alvo {
  seletor: string
  largura: number
  altura: number
  noMeioDoTexto: boolean
}

export interface Estrutura {
  header: number
  nav: number
  main: number
  footer: number
  h1: number
  secoes: number
  niveisPulados: number
  viewport: boolean
  lang: string
}

export interface Css {
  regras: number
  /** Style sheets of other origins: nothing can be said to be missing from the page's rules while there are any. */
  ilegiveis: number
  mediaQueries: number[]
  autoFit: number
  clamp: number
  transitionAll: number
  outlineNone: number
  focoVisivel: number
  cemVw: number
  textoComGradiente: number
  cores: string[]
  fontes: string[]
}

export interface Profundidade {
  sombras: number
  blur: number
  camadasZ: number
  /** Large pictures: they give a page depth without any shadow. */
  fotos: number
}

/** What exists only at the width of the window. */
export interface Largura {
  larguraJanela: number
  scrollWidth: number
  vazamentos: string[]
  alvos: Alvo[]
}

interface Pagina {
  url: string
  larguraJanela: number
  estrutura: Estrutura
  grades: Grade[]
  caixas: Caixa[]
  imagens: Imagem[]
  textos: Texto[]
  css: Css
  emojisComoIcone: number
  profundidade: Profundidade
}

/** What the page gives at one size. */
export type MedidasCruas = Pagina & Largura

/** The page at desktop size, and what differs on a phone. */
export type MedidasDaPagina = Pagina & { movel: Largura }
