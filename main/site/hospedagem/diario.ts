// The journal of uploads under way. What still stands here after the application has ended was cut off.
import { join } from 'node:path'
import { TargetIdSchema } from '../../../shared/esquemas/base'
import { aoMenos, ou, texto, um, uteis } from '../../../shared/leitores'
import type { EnvioInterrompido } from '../../../shared/registros/hospedagem'
import { Arquivo, json } from '../../base/disco/disco'
import { releasesDir } from './releases'

interface EnvioAberto extends EnvioInterrompido {
  /** The target's id. */
  alvo: string
}

const lerEnvio = aoMenos<EnvioAberto>({
  alvo: TargetIdSchema,
  quando: texto,
  noAr: um('anterior', 'incompleto'),
})

const diario = (realRoot: string) =>
  new Arquivo(join(releasesDir(realRoot), 'envios.json'), json(ou([], uteis(lerEnvio)), { fim: '\n' }))

export const enviosAbertos = (realRoot: string): Promise<EnvioAberto[]> => diario(realRoot).ler()

const menos = (envios: readonly EnvioAberto[], alvo: string) => envios.filter(envio => envio.alvo !== alvo)

export const anotarEnvio = (realRoot: string, alvo: string, noAr: EnvioInterrompido['noAr']) =>
  diario(realRoot).mudar(envios => [...menos(envios, alvo), { alvo, quando: new Date().toISOString(), noAr }])

export const encerrarEnvio = (realRoot: string, alvo: string) =>
  diario(realRoot).mudar(envios => menos(envios, alvo))
