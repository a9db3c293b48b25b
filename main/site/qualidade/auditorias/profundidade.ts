import { pl } from '../../../../shared/formatos'
import type { MedidasDaPagina } from '../tipos'
import { type AchadoDaRevisao, achado } from './achado'

/** Fewer painted blocks than these are no set of cards that could stand out. */
const SUPERFICIES_MINIMAS = 3
/** Lower blocks are buttons and the rows of a list. */
const ALTURA_DE_CARTAO = 80
/** A block that takes more of the window's width than this is a band of the page, and bands lie flat. */
const LARGURA_DE_FAIXA = 0.9

export function* paginaChapada({
  profundidade,
  estrutura,
  caixas,
  larguraJanela,
}: MedidasDaPagina): Iterable<AchadoDaRevisao> {
  const { sombras, blur, camadasZ, fotos } = profundidade
  const { secoes } = estrutura
  if (fotos > 0) return
  const superficies = caixas.filter(
    ({ largura, altura }) => altura >= ALTURA_DE_CARTAO && largura < larguraJanela * LARGURA_DE_FAIXA,
  ).length

  if (sombras + blur === 0 && superficies >= SUPERFICIES_MINIMAS)
    yield achado(
      'pagina-chapada',
      'erro',
      `A página está chapada: são ${pl(superficies, 'bloco', 'blocos')} e nenhuma sombra, então nada fica na frente de nada.`,
      'Use a escala de elevação do site, --elev-1 no cartão em repouso e --elev-2 quando o ponteiro passa por ele (skill "profundidade").',
    )
  // On a dark page shadows can't be seen, and frosted glass and glows do their work.
  else if (sombras > 0 && secoes >= 4 && sombras + blur < Math.min(secoes, superficies / 3))
    yield achado(
      'pouca-elevacao',
      'erro',
      `Quase tudo está no mesmo plano: ${pl(sombras, 'elemento com sombra', 'elementos com sombra')} em ${secoes} seções.`,
      'Dê elevação, sempre da mesma escala, a cada cartão, a cada botão preenchido e à barra fixa do topo (skill "profundidade").',
    )

  if (camadasZ <= 1 && secoes >= 3)
    yield achado(
      'sem-camadas',
      'aviso',
      `${camadasZ ? 'Quase nada' : 'Nada'} passa por cima de nada: ${pl(camadasZ, 'camada de z-index', 'camadas de z-index')} em ${secoes} seções.`,
      'Ponha em --z-fundo as camadas atrás da abertura e deixe um elemento atravessar a divisa entre duas seções (skill "profundidade").',
    )
}
