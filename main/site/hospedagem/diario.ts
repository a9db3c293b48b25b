// The journal of uploads under way. What still stands here after the application has ended was cut off.
import { join } from 'node:path'
import { TargetIdSchema } from '../../../shared/esquemas/base'
import { aoMenos, opcional, ou, texto, um, uteis } from '../../../shared/leitores'
import type { AlvoDeEnvio, EnvioInterrompido } from '../../../shared/registros/hospedagem'
import { Arquivo, json } from '../../base/disco/disco'
import { lugarDe } from './lugares'
import { releasesDir } from './releases'

interface EnvioAberto extends EnvioInterrompido {
  /** The target's id. */
  alvo: string
  /** Earlier versions didn't write it down. */
  lugar?: string
}

const lerEnvio = aoMenos<EnvioAberto>({
  alvo: TargetIdSchema,
  lugar: opcional(texto),
  quando: texto,
  noAr: um('anterior', 'incompleto'),
})

const diario = (realRoot: string) =>
  new Arquivo(
    join(releasesDir(realRoot), 'envios.json'),
    json(ou([], uteis(lerEnvio)), { fim: '\n', chave: 'lugar' }),
  )

/** Whether an upload went to the folder to which the target leads now: it may have been changed, or be another one. */
const mesmaPasta = ({ alvo, lugar }: EnvioAberto, agora: AlvoDeEnvio): boolean =>
  lugar === undefined ? alvo === agora.id : lugar === lugarDe(agora)

/** Answers the upload to a target's folder that hasn't come to its end. */
export async function lerDiario(realRoot: string): Promise<(alvo: AlvoDeEnvio) => EnvioAberto | undefined> {
  const envios = await diario(realRoot).ler()
  return alvo => envios.find(envio => mesmaPasta(envio, alvo))
}

const menos = (envios: readonly EnvioAberto[], alvo: AlvoDeEnvio) =>
  envios.filter(envio => !mesmaPasta(envio, alvo))

export const anotarEnvio = (realRoot: string, alvo: AlvoDeEnvio, noAr: EnvioInterrompido['noAr']) =>
  diario(realRoot).mudar(envios => [
    ...menos(envios, alvo),
    { alvo: alvo.id, lugar: lugarDe(alvo), quando: new Date().toISOString(), noAr },
  ])

export const encerrarEnvio = (realRoot: string, alvo: AlvoDeEnvio) =>
  diario(realRoot).mudar(envios => menos(envios, alvo))
