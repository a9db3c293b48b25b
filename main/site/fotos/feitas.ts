// Which photographs a site has ready, so that only new ones are converted: a folder may hold a thousand.
import { stat } from 'node:fs/promises'
import { join } from 'node:path'
import { aoMenos, lista, mapaDe, numero, ou, texto } from '../../../shared/leitores'
import { Arquivo, json } from '../../base/disco/disco'
import { essenciaisDaCopia } from '../projetos/pastas'

/** A file as it was at some time: another `versao` tells that it has changed. */
export interface NoDisco {
  bytes: number
  versao: string
}

/** The last of the times changes with the file even where another one of the same size and date takes its place. */
export const verNoDisco = (caminho: string): Promise<NoDisco | null> =>
  stat(caminho).then(
    ({ size, mtimeMs, ctimeMs }) => ({ bytes: size, versao: `${size} ${mtimeMs} ${ctimeMs}` }),
    () => null,
  )

export interface Feita {
  original: NoDisco
  /** How the names of its files begin. */
  base: string
  /** Of the original picture, upright. */
  largura: number
  altura: number
  placeholder: string
  /** From the narrowest to the widest. */
  gerados: (NoDisco & { largura: number; arquivo: string })[]
}

/** Those of one folder, by their names. */
type FeitasDaPasta = Record<string, Feita>

const noDisco = { bytes: numero(0), versao: texto }

const lerFeita = aoMenos<Feita>({
  original: aoMenos<NoDisco>(noDisco),
  base: texto,
  largura: numero(1),
  altura: numero(1),
  placeholder: texto,
  gerados: lista(aoMenos<Feita['gerados'][number]>({ ...noDisco, largura: numero(1), arquivo: texto }), 1, 9),
})

const QUALQUER = /^/
const FORMATO = json<Record<string, FeitasDaPasta>>(ou({}, mapaDe(QUALQUER, mapaDe(QUALQUER, lerFeita))), {
  recuo: 0,
})

const arquivo = (realRoot: string) => new Arquivo(join(essenciaisDaCopia(realRoot), 'fotos.json'), FORMATO)

export const feitasDe = async (realRoot: string, pasta: string): Promise<FeitasDaPasta> =>
  (await arquivo(realRoot).ler())[pasta] ?? {}

export const guardarFeitas = (realRoot: string, pasta: string, feitas: FeitasDaPasta) =>
  arquivo(realRoot).mudar(todas => ({ ...todas, [pasta]: feitas }))

/** Whether all that was made of a photograph is still there, as it was written. */
export async function estaInteira({ gerados }: Feita, saida: string): Promise<boolean> {
  const agora = await Promise.all(gerados.map(({ arquivo }) => verNoDisco(join(saida, arquivo))))
  return gerados.every(({ versao }, i) => versao === agora[i]?.versao)
}
