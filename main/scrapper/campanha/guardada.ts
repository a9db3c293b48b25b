// The one campaign that there is, in its file.
import { mapa, uteis } from '../../../shared/leitores'
import { emDados } from '../../base/disco/dados'
import { Arquivo, json } from '../../base/disco/disco'
import type { Campanha } from './campanha'

export type Guardada = Pick<Arquivo<Campanha | null>, 'mudar'>

function lerCampanha(lido: unknown): Campanha | null {
  if (lido === null) return null
  const campanha = mapa(lido)
  // What is no campaign may still tell who was written to, so it is put aside before one takes its place.
  if (typeof campanha?.id !== 'string' || !Array.isArray(campanha.alvos))
    throw new Error('devia ser uma campanha')
  const { dias, feitos } = campanha
  return { ...campanha, dias: mapa(dias) ?? {}, feitos: uteis(mapa)(feitos) ?? [] } as unknown as Campanha
}

export const guardada = (): Guardada =>
  new Arquivo<Campanha | null>(emDados('campanha'), json(lerCampanha, { recuo: 0 }))
