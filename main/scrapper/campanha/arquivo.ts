// The one campaign that there is, in its file.
import { mapa, uteis } from '../../../shared/leitores'
import { emDados } from '../../base/disco/dados'
import { Arquivo, json } from '../../base/disco/disco'
import type { Campanha } from './regras'

export type Guardada = Pick<Arquivo<Campanha | null>, 'mudar'>

function lerCampanha(lido: unknown): Campanha | null {
  if (lido === null) return null
  const campanha = mapa(lido)
  // A damaged file may still tell who was written to: this error has it put aside before a new one is
  // written.
  if (typeof campanha?.id !== 'string' || !Array.isArray(campanha.alvos))
    throw new Error('devia ser uma campanha')
  const { dias, feitos } = campanha
  return { ...campanha, dias: mapa(dias) ?? {}, feitos: uteis(mapa)(feitos) ?? [] } as unknown as Campanha
}

/** Who was written to last isn't in an older content, and would be written to again. */
export const guardada = (): Guardada =>
  new Arquivo<Campanha | null>(emDados('campanha'), json(lerCampanha, { recuo: 0 }), { copiaAnterior: false })
