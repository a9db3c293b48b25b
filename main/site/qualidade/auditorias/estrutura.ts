/*
 * Checks the skeleton of the page from the counts and flags in medidas.estrutura: navigation, main
 * title, viewport, main landmark, language and the order of titles. Each subject is judged apart
 * from the others, and within one subject an else keeps two findings from contradicting each
 * other. Nothing here depends on how the page looks.
 */
import { pl } from '../../../../shared/formatos'
import type { MedidasDaPagina } from '../tipos'
import { type AchadoDaRevisao, achado } from './achado'

/**
 * A header without a menu is tolerated up to two sections, while having neither is already an
 * error at two.
 */
const SECOES_QUE_PEDEM_NAV = 3
/** A single section, such as a page that only announces the site, has nowhere to go. */
const SECOES_QUE_PEDEM_CABECALHO = 2

export function* estruturaDaPagina({ estrutura }: MedidasDaPagina): Iterable<AchadoDaRevisao> {
  const { header, nav, main, h1, secoes, niveisPulados, viewport, lang } = estrutura

  // With two sections, no header and no nav gives the error, and a header alone gives nothing;
  // with three, the header alone gives the warning. A nav by itself satisfies both checks.
  if (header === 0 && nav === 0 && secoes >= SECOES_QUE_PEDEM_CABECALHO)
    yield achado(
      'sem-cabecalho',
      'erro',
      `O site não tem cabeçalho (<header>) nem menu (<nav>): são ${secoes} seções e nenhum jeito de navegar entre elas.`,
      'Crie um <header> com a marca à esquerda e os links das seções à direita; no celular, um botão abre o painel do menu, que fora da media query começa escondido (display: none).',
    )
  else if (header > 0 && nav === 0 && secoes >= SECOES_QUE_PEDEM_NAV)
    yield achado(
      'nav-sem-links',
      'aviso',
      `O cabeçalho existe, mas sem menu: são ${secoes} seções e nenhum atalho até elas.`,
      'Ponha no cabeçalho um <nav> com um link para cada seção (por exemplo #servicos, #precos e #contato).',
    )

  if (h1 === 0)
    yield achado(
      'h1-ausente',
      'erro',
      'A página não tem título principal (h1), então nem os leitores de tela nem o Google sabem do que ela trata.',
      'Faça do título da abertura o único <h1> da página, com o termo principal do negócio nele.',
    )
  else if (h1 > 1)
    yield achado(
      'h1-repetido',
      'erro',
      `A página tem ${h1} títulos principais (h1), e o certo é exatamente um.`,
      'Mantenha como <h1> o título da abertura e passe os outros para <h2>; o tamanho da letra vem da classe da escala de texto, não do nível do título.',
    )

  // auditarSemVer picks its findings by id, and this id and sem-lang are in its list: renamed here
  // alone, they'd silently drop out of that report.
  if (!viewport)
    yield achado(
      'sem-viewport',
      'erro',
      'A página não declara a viewport, então o celular a desenha com 980px de largura e encolhe tudo.',
      'Acrescente ao <head> <meta name="viewport" content="width=device-width, initial-scale=1">; sem ela nenhuma media query vale no celular.',
    )

  if (main === 0)
    yield achado(
      'sem-main',
      'aviso',
      'A página não marca onde começa o conteúdo (<main>), e quem usa leitor de tela não consegue pular direto até ele.',
      'Envolva tudo o que fica entre o cabeçalho e o rodapé em um único <main>.',
    )
  else if (main > 1)
    yield achado(
      'main-repetido',
      'aviso',
      `A página tem ${main} elementos <main>, e o certo é um.`,
      'Mantenha um <main> e troque os outros por <section>.',
    )

  // An empty lang counts as absent, since it names no language.
  if (!lang)
    yield achado(
      'sem-lang',
      'aviso',
      'A página não diz em que idioma está escrita (o <html> não tem lang).',
      'Ponha lang="pt-BR" no <html>, para que os leitores de tela falem português.',
    )

  // The count is of places, not of levels: the message tells how often the order breaks, and the
  // h2 to h4 in it is a fixed example.
  if (niveisPulados > 0)
    yield achado(
      'nivel-pulado',
      'aviso',
      `A ordem dos títulos pula um nível em ${pl(niveisPulados, 'lugar', 'lugares')} (de h2 direto para h4, por exemplo).`,
      'Desça um nível de cada vez; para mudar só o tamanho da letra, use a classe da escala de texto e não o número do título.',
    )
}
