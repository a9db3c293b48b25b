/*
 * Sorts the measured texts by contrast into two groups and yields at most one finding for each:
 * texts hardly visible, with a ratio under 2, and texts under the floor for their size. The groups
 * don't overlap, so no text is counted twice. Each finding gives the size of its group and quotes
 * the text with the lowest ratio.
 */
import type { MedidasDaPagina, Texto } from '../tipos'
import { type AchadoDaRevisao, achado, entreEles, onde, pior, pl } from './achado'

const CONTRASTE_MINIMO = 4.5
const CONTRASTE_MINIMO_GRANDE = 3
const GRANDE_PX = 24
const GRANDE_NEGRITO_PX = 18.66
const CONTRASTE_INVISIVEL = 2

/**
 * Large text needs less: 20px in bold gets the floor of 3, while 20px in normal weight keeps 4.5.
 */
function pisoDe({ tamanho, negrito }: Texto): number {
  const grande = tamanho >= GRANDE_PX || (negrito && tamanho >= GRANDE_NEGRITO_PX)
  return grande ? CONTRASTE_MINIMO_GRANDE : CONTRASTE_MINIMO
}

/** Cut, not rounded: 4.47 isn't the 4.5 that it fails to reach. */
const escrita = (razao: number) => `${(Math.floor(razao * 10) / 10).toFixed(1)}:1`

const razaoDe = ({ razao }: Texto) => razao

export function* contraste({ textos }: MedidasDaPagina): Iterable<AchadoDaRevisao> {
  // A ratio of 0 falls in neither group, as real contrast starts at 1.
  const invisiveis = textos.filter(({ razao }) => razao > 0 && razao < CONTRASTE_INVISIVEL)
  const fracos = textos.filter(texto => texto.razao >= CONTRASTE_INVISIVEL && texto.razao < pisoDe(texto))

  if (invisiveis.length) {
    const { razao, seletor } = pior(invisiveis, razaoDe)
    yield achado(
      'contraste-invisivel',
      'erro',
      `${pl(invisiveis.length, 'texto quase não se vê', 'textos quase não se veem')} sobre o fundo; o pior tem contraste de ${escrita(razao)}, em ${onde(seletor)}.`,
      'Confira a cor que chega à tela, não a que está escrita: quase sempre a regra do contêiner vence a do componente (nav.principal a tem especificidade (0,1,2) e passa por cima de .btn, que tem (0,1,0); use nav.principal a:not(.btn)).',
    )
  }
  if (fracos.length) {
    // The lowest ratio wins, whatever the floor: 2.8 in large text comes before 3.1 in small.
    // `pior` can't take an empty list, hence the check on length.
    const { razao, seletor, tamanho } = pior(fracos, razaoDe)
    yield achado(
      'contraste-baixo',
      'erro',
      `${pl(fracos.length, 'texto está', 'textos estão')} abaixo do contraste mínimo de 4.5:1; o pior tem ${escrita(razao)}, em ${onde(seletor)} de ${Math.round(tamanho)}px${entreEles(fracos.map(texto => texto.seletor))}.`,
      'Escureça a tinta desses textos (ou, quando o texto é claro, o fundo dele) até 4.5:1 (a partir de 24px, ou de 19px em negrito, bastam 3:1); uma terceira tinta que não chega a isso é cor de linha (--linha) e não leva texto.',
    )
  }
}
