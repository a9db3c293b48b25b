// The review of a running site measures only what a number proves. The page belongs to the person and was written by
// the agent, so it's measured from a script world of its own, and nothing it sends back is taken unread.
import { booleano, cor, distintos, inteiro, lista, medida, numero, ou, registro, texto } from './leitores'
import type { Alvo, Caixa, Css, Estrutura, Grade, Imagem, Largura, MedidasDaPagina, Texto } from './tipos'

/** Evaluates to what the page gives at the window's present size. */
export { default as SCRIPT_QUALIDADE } from './pagina/medir.ts?script'
export type { MedidasDaPagina } from './tipos'

const estrutura = registro<Estrutura>({
  header: inteiro(50),
  nav: inteiro(50),
  main: inteiro(50),
  footer: inteiro(50),
  h1: inteiro(200),
  secoes: inteiro(200),
  niveisPulados: inteiro(200),
  viewport: booleano,
  lang: texto(12),
})

const grade = registro<Grade>({
  seletor: texto(),
  colunas: inteiro(60),
  itens: inteiro(2_000),
  spansExtras: inteiro(2_000),
  fioDeCabelo: booleano,
  autoAjuste: ou(false, booleano),
})

const caixa = registro<Caixa>({
  seletor: texto(),
  largura: numero(20_000),
  altura: numero(20_000),
  fundo: ou('', cor),
  filhosVisiveis: inteiro(2_000),
  caracteres: inteiro(100_000),
  temSujeito: booleano,
  maiorTexto: ou(0, numero(400)),
  alturaOcupada: ou(0, numero(20_000)),
})

const imagem = registro<Imagem>({
  seletor: texto(),
  src: texto(120),
  temAlt: booleano,
  carregou: booleano,
})

const textoMedido = registro<Texto>({
  seletor: texto(),
  razao: numero(21),
  tamanho: numero(400),
  negrito: booleano,
})

const alvo = registro<Alvo>({
  seletor: texto(),
  largura: numero(10_000),
  altura: numero(10_000),
  noMeioDoTexto: booleano,
})

const css = registro<Css>({
  regras: inteiro(100_000),
  ilegiveis: ou(0, inteiro(1_000)),
  mediaQueries: lista(40, medida),
  autoFit: inteiro(10_000),
  clamp: inteiro(10_000),
  transitionAll: inteiro(10_000),
  outlineNone: inteiro(10_000),
  focoVisivel: inteiro(10_000),
  cemVw: inteiro(10_000),
  textoComGradiente: inteiro(10_000),
  cores: distintos(40, cor),
  fontes: distintos(12, valor => texto(40)(valor)?.toLowerCase()),
})

const movel = registro<Largura>({
  larguraJanela: medida,
  scrollWidth: numero(1_000_000),
  vazamentos: distintos(20, texto()),
  alvos: lista(200, alvo),
})

const profundidade = registro({
  sombras: ou(0, inteiro(5_000)),
  blur: ou(0, inteiro(5_000)),
  camadasZ: ou(0, inteiro(200)),
  fotos: ou(0, inteiro(5_000)),
})

/** The desktop run's record, with the phone run's in `movel`; nothing when a part is missing. */
export const normalizar = registro<MedidasDaPagina>({
  url: texto(200),
  larguraJanela: medida,
  estrutura,
  grades: lista(60, grade),
  caixas: lista(60, caixa),
  imagens: lista(200, imagem),
  textos: lista(200, textoMedido),
  css,
  emojisComoIcone: inteiro(5_000),
  profundidade: ou({ sombras: 0, blur: 0, camadasZ: 0, fotos: 0 }, profundidade),
  movel,
})
