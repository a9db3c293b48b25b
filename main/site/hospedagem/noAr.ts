// What lies in the folders at hosts that Mivo has sent sites to. All sites share this list: one that is sent where another one
// lay takes its place here too, and so the other one's next upload doesn't replace it unasked.
import { posix } from 'node:path'
import { aoMenos, ou, texto, uteis } from '../../../shared/leitores'
import type { AlvoDeEnvio } from '../../../shared/registros/hospedagem'
import { emDados } from '../../base/disco/dados'
import { Arquivo, json } from '../../base/disco/disco'
import { nomeDoHost, pastaDoAlvo } from './ftp'

interface NoAr {
  lugar: string
  /** The working copy of the site that may replace what is there. */
  site: string
  /** The release that visitors see; empty when they may see something else. */
  release: string
  /** What Mivo has put there; empty as long as all that lies there may go. */
  arquivos: string[]
}

const lerLugar = aoMenos<NoAr>({ lugar: texto, site: texto, release: texto, arquivos: ou([], uteis(texto)) })

const arquivo = () => new Arquivo(emDados('noAr'), json(ou([], uteis(lerLugar))))

/** Names a folder at a host, the same for all ways of writing the target. */
export const lugarDe = (alvo: AlvoDeEnvio): string =>
  [nomeDoHost(alvo).toLowerCase(), alvo.user, posix.resolve('/', pastaDoAlvo(alvo))].join('\n')

/** Answers what is known of a target's folder. */
export async function lerNoAr(): Promise<(alvo: AlvoDeEnvio) => NoAr | undefined> {
  const lugares = await arquivo().ler()
  return alvo => lugares.find(({ lugar }) => lugar === lugarDe(alvo))
}

export async function anotarNoAr(alvo: AlvoDeEnvio, agora: Omit<NoAr, 'lugar'>): Promise<void> {
  const lugar = lugarDe(alvo)
  await arquivo().mudar(lugares => [...lugares.filter(outro => outro.lugar !== lugar), { ...agora, lugar }])
}
