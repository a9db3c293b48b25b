// Sends a site to the person's host, over FTP.
import { join } from 'node:path'
import type { AlvoDeEnvio, EnvioInterrompido, ReleaseNaTela } from '../../../shared/registros/hospedagem'
import { emDados } from '../../base/disco/dados'
import { trancado } from '../../base/disco/tranca'
import { lerAlvos } from './alvos'
import { lerDiario } from './diario'
import { lerLugares, lugarDe } from './lugares'
import { abrirRelease, comCopiaDoBuild, listarReleases, registrarRelease, releasesDir } from './releases'
import { anotarFalha, type Destino, type Envio, enviarPorFtp, falhar, type Resto } from './transferencia'

export { type Destino, type Envio, testarFtp } from './transferencia'

/** The targets to which this run of the application is sending sites, by their working copy. */
const emCurso = new Map<string, AlvoDeEnvio>()
/** The folders at hosts in which it is at work, each until what an upload has left there is gone. */
const ocupados = new Map<string, Promise<void>>()

const OCUPADO = { ok: false, erro: 'este site já está sendo enviado. espere terminar' } as const
const LUGAR_OCUPADO = {
  ok: false,
  erro: 'outro site está sendo enviado para esta mesma pasta. espere terminar',
} as const

/**
 * Two uploads of one site would get into each other's way, also when another Mivo makes one of them, and so would two sites in
 * one folder.
 */
async function sozinho(
  realRoot: string,
  { alvo, onProgresso }: Destino,
  passo: () => Promise<Envio & Resto>,
): Promise<Envio> {
  if (emCurso.has(realRoot)) return OCUPADO
  if ([...emCurso.values()].some(outro => lugarDe(outro) === lugarDe(alvo))) return LUGAR_OCUPADO
  emCurso.set(realRoot, alvo)
  try {
    onProgresso({ fase: 'conectando', detalhe: alvo.host ?? '' })
    await ocupados.get(lugarDe(alvo))
    const noLugar = () => ateNoAr(lugarDe(alvo), passo)
    return await trancado(releasesDir(realRoot), noLugar, async () => OCUPADO)
  } finally {
    emCurso.delete(realRoot)
  }
}

/** Answers when the site is on air. The folder stays locked until the upload has tidied up there. */
const ateNoAr = (lugar: string, passo: () => Promise<Envio & Resto>) =>
  new Promise<Envio>((responder, falhou) => {
    const enviar = async () => {
      const { arrumar, ...envio } = await passo()
      responder(envio)
      await arrumar?.()
    }
    const fim = trancado(join(emDados('lugaresNosHosts'), lugar), enviar, async () =>
      responder(LUGAR_OCUPADO),
    )
    ocupados.set(
      lugar,
      fim.catch(falhou).finally(() => ocupados.delete(lugar)),
    )
  })

/** Sends what the last build has left, and keeps it as a release. */
export const enviarSite = (realRoot: string, destino: Destino): Promise<Envio> =>
  sozinho(realRoot, destino, async () => {
    try {
      return await comCopiaDoBuild(realRoot, async copia => {
        if (!copia.arquivos.length) return falhar(destino, 'não há nada para publicar: construa o site antes')
        return enviarPorFtp(realRoot, copia, destino, () =>
          registrarRelease(realRoot, copia, destino.alvo.nome),
        )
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
    if (!release) return { ok: false, erro: 'publicação desconhecida' }
    return enviarPorFtp(realRoot, release, destino, async () => releaseId)
  })

/** The site's targets that lead to a folder at a host. */
const alvosNoHost = async (realRoot: string) =>
  (await lerAlvos(realRoot)).filter(({ kind }) => kind !== 'mcp')

/** The uploads that didn't come to their end, by the ids of the targets that lead where they went. */
export async function interrompidos(realRoot: string): Promise<ReadonlyMap<string, EnvioInterrompido>> {
  const [alvos, abertoEm] = await Promise.all([alvosNoHost(realRoot), lerDiario(realRoot)])
  const agora = emCurso.get(realRoot)
  const cortados = new Map<string, EnvioInterrompido>()
  for (const alvo of alvos) {
    const aberto = abertoEm(alvo)
    if (aberto && !(agora && lugarDe(agora) === lugarDe(alvo)))
      cortados.set(alvo.id, { quando: aberto.quando, noAr: aberto.noAr })
  }
  return cortados
}

/** The kept releases, each with the names of the targets at which visitors see it. */
export async function releasesNaTela(realRoot: string): Promise<ReleaseNaTela[]> {
  const [releases, alvos, lugares] = await Promise.all([
    listarReleases(realRoot),
    alvosNoHost(realRoot),
    lerLugares(),
  ])
  return releases.map(release => ({
    ...release,
    noArEm: alvos.filter(alvo => lugares.em(alvo)?.release === release.id).map(({ nome }) => nome),
  }))
}
