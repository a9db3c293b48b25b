/*
 * Compares the colours, fonts and counts measured of a page with fixed lists and limits, and
 * yields a finding for each mark that it meets. The checks don't exclude one another, so one page
 * may bring several findings, in the order written here; auditar then puts the errors first.
 * Nothing is kept between calls. The test for sideways scroll is borrowed from the phone audit, so
 * that the same 100vw isn't told twice.
 */
import { pl } from '../../../../shared/formatos'
import type { MedidasDaPagina } from '../tipos'
import { type AchadoDaRevisao, achado } from './achado'
import { rolaDeLado } from './celular'

/**
 * The comparison is by exact string, so a colour counts only if css.cores holds it in this form:
 * lower case, six digits, with the hash.
 */
const AZUL_DE_FRAMEWORK = ['#007bff', '#3b82f6', '#2563eb', '#0d6efd']
const ROXO_DE_IA = ['#667eea', '#764ba2']
const CINZA_PURO = ['#333333', '#666666', '#999999', '#dddddd']
const FONTES_DE_IA = ['inter', 'poppins', 'montserrat']

/**
 * It walks the forbidden list and not the page's, so a colour is named once and in the list's
 * order: used as #2563eb, #007bff, #2563eb, it gives #007bff, #2563eb.
 */
const proibidasUsadas = (proibidas: readonly string[], usadas: readonly string[]) =>
  proibidas.filter(uma => usadas.includes(uma))

/** The marks by which a visitor recognises a page that nobody designed. */
export function* caraDeIa(medidas: MedidasDaPagina): Iterable<AchadoDaRevisao> {
  const { css, emojisComoIcone } = medidas
  const azuis = proibidasUsadas(AZUL_DE_FRAMEWORK, css.cores)
  const roxos = proibidasUsadas(ROXO_DE_IA, css.cores)
  const cinzas = proibidasUsadas(CINZA_PURO, css.cores)
  // Here the page's own list is filtered, so its order stays. The whole name must match: inter is
  // caught, inter tight isn't.
  const fontes = css.fontes.filter(fonte => FONTES_DE_IA.includes(fonte))

  if (azuis.length)
    yield achado(
      'azul-de-framework',
      'erro',
      `O site usa ${azuis.join(', ')}, o azul que os frameworks trazem de fábrica (sinal 10 da skill "sem-cara-de-ia").`,
      'Troque por uma cor que saia de um objeto do negócio (a casca da jabuticaba, o portão da oficina); se for azul, um azul próprio, como #1e3a5f.',
    )
  if (roxos.length)
    yield achado(
      'gradiente-de-ia',
      'aviso',
      `O site usa ${roxos.join(', ')}, o degradê azul-arroxeado que qualquer um reconhece como gerado.`,
      'Use um degradê de uma cor só, entre dois tons dela, com 10 a 20% de opacidade sobre o papel, ou nenhum.',
    )
  if (cinzas.length)
    yield achado(
      'cinza-puro',
      'aviso',
      `O site usa ${pl(cinzas.length, 'cinza puro', 'cinzas puros')}: ${cinzas.join(', ')}.`,
      'Use os neutros com temperatura da escala de cores do site (skill "design-tokens"), não o cinza matemático.',
    )
  if (fontes.length)
    yield achado(
      'fonte-de-ia',
      'aviso',
      `O site usa ${fontes.join(', ')}, a letra de quase todo site gerado (sinal 18 da skill "sem-cara-de-ia").`,
      'Dê aos títulos uma letra com a voz do negócio (skill "tipografia"), servida pelo próprio site; o texto pode ficar na do sistema (system-ui).',
    )
  if (emojisComoIcone > 0)
    yield achado(
      'emoji-como-icone',
      'aviso',
      `${pl(emojisComoIcone, 'emoji faz', 'emojis fazem')} papel de ícone.`,
      'Use ícones de linha em SVG, com traço de 1.5 a 2px e viewBox 24x24, todos da mesma família; ou um número; ou nada.',
    )
  if (css.textoComGradiente > 0)
    yield achado(
      'texto-com-gradiente',
      'aviso',
      `${pl(css.textoComGradiente, 'texto está pintado', 'textos estão pintados')} com degradê (background-clip: text).`,
      'Use no lugar uma cor lisa da paleta.',
    )
  if (css.transitionAll > 0)
    yield achado(
      'transition-all',
      'aviso',
      `${pl(css.transitionAll, 'elemento anima', 'elementos animam')} todas as propriedades de uma vez (transition: all).`,
      'Diga quais mudam: transition: transform .15s ease, box-shadow .15s ease, background-color .15s ease.',
    )
  // That no rule gives the outline back can be claimed only when css.ilegiveis is zero. One
  // :focus-visible is enough to silence it, however many rules remove the outline.
  if (css.outlineNone > 0 && css.focoVisivel === 0 && css.ilegiveis === 0)
    yield achado(
      'foco-removido',
      'erro',
      `${pl(css.outlineNone, 'regra tira', 'regras tiram')} o contorno de foco e nenhuma :focus-visible o devolve: quem navega pelo teclado não vê onde está.`,
      'Crie :focus-visible com outline de 2px solid na cor da marca e outline-offset de 2px em tudo o que recebe foco; anel de box-shadow não basta, porque some no modo de alto contraste.',
    )
  // A page that already scrolls sideways gets its 100vw advice inside the rolagem-horizontal
  // error. At 375px of window and 390px of page this stays silent; at 375px and 375px it warns.
  if (css.cemVw > 0 && !rolaDeLado(medidas))
    yield achado(
      'cem-vw',
      'aviso',
      `${pl(css.cemVw, 'regra usa', 'regras usam')} largura de 100vw.`,
      'Use 100%, com a faixa fora do bloco que limita a largura: 100vw conta a barra de rolagem e estoura a página assim que ela aparece.',
    )
}
