// Sends a site to the person's host, over FTP.
import { posix } from 'node:path'
import type { AlvoDeEnvio, EnvioInterrompido } from '../../../shared/registros/hospedagem'
import { trancado } from '../../base/disco/tranca'
import { enviosAbertos } from './diario'
import { nomeDoHost, pastaDoAlvo } from './ftp'
import { abrirRelease, comCopiaDoBuild, registrarRelease, releasesDir } from './releases'
import { anotarFalha, type Destino, type Envio, enviarPorFtp, falhar } from './transferencia'

export { type Destino, type Envio, testarFtp } from './transferencia'

/** The targets to which this run of the application is sending sites, by their working copy. */
const emCurso = new Map<string, AlvoDeEnvio>()

/** Names a folder at a host, the same for all ways of writing the target. */
const lugar = (alvo: AlvoDeEnvio) =>
  [nomeDoHost(alvo).toLowerCase(), alvo.user, posix.resolve('/', pastaDoAlvo(alvo))].join('\n')

const OCUPADO = { ok: false, erro: 'este site já está sendo enviado. espere terminar' } as const
const LUGAR_OCUPADO = {
  ok: false,
  erro: 'outro site está sendo enviado para esta mesma pasta. espere terminar',
} as const

/**
 * Two uploads of one site would get into each other's way, also when another Mivo makes one of them, and so would two sites in
 * one folder.
 */
async function sozinho(realRoot: string, { alvo }: Destino, passo: () => Promise<Envio>): Promise<Envio> {
  if (emCurso.has(realRoot)) return OCUPADO
  if ([...emCurso.values()].some(outro => lugar(outro) === lugar(alvo))) return LUGAR_OCUPADO
  emCurso.set(realRoot, alvo)
  try {
    return await trancado(releasesDir(realRoot), passo, async () => OCUPADO)
  } finally {
    emCurso.delete(realRoot)
  }
}

/** Sends what the last build has left, and keeps it as a release. */
export const enviarSite = (realRoot: string, destino: Destino): Promise<Envio> =>
  sozinho(realRoot, destino, async () => {
    try {
      return await comCopiaDoBuild(realRoot, async copia => {
        if (!copia.arquivos.length) return falhar(destino, 'não há nada para publicar: construa o site antes')
        const envio = await enviarPorFtp(realRoot, copia, destino)
        if (envio.ok) await registrarRelease(realRoot, copia, destino.alvo.nome).catch(anotarFalha)
        return envio
      })
    } catch (erro) {
      anotarFalha(erro)
      return falhar(destino, 'não consegui copiar o site construído: veja se há espaço no disco')
    }
  })

/** Sends a kept release again, to any target of the site. */
export const reenviarSite = (realRoot: string, releaseId: string, destino: Destino): Promise<Envio> =>
  sozinho(realRoot, destino, async () => {
    const release = await abrirRelease(realRoot, releaseId)
    return release ? enviarPorFtp(realRoot, release, destino) : { ok: false, erro: 'publicação desconhecida' }
  })

/** The uploads that didn't come to their end, by the id of their target. */
export async function interrompidos(realRoot: string): Promise<ReadonlyMap<string, EnvioInterrompido>> {
  const cortados = (await enviosAbertos(realRoot)).filter(({ alvo }) => emCurso.get(realRoot)?.id !== alvo)
  return new Map(cortados.map(({ alvo, quando, noAr }) => [alvo, { quando, noAr }]))
}
