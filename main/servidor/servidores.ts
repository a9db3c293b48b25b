// Which sites are on air. The newest request about a site counts: it ends the one under way, and begins when nothing of
// that is left. So a site never has two servers, nor one that nobody knows of.
import { once } from 'node:events'
import { setTimeout as pausa } from 'node:timers/promises'
import type { EtapaDoDev, ServidorDoSite } from '../../shared/registros/sites'
import type { ProjectRecord } from '../projetos/projeto'
import type { DevServer } from './dev'
import type { Servidor } from './estatico'
import { subir } from './subida'

/** What starting a site tells and shows. */
export interface Palco {
  log: (texto: string) => void
  etapa: (etapa: EtapaDoDev) => void
  /** Loads the site into the preview. */
  mostrar: (porta: number) => Promise<void>
  /** The site's server opened on the local network and was ended. */
  bloqueou?: (mensagem: string) => void
}

/** How often the preview tries to load a development server, and the pause in between. */
const TENTATIVAS = 12
const PAUSA_MS = 700

const PARADO: ServidorDoSite = { running: false, port: null, url: null }

/** At most one of each for a site, by project id. */
export const devServers = new Map<string, DevServer>()
export const estaticos = new Map<string, Servidor>()

export const urlDoDevServer = (projectId: string): string | null => devServers.get(projectId)?.url ?? null

async function parar(servidores: Map<string, Servidor>, projectId: string): Promise<void> {
  const servidor = servidores.get(projectId)
  servidores.delete(projectId)
  await servidor?.stop()
}

export const pararEstatico = (projectId: string): Promise<void> => parar(estaticos, projectId)

interface Pedido {
  superado: AbortController
  feito: Promise<ServidorDoSite>
  resposta: () => Promise<ServidorDoSite>
}

/** The newest request about each site. */
const pedidos = new Map<string, Pedido>()

function pedir(projectId: string, passo: (superado: AbortSignal) => Promise<ServidorDoSite>): Pedido {
  const anterior = pedidos.get(projectId)?.feito
  pedidos.get(projectId)?.superado.abort()
  const superado = new AbortController()
  const feito = (async () => {
    await anterior?.catch(() => {})
    await Promise.all([parar(devServers, projectId), pararEstatico(projectId)])
    superado.signal.throwIfAborted()
    return passo(superado.signal)
  })()
  const resposta = async () => {
    await feito.catch(() => {})
    // Whoever asked wants to know how the site is now, and that is what the newer request finds out.
    const novo = superado.signal.aborted && pedidos.get(projectId)
    return novo ? novo.resposta() : feito
  }
  const pedido = { superado, feito, resposta }
  pedidos.set(projectId, pedido)
  return pedido
}

/** The newest start of all sites: the preview and the page's view of how far a site has come belong to it. */
let emCena: symbol

export function iniciarSite(
  site: ProjectRecord,
  porta: number | null,
  palco: Palco,
): Promise<ServidorDoSite> {
  const esta = Symbol(site.id)
  emCena = esta
  return pedir(site.id, async superado => {
    const naFrente = () => emCena === esta && !superado.aborted
    const etapa = (qual: EtapaDoDev) => {
      if (naFrente()) palco.etapa(qual)
    }
    const servidor = await subir(site, porta ?? undefined, { ...palco, etapa }, superado)
    if (!servidor) return PARADO

    const { port, url } = servidor
    if ('fim' in servidor) {
      devServers.set(site.id, servidor)
      const noAr = () => devServers.get(site.id) === servidor
      etapa({ passo: 'no-ar', porta: port })
      servidor.fim.then(detalhe => {
        if (!noAr()) return
        devServers.delete(site.id)
        etapa({ passo: 'falhou', detalhe })
      })
      insistirEmMostrar(port, palco, () => naFrente() && noAr())
    } else {
      estaticos.set(site.id, servidor)
      if (naFrente()) await Promise.race([mostrar(port, palco, naFrente), once(superado, 'abort')])
      etapa({ passo: 'no-ar', porta: port })
    }
    return { running: true, port, url }
  }).resposta()
}

/** A preview that was taken over in the meantime fails to load, and that is as it should be. */
async function mostrar(porta: number, palco: Palco, naFrente: () => boolean): Promise<void> {
  try {
    await palco.mostrar(porta)
  } catch (erro) {
    if (naFrente()) throw erro
  }
}

async function insistirEmMostrar(porta: number, palco: Palco, vale: () => boolean): Promise<void> {
  for (let vez = 0; vez < TENTATIVAS && vale(); vez++) {
    try {
      return await palco.mostrar(porta)
    } catch {
      await pausa(PAUSA_MS)
    }
  }
  if (vale()) palco.log('\n[o dev server nao respondeu a tempo. use recarregar]\n')
}

/** Resolves when nothing of the site runs any more. */
export async function pararSite(projectId: string): Promise<void> {
  await pedir(projectId, async () => PARADO).feito.catch(() => {})
}
