import { pl } from '../../../../shared/formatos'
import type { MedidasDaPagina, Texto } from '../tipos'
import { type AchadoDaRevisao, achado, onde, porNome } from './achado'

const CONTRASTE_MINIMO = 4.5
const CONTRASTE_MINIMO_GRANDE = 3
const GRANDE_PX = 24
const GRANDE_NEGRITO_PX = 18.66
const CONTRASTE_INVISIVEL = 2
const MAX_NOMES = 8

function pisoDe({ tamanho, negrito }: Texto): number {
  const grande = tamanho >= GRANDE_PX || (negrito && tamanho >= GRANDE_NEGRITO_PX)
  return grande ? CONTRASTE_MINIMO_GRANDE : CONTRASTE_MINIMO
}

/** The ratio as it's told, so that nobody is sent to mend what no eye can see: 4.47 is 4.5. */
const emDecimos = (razao: number) => Math.round(razao * 10) / 10

/** One of those that share a class is told by its words, as the others of that class may be right. */
const comPalavras = ([{ seletor, comeco }, ...iguais]: [Texto, ...Texto[]]) =>
  onde(seletor) + (comeco && ` "${comeco}"`) + (iguais.length ? ` e mais ${iguais.length}` : '')

/** The worst text, and then the others by name: one that is left out here is another turn of the agent. */
function quais(textos: readonly Texto[]): string {
  const { razao, tamanho } = textos[0]!
  const [primeiro, ...outros] = porNome(textos).map(comPalavras)
  const alem = outros.length > MAX_NOMES ? ` e outros ${outros.length - MAX_NOMES} tipos` : ''
  return (
    `${textos.length > 1 ? 'o pior ' : ''}tem contraste de ${emDecimos(razao).toFixed(1)}:1 em letra de ${Math.round(tamanho)}px: ${primeiro}` +
    (outros.length ? `; também ${outros.slice(0, MAX_NOMES).join(', ')}${alem}` : '')
  )
}

export function* contraste({ textos }: MedidasDaPagina): Iterable<AchadoDaRevisao> {
  const invisiveis = textos.filter(({ razao }) => razao > 0 && razao < CONTRASTE_INVISIVEL)
  const fracos = textos.filter(
    texto => texto.razao >= CONTRASTE_INVISIVEL && emDecimos(texto.razao) < pisoDe(texto),
  )

  if (invisiveis.length)
    yield achado(
      'contraste-invisivel',
      'erro',
      `${pl(invisiveis.length, 'texto mal se distingue', 'textos mal se distinguem')} do fundo; ${quais(invisiveis)}.`,
      'Mude a cor do texto ou a do fundo até 4.5:1 (numa foto, com um véu escuro entre ela e o texto); se no CSS ela já é outra, uma regra mais forte está vencendo (por exemplo, nav.principal a passa por cima de .btn: use nav.principal a:not(.btn)).',
    )
  if (fracos.length)
    yield achado(
      'contraste-baixo',
      'erro',
      `${pl(fracos.length, 'texto está', 'textos estão')} abaixo do contraste mínimo de 4.5:1; ${quais(fracos)}.`,
      'Escureça o texto que está em fundo claro e clareie o que está em fundo escuro até 4.5:1 (a partir de 24px, ou de 19px em negrito, bastam 3:1); se ele já é branco, escureça o fundo (numa foto, com um véu escuro entre ela e o texto); a cor de --linha não leva texto.',
    )
}
