// The review of a running site measures only what a number proves. The page belongs to the person and was written by
// the agent, so it's measured from a script world of its own, and nothing it sends back is taken unread.
import {
  aoMenos,
  cor,
  distintos,
  inteiroAparado,
  type Leitor,
  logico,
  numeroAparado,
  ou,
  textoLimpo,
  uteis,
} from '../../../shared/leitores'
import type { Alvo, Caixa, Css, Estrutura, Grade, Imagem, Largura, MedidasDaPagina, Texto } from './tipos'

/** Evaluates to the hosts without which the page doesn't look as its visitors see it. */
export { default as SCRIPT_ESTILOS } from './pagina/estilos.ts?script'
/** Evaluates to what the page gives at the window's present size. */
export { default as SCRIPT_QUALIDADE } from './pagina/medir.ts?script'
export type { MedidasDaPagina } from './tipos'

/** The width of a window that exists, or of one that a rule is about. */
const largura: Leitor<number> = valor => numeroAparado(10_000)(valor) || undefined

const lerEstrutura = aoMenos<Estrutura>({
  header: inteiroAparado(50),
  nav: inteiroAparado(50),
  main: inteiroAparado(50),
  footer: inteiroAparado(50),
  h1: inteiroAparado(200),
  secoes: inteiroAparado(200),
  niveisPulados: inteiroAparado(200),
  viewport: logico,
  lang: textoLimpo(12),
})

const lerGrade = aoMenos<Grade>({
  seletor: textoLimpo(),
  colunas: inteiroAparado(60),
  itens: inteiroAparado(2_000),
  spansExtras: inteiroAparado(2_000),
  fioDeCabelo: logico,
  autoAjuste: ou(false, logico),
})

const lerCaixa = aoMenos<Caixa>({
  seletor: textoLimpo(),
  largura: numeroAparado(20_000),
  altura: numeroAparado(20_000),
  fundo: ou('', cor),
  filhosVisiveis: inteiroAparado(2_000),
  caracteres: inteiroAparado(100_000),
  temSujeito: logico,
  maiorTexto: ou(0, numeroAparado(400)),
  alturaOcupada: ou(0, numeroAparado(20_000)),
})

const lerImagem = aoMenos<Imagem>({
  seletor: textoLimpo(),
  src: textoLimpo(120),
  temAlt: logico,
  carregou: logico,
})

const lerTexto = aoMenos<Texto>({
  seletor: textoLimpo(),
  comeco: textoLimpo(30),
  razao: numeroAparado(21),
  tamanho: numeroAparado(400),
  negrito: logico,
})

const lerAlvo = aoMenos<Alvo>({
  seletor: textoLimpo(),
  largura: numeroAparado(10_000),
  altura: numeroAparado(10_000),
  noMeioDoTexto: logico,
})

const lerCss = aoMenos<Css>({
  regras: inteiroAparado(100_000),
  ilegiveis: ou(0, inteiroAparado(1_000)),
  mediaQueries: uteis(largura, 40),
  autoFit: inteiroAparado(10_000),
  clamp: inteiroAparado(10_000),
  transitionAll: inteiroAparado(10_000),
  outlineNone: inteiroAparado(10_000),
  focoVisivel: inteiroAparado(10_000),
  cemVw: inteiroAparado(10_000),
  textoComGradiente: inteiroAparado(10_000),
  cores: distintos(cor, 40),
  fontes: distintos(valor => textoLimpo(40)(valor).toLowerCase(), 12),
})

const lerMovel = aoMenos<Largura>({
  larguraJanela: largura,
  scrollWidth: numeroAparado(1_000_000),
  vazamentos: distintos(textoLimpo(), 20),
  alvos: uteis(lerAlvo, 200),
})

const profundidade = aoMenos({
  sombras: ou(0, inteiroAparado(5_000)),
  blur: ou(0, inteiroAparado(5_000)),
  camadasZ: ou(0, inteiroAparado(200)),
  fotos: ou(0, inteiroAparado(5_000)),
})

export const lerHosts = distintos(textoLimpo(), 3)

/** The desktop run's record, with the phone run's in `movel`; nothing when a part is missing. */
export const normalizar = aoMenos<MedidasDaPagina>({
  url: textoLimpo(200),
  larguraJanela: largura,
  estrutura: lerEstrutura,
  grades: uteis(lerGrade, 60),
  caixas: uteis(lerCaixa, 60),
  imagens: uteis(lerImagem, 200),
  textos: uteis(lerTexto, 200),
  css: lerCss,
  emojisComoIcone: inteiroAparado(5_000),
  profundidade: ou({ sombras: 0, blur: 0, camadasZ: 0, fotos: 0 }, profundidade),
  movel: lerMovel,
})
