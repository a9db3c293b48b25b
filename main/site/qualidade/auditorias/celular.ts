/*
 * Judges the page as measured at phone width: whether it scrolls sideways, whether touch targets
 * are cramped, and whether its layout has a means to change shape. The overflow is worked out in
 * one place, so the decision and the number in the message agree. That same test opens the first
 * finding, is one of two grounds for the last, and keeps the 100vw warning of caraDeIa silent.
 */
import { pl } from '../../../../shared/formatos'
import { TETO_ALVOS } from '../tetos'
import type { Alvo, MedidasDaPagina } from '../tipos'
import { type AchadoDaRevisao, achado, amostra, onde, porNome } from './achado'

/**
 * The slack itself still passes: in a window of 375px a page of 379px is fine and one of 380px
 * scrolls.
 */
const FOLGA_PX = 4
/** Two columns can be right on a phone too, such as a dish and its price. */
const COLUNAS_QUE_PEDEM_MUDANCA = 3

const transbordo = ({ movel }: MedidasDaPagina) => Math.round(movel.scrollWidth - movel.larguraJanela)

export const rolaDeLado = (medidas: MedidasDaPagina) => transbordo(medidas) > FOLGA_PX

const comTamanho = ({ seletor, largura, altura }: Alvo) => `${onde(seletor)} ${largura}x${altura}px`

export function* noCelular(medidas: MedidasDaPagina): Iterable<AchadoDaRevisao> {
  const { css, movel, grades } = medidas

  if (rolaDeLado(medidas)) {
    const culpados = movel.vazamentos.length ? `; passam da tela: ${amostra(movel.vazamentos)}` : ''
    // It begins with a space and ends with a semicolon because it's spliced into the middle of the
    // advice; empty, it leaves the sentence whole.
    const cemVw = css.cemVw ? ' 100% no lugar de 100vw;' : ''
    yield achado(
      'rolagem-horizontal',
      'erro',
      `No celular a página rola de lado: a janela tem ${movel.larguraJanela}px, a página ${movel.scrollWidth}px, e o visitante arrasta ${transbordo(medidas)}px para ler${culpados}.`,
      `Conforme o caso: width: 100% com max-width no lugar de largura fixa;${cemVw} min-width: 0 no item de flex ou grid; overflow-wrap: anywhere para palavra comprida ou, num título, letra menor com clamp(); flex-wrap: wrap na fila de itens; overflow-x: auto em volta da tabela; overflow: clip em volta de enfeite ou menu que fica fora da tela.`,
    )
  }

  // Links inside a sentence are left out, as they can't grow without breaking the line. The cap is
  // compared below with movel.alvos before this filter, since it's that list which may have been
  // cut short.
  const apertados = movel.alvos.filter(({ noMeioDoTexto }) => !noMeioDoTexto)
  if (apertados.length)
    yield achado(
      'alvo-pequeno',
      'erro',
      `No celular ${movel.alvos.length < TETO_ALVOS ? '' : 'pelo menos '}${pl(apertados.length, 'botão ou link é menor que 44x44px e fica colado em outro', 'botões e links são menores que 44x44px e ficam colados em outros')}, e o dedo aperta o errado: ${amostra(porNome(apertados).map(([um]) => comTamanho(um)))}.`,
      'Dê a cada um min-height e min-width de 44px (num link, com display: inline-flex, sem o qual elas não valem) ou mais espaço até o próximo.',
    )

  // A lack of media queries matters only where the layout shows a need for them: the page
  // overflows, or some grid keeps three or more columns on the phone.
  const temFormaFixa =
    rolaDeLado(medidas) || grades.some(({ colunas }) => colunas >= COLUNAS_QUE_PEDEM_MUDANCA)
  if (
    temFormaFixa &&
    css.regras > 0 &&
    css.ilegiveis === 0 &&
    css.mediaQueries.length + css.autoFit + css.clamp === 0
  )
    yield achado(
      'sem-media-query',
      'erro',
      `O site tem ${pl(css.regras, 'regra', 'regras')} de estilo e nenhuma media query de largura nem coluna com auto-fit ou clamp(): o desenho não tem como mudar de forma do celular para o computador.`,
      'Comece pelo estilo de 375px e cresça com min-width em 640, 900 e 1200px; onde der, use colunas repeat(auto-fit, minmax(280px, 1fr)) e clamp().',
    )
}
