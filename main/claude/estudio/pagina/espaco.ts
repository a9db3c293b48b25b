// How much room a page leaves around its contents. Its bands mostly touch each other, and what one sees between them is inside.
import { casa, estilo } from '../../../aplicativo/vistas/pagina/leitura'
import { temLetras } from './aparencia'
import { dentroDe } from './arvore'
import { type Caixa, caixa } from './caixa'

const MARGEM = 40
/** Narrower contents are a card, or a few words. */
const MIOLO_MINIMO = 280
/** The last letters of a line end a little earlier. */
const FOLGA = 40

/** Pictures and fields. One that lies over something else may be there for its looks alone. */
const ehMidia = (elemento: Element) =>
  casa(elemento, 'img, video, iframe, input, textarea') && estilo(elemento).position !== 'absolute'

/** Where the words and pictures of a band are, without what goes from edge to edge. */
function conteudo(faixa: Element): Pick<Caixa, 'left' | 'right' | 'top' | 'bottom'> | undefined {
  const caixas = dentroDe(faixa)
    .filter(elemento => temLetras(elemento) || ehMidia(elemento))
    .map(caixa)
    .filter(({ left, right, width }) => width < innerWidth - MARGEM && left >= 0 && right <= innerWidth)
  if (!caixas.length) return undefined
  return {
    left: Math.min(...caixas.map(({ left }) => left)),
    right: Math.max(...caixas.map(({ right }) => right)),
    top: Math.min(...caixas.map(({ top }) => top)),
    bottom: Math.max(...caixas.map(({ bottom }) => bottom)),
  }
}

export function espaco(faixas: readonly Element[]) {
  const conteudos = faixas
    .filter(faixa => !casa(faixa, 'nav'))
    .map(conteudo)
    .filter(lugar => lugar !== undefined)
  const larguras = conteudos
    .map(({ left, right }) => Math.round(right - left))
    .filter(largura => largura >= MIOLO_MINIMO)
    .sort((a, b) => b - a)
  const respiros = conteudos.slice(1).map(({ top }, i) => Math.round(top - conteudos[i]!.bottom))
  return {
    // One band may go further than the others.
    larguraDoMiolo: larguras.find((largura, i) => largura - (larguras[i + 1] ?? 0) < FOLGA) ?? 0,
    respiros: respiros.filter(respiro => respiro > 0 && respiro < 2_000).slice(0, 8),
  }
}
