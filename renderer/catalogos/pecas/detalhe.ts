// What is said of a piece where it's shown large, and how large that is.
import { LICENCAS } from '../../../shared/licencas'
import type { CartaoDeBloco } from '../../../shared/registros/biblioteca'
import type { PecaDaGaleria } from '../../../shared/registros/pecas'

export interface Detalhe extends Omit<CartaoDeBloco, 'tipo' | 'secao'> {
  tipo: string
  /** Written for Mivo, not by a stranger. */
  daCasa: boolean
}

/**
 * The licence alone decides, whatever autor says.
 */
export const ehDaCasa = ({ licenca }: Pick<PecaDaGaleria, 'licenca'>) => licenca === LICENCAS.propria.id

export function comoAsset(peca: PecaDaGaleria): Detalhe {
  const { id, nome, tipo, tags, autor, fonte, markup, css } = peca
  const daCasa = ehDaCasa(peca)
  const licenca = daCasa
    ? { licenca: LICENCAS.propria.nome, licencaNota: LICENCAS.propria.nota }
    : {
        licenca: peca.licenca.toUpperCase(),
        licencaNota: `peça de ${autor}, publicada no Uiverse sob MIT. uso comercial liberado — mantenha o aviso de autoria junto do código.`,
      }
  return { id, nome, tipo, tags, fonte, markup, css, daCasa, ...licenca, livreParaCliente: true }
}

/**
 * Added once to each dimension, as a total and not per side.
 */
const FOLGA = 64

/**
 * Rounds up, adds the room, then applies the limits: a height of 300 gives 364 and is raised to
 * 440, a width of 2000 gives 2064 and is cut to 1600. Zero, negative, NaN and infinite sizes give
 * the minimum, so the stage always has a usable size.
 */
const medidaDoPalco = (min: number, max: number) => (natural: number) =>
  natural > 0 && Number.isFinite(natural) ? Math.min(Math.max(Math.ceil(natural) + FOLGA, min), max) : min

export const larguraDoPalco = medidaDoPalco(380, 1600)
export const alturaDoPalco = medidaDoPalco(440, 1200)
