// The review of a running site measures only what a number proves. The page belongs to the person and was written by
// the agent, so it's measured from a script world of its own, and nothing it sends back is taken unread.
import {
  booleanoExato,
  cor,
  distintos,
  inteiroExato,
  limpar,
  lista,
  medida,
  numeroExato,
  ou,
  registro,
} from './leitores'
import type { Alvo, Caixa, Css, Estrutura, Grade, Imagem, Largura, MedidasDaPagina, Texto } from './tipos'

/** Evaluates to whether the page looks as its visitors see it. */
export { default as SCRIPT_ESTILOS } from './pagina/estilos.ts?script'
/** Evaluates to what the page gives at the window's present size. */
export { default as SCRIPT_QUALIDADE } from './pagina/medir.ts?script'
export type { MedidasDaPagina } from './tipos'

const lerEstrutura = registro<Estrutura>({
  header: inteiroExato(50),
  nav: inteiroExato(50),
  main: inteiroExato(50),
  footer: inteiroExato(50),
  h1: inteiroExato(200),
  secoes: inteiroExato(200),
  niveisPulados: inteiroExato(200),
  viewport: booleanoExato,
  lang: limpar(12),
})

const lerGrade = registro<Grade>({
  seletor: limpar(),
  colunas: inteiroExato(60),
  itens: inteiroExato(2_000),
  spansExtras: inteiroExato(2_000),
  fioDeCabelo: booleanoExato,
  autoAjuste: ou(false, booleanoExato),
})

const lerCaixa = registro<Caixa>({
  seletor: limpar(),
  largura: numeroExato(20_000),
  altura: numeroExato(20_000),
  fundo: ou('', cor),
  filhosVisiveis: inteiroExato(2_000),
  caracteres: inteiroExato(100_000),
  temSujeito: booleanoExato,
  maiorTexto: ou(0, numeroExato(400)),
  alturaOcupada: ou(0, numeroExato(20_000)),
})

const lerImagem = registro<Imagem>({
  seletor: limpar(),
  src: limpar(120),
  temAlt: booleanoExato,
  carregou: booleanoExato,
})

const lerTexto = registro<Texto>({
  seletor: limpar(),
  comeco: limpar(30),
  razao: numeroExato(21),
  tamanho: numeroExato(400),
  negrito: booleanoExato,
})

const lerAlvo = registro<Alvo>({
  seletor: limpar(),
  largura: numeroExato(10_000),
  altura: numeroExato(10_000),
  noMeioDoTexto: booleanoExato,
})

const lerCss = registro<Css>({
  regras: inteiroExato(100_000),
  ilegiveis: ou(0, inteiroExato(1_000)),
  mediaQueries: lista(40, medida),
  autoFit: inteiroExato(10_000),
  clamp: inteiroExato(10_000),
  transitionAll: inteiroExato(10_000),
  outlineNone: inteiroExato(10_000),
  focoVisivel: inteiroExato(10_000),
  cemVw: inteiroExato(10_000),
  textoComGradiente: inteiroExato(10_000),
  cores: distintos(40, cor),
  fontes: distintos(12, valor => limpar(40)(valor)?.toLowerCase()),
})

const lerMovel = registro<Largura>({
  larguraJanela: medida,
  scrollWidth: numeroExato(1_000_000),
  vazamentos: distintos(20, limpar()),
  alvos: lista(200, lerAlvo),
})

const profundidade = registro({
  sombras: ou(0, inteiroExato(5_000)),
  blur: ou(0, inteiroExato(5_000)),
  camadasZ: ou(0, inteiroExato(200)),
  fotos: ou(0, inteiroExato(5_000)),
})

/** The desktop run's record, with the phone run's in `movel`; nothing when a part is missing. */
export const normalizar = registro<MedidasDaPagina>({
  url: limpar(200),
  larguraJanela: medida,
  estrutura: lerEstrutura,
  grades: lista(60, lerGrade),
  caixas: lista(60, lerCaixa),
  imagens: lista(200, lerImagem),
  textos: lista(200, lerTexto),
  css: lerCss,
  emojisComoIcone: inteiroExato(5_000),
  profundidade: ou({ sombras: 0, blur: 0, camadasZ: 0, fotos: 0 }, profundidade),
  movel: lerMovel,
})
