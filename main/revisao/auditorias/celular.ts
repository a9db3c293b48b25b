/*
 * Yields up to three findings from the phone run: sideways scrolling, touch targets that are too
 * small, and styles with no means of changing shape. The overflow in pixels decides the first and,
 * through `rolaDeLado`, helps to decide the third. Measures that give no cause for complaint yield
 * nothing.
 */
import type { MedidasDaPagina } from '../tipos'
import { type AchadoDaRevisao, achado, amostra, entreEles, onde, pior, pl } from './achado'

const ALVO_MINIMO = 44
const FOLGA_PX = 4
/** Two columns can be right on a phone too, such as a dish and its price. */
const COLUNAS_QUE_PEDEM_MUDANCA = 3

/**
 * Rounded before it's compared: 379.4 in a window of 375 gives 4, which `FOLGA_PX` still allows,
 * while 380 gives 5 and counts as scrolling.
 */
const transbordo = ({ movel }: MedidasDaPagina) => Math.round(movel.scrollWidth - movel.larguraJanela)

export const rolaDeLado = (medidas: MedidasDaPagina) => transbordo(medidas) > FOLGA_PX

export function* noCelular(medidas: MedidasDaPagina): Iterable<AchadoDaRevisao> {
  const { css, movel, grades } = medidas

  if (rolaDeLado(medidas)) {
    const culpados = movel.vazamentos.length ? `; passam da tela: ${amostra(movel.vazamentos)}` : ''
    const cemVw = css.cemVw
      ? `; e troque por 100% ${pl(css.cemVw, 'uso', 'usos')} de 100vw, que conta a barra de rolagem e estoura`
      : ''
    yield achado(
      'rolagem-horizontal',
      'erro',
      `No celular a página rola de lado: a janela tem ${movel.larguraJanela}px, a página ${movel.scrollWidth}px, e o visitante arrasta ${transbordo(medidas)}px para ler${culpados}.`,
      `Ponha min-width: 0 no item de flex ou grid que guarda o texto comprido (a causa mais comum) e troque largura fixa em px por max-width com width: 100%${cemVw}.`,
    )
  }

  // The smaller side decides, so 200x30 is too small and 44x44 passes. Targets in the middle of
  // text are left out.
  const pequenos = movel.alvos.filter(
    ({ noMeioDoTexto, largura, altura }) => !noMeioDoTexto && Math.min(largura, altura) < ALVO_MINIMO,
  )
  if (pequenos.length) {
    const menor = pior(pequenos, ({ largura, altura }) => Math.min(largura, altura))
    yield achado(
      'alvo-pequeno',
      'erro',
      `No celular ${pl(pequenos.length, 'botão ou link é menor', 'botões e links são menores')} que 44x44px e o dedo erra; o menor tem ${menor.largura}x${menor.altura}px, em ${onde(menor.seletor)}${entreEles(pequenos.map(({ seletor }) => seletor))}.`,
      'Dê a eles min-height: 44px e espaço dos lados tirado da escala; nos links do menu, espaço em cima e embaixo em vez de altura fixa.',
    )
  }

  // The lack of a media query matters where something points to a fixed layout: overflow, or a
  // grid that has three columns or more.
  const temFormaFixa =
    rolaDeLado(medidas) || grades.some(({ colunas }) => colunas >= COLUNAS_QUE_PEDEM_MUDANCA)
  // A sheet that couldn't be read may hold the media query, so a single one is enough to keep
  // silent.
  if (
    temFormaFixa &&
    css.regras > 0 &&
    css.ilegiveis === 0 &&
    css.mediaQueries.length + css.autoFit + css.clamp === 0
  )
    yield achado(
      'sem-media-query',
      'erro',
      `O site tem ${pl(css.regras, 'regra', 'regras')} de estilo e nenhuma media query de largura, auto-fit ou clamp(): o desenho não tem como mudar de forma do celular para o computador.`,
      'Comece pelo estilo de 375px e cresça com min-width em 640, 900 e 1200px; onde der, use colunas repeat(auto-fit, minmax(280px, 1fr)) e clamp().',
    )
}
