// The review of a running site measures only what a number proves. The page belongs to the person and was written by
// the agent, so it's measured from a script world of its own, and nothing it sends back is taken unread.
import {
  cor,
  distintos,
  inteiro,
  type Leitor,
  lista,
  logico,
  numero,
  ou,
  registro,
  textoLimpo,
} from '../../base/leitores'
import type { Alvo, Caixa, Css, Estrutura, Grade, Imagem, Largura, MedidasDaPagina, Texto } from './tipos'

/** Evaluates to whether the page looks as its visitors see it. */
export { default as SCRIPT_ESTILOS } from './pagina/estilos.ts?script'
/** Evaluates to what the page gives at the window's present size. */
export { default as SCRIPT_QUALIDADE } from './pagina/medir.ts?script'
export type { MedidasDaPagina } from './tipos'

/** The width of a window that exists, or of one that a rule is about. */
const largura: Leitor<number> = valor => numero(10_000)(valor) || undefined

const lerEstrutura = registro<Estrutura>({
  header: inteiro(50),
  nav: inteiro(50),
  main: inteiro(50),
  footer: inteiro(50),
  h1: inteiro(200),
  secoes: inteiro(200),
  niveisPulados: inteiro(200),
  viewport: logico,
  lang: textoLimpo(12),
})

const lerGrade = registro<Grade>({
  seletor: textoLimpo(),
  colunas: inteiro(60),
  itens: inteiro(2_000),
  spansExtras: inteiro(2_000),
  fioDeCabelo: logico,
  autoAjuste: ou(false, logico),
})

const lerCaixa = registro<Caixa>({
  seletor: textoLimpo(),
  largura: numero(20_000),
  altura: numero(20_000),
  fundo: ou('', cor),
  filhosVisiveis: inteiro(2_000),
  caracteres: inteiro(100_000),
  temSujeito: logico,
  maiorTexto: ou(0, numero(400)),
  alturaOcupada: ou(0, numero(20_000)),
})

const lerImagem = registro<Imagem>({
  seletor: textoLimpo(),
  src: textoLimpo(120),
  temAlt: logico,
  carregou: logico,
})

const lerTexto = registro<Texto>({
  seletor: textoLimpo(),
  comeco: textoLimpo(30),
  razao: numero(21),
  tamanho: numero(400),
  negrito: logico,
})

const lerAlvo = registro<Alvo>({
  seletor: textoLimpo(),
  largura: numero(10_000),
  altura: numero(10_000),
  noMeioDoTexto: logico,
})

const lerCss = registro<Css>({
  regras: inteiro(100_000),
  ilegiveis: ou(0, inteiro(1_000)),
  mediaQueries: lista(largura, 40),
  autoFit: inteiro(10_000),
  clamp: inteiro(10_000),
  transitionAll: inteiro(10_000),
  outlineNone: inteiro(10_000),
  focoVisivel: inteiro(10_000),
  cemVw: inteiro(10_000),
  textoComGradiente: inteiro(10_000),
  cores: distintos(cor, 40),
  fontes: distintos(valor => textoLimpo(40)(valor).toLowerCase(), 12),
})

const lerMovel = registro<Largura>({
  larguraJanela: largura,
  scrollWidth: numero(1_000_000),
  vazamentos: distintos(textoLimpo(), 20),
  alvos: lista(lerAlvo, 200),
})

const profundidade = registro({
  sombras: ou(0, inteiro(5_000)),
  blur: ou(0, inteiro(5_000)),
  camadasZ: ou(0, inteiro(200)),
  fotos: ou(0, inteiro(5_000)),
})

/** The desktop run's record, with the phone run's in `movel`; nothing when a part is missing. */
export const normalizar = registro<MedidasDaPagina>({
  url: textoLimpo(200),
  larguraJanela: largura,
  estrutura: lerEstrutura,
  grades: lista(lerGrade, 60),
  caixas: lista(lerCaixa, 60),
  imagens: lista(lerImagem, 200),
  textos: lista(lerTexto, 200),
  css: lerCss,
  emojisComoIcone: inteiro(5_000),
  profundidade: ou({ sombras: 0, blur: 0, camadasZ: 0, fotos: 0 }, profundidade),
  movel: lerMovel,
})
