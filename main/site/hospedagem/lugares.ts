// The folders at hosts that Mivo has sent sites to, and what lies in each. All sites share this list: one that is sent where
// another one lay takes its place here too, and so the other one's next upload doesn't replace it unasked.
import { posix } from 'node:path'
import { aoMenos, lista, numero, opcional, ou, texto, uteis } from '../../../shared/leitores'
import type { AlvoDeEnvio } from '../../../shared/registros/hospedagem'
import { emDados } from '../../base/disco/dados'
import { Arquivo, json } from '../../base/disco/disco'
import { nomeDoHost, pastaDoAlvo } from './ftp'

/** A file as Mivo has sent it. */
export interface Enviado {
  rel: string
  tamanho: number
  /** Tells it from others of its name; empty where one of these may lie there as well. */
  resumo: string
  /** When it was changed last, by the host's clock. Not every host tells. */
  hora?: number
}

interface Lugar {
  lugar: string
  /** The working copy of the site that may replace what is there. */
  site: string
  /** The release that visitors see; empty when they may see something else. */
  release: string
  /** What Mivo has put there, or has yet to take away; empty as long as all that lies there may go. */
  arquivos: readonly Enviado[]
}

const lerEnviado = aoMenos<Enviado>({
  rel: texto,
  tamanho: numero(),
  resumo: texto,
  hora: opcional(numero()),
})
const lerLugar = aoMenos<Lugar>({
  lugar: texto,
  site: texto,
  release: texto,
  arquivos: lista(lerEnviado, 0, Number.POSITIVE_INFINITY),
})

const FORMATO = json(ou([], uteis(lerLugar)), { chave: 'lugar' })

/** By an older list, files that have changed since would count as sent. */
const arquivo = () => new Arquivo(emDados('lugaresNosHosts'), FORMATO, { copiaAnterior: false })

/** Names a folder at a host, the same for all ways of writing the target. */
export const lugarDe = (alvo: AlvoDeEnvio): string =>
  [nomeDoHost(alvo).toLowerCase(), alvo.user, posix.resolve('/', pastaDoAlvo(alvo))].join('\n')

export async function lerLugares() {
  const lugares = await arquivo().ler()
  return {
    /** What is known of a target's folder. */
    em: (alvo: AlvoDeEnvio): Lugar | undefined => lugares.find(({ lugar }) => lugar === lugarDe(alvo)),
    /** Names what in a target's folder holds other sites that Mivo has sent. */
    dentroDe(alvo: AlvoDeEnvio): string[] {
      const comeco = lugarDe(alvo).replace(/\/?$/, '/')
      const dentro = lugares.filter(({ lugar }) => lugar !== comeco && lugar.startsWith(comeco))
      return dentro.map(({ lugar }) => lugar.slice(comeco.length).split('/')[0]!)
    },
  }
}

export async function anotarLugar(alvo: AlvoDeEnvio, agora: Omit<Lugar, 'lugar'>): Promise<void> {
  const lugar = lugarDe(alvo)
  await arquivo().mudar(lugares => [...lugares.filter(outro => outro.lugar !== lugar), { ...agora, lugar }])
}
