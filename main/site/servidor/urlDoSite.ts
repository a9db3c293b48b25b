// Where a site can be looked at as its files are now, also while nobody runs it.

import { loopbackOrigin } from '../../base/security/windows/enderecos'
import type { ProjectRecord } from '../projetos/projeto'
import { servirPasta } from './estatico'
import { planoDe } from './plano'
import { portaDoSite, urlDoDevServer } from './servidores'

/** An address, or why there is none. */
export type LugarDoSite = { url: string } | { falta: string }

/** A site that can simply be served, and isn't, is served until `fim`. */
export async function urlDoSite(site: ProjectRecord, fim: AbortSignal): Promise<LugarDoSite> {
  const { id, realRoot, entrada } = site
  const doDevServer = urlDoDevServer(id)
  if (doDevServer) return { url: doDevServer }
  const porta = portaDoSite(id)
  if ((await planoDe(site)).modo !== 'estatico') {
    const construido = 'o que está no ar foi construído antes (pare o site e clique em "rodar")'
    return { falta: porta ? construido : 'o site não está no ar (clique em "rodar")' }
  }
  if (porta) return { url: loopbackOrigin(porta) }

  // On any port but the one that the site keeps, on which the person may want to run it just now.
  const servidor = await servirPasta(realRoot, 0, entrada)
  const parar = () => void servidor.stop()
  if (fim.aborted) parar()
  else fim.addEventListener('abort', parar, { once: true })
  return { url: servidor.url }
}
