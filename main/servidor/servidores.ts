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
  /** Loads the site into the preview. Something else that is opened there meanwhile is no failure. */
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

export const estaNoAr = (projectId: string): boolean => devServers.has(projectId) || estaticos.has(projectId)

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

/**
 * The site that the person opened or started last. The preview belongs to it, and so does whatever the page hears of a
 * server: nothing in there names a site, so the page takes it for news of the one it shows.
 */
let emCena: string | undefined

export function entrarEmCena(projectId: string): void {
  emCena = projectId
}

export const estaEmCena = (projectId: string): boolean => emCena === undefined || emCena === projectId

/** What one start tells and shows, as long as it is what the person waits for. */
interface Cena extends Palco {
  naFrente: () => boolean
}

export function iniciarSite(
  site: ProjectRecord,
  porta: number | null,
  palco: Palco,
): Promise<ServidorDoSite> {
  entrarEmCena(site.id)
  return pedir(site.id, async superado => {
    const naFrente = () => estaEmCena(site.id) && !superado.aborted
    const cena: Cena = {
      ...palco,
      naFrente,
      etapa: etapa => void (naFrente() && palco.etapa(etapa)),
      log: texto => void (estaEmCena(site.id) && palco.log(texto)),
    }
    try {
      const servidor = await subir(site, porta ?? undefined, cena, superado)
      return servidor ? await estrear(site, servidor, cena, superado) : PARADO
    } catch (erro) {
      cena.etapa({ passo: 'falhou', detalhe: 'não consegui abrir o site' })
      throw erro
    }
  }).resposta()
}

/** Keeps a server that has come up, and shows its site. */
async function estrear(
  { id }: ProjectRecord,
  servidor: Servidor | DevServer,
  cena: Cena,
  superado: AbortSignal,
): Promise<ServidorDoSite> {
  const { port, url } = servidor
  if ('fim' in servidor) {
    devServers.set(id, servidor)
    const noAr = () => devServers.get(id) === servidor
    cena.etapa({ passo: 'no-ar', porta: port })
    servidor.fim.then(detalhe => {
      if (!noAr()) return
      devServers.delete(id)
      cena.etapa({ passo: 'falhou', detalhe })
    })
    insistirEmMostrar(port, cena, noAr)
  } else {
    estaticos.set(id, servidor)
    if (cena.naFrente()) await Promise.race([cena.mostrar(port), once(superado, 'abort')])
    cena.etapa({ passo: 'no-ar', porta: port })
  }
  return { running: true, port, url }
}

async function insistirEmMostrar(porta: number, cena: Cena, noAr: () => boolean): Promise<void> {
  const vale = () => cena.naFrente() && noAr()
  for (let vez = 0; vez < TENTATIVAS && vale(); vez++) {
    try {
      return await cena.mostrar(porta)
    } catch {
      await pausa(PAUSA_MS)
    }
  }
  if (vale()) cena.log('\n[o dev server nao respondeu a tempo. use recarregar]\n')
}

/** Resolves when nothing of the site runs any more. */
export async function pararSite(projectId: string): Promise<void> {
  await pedir(projectId, async () => PARADO).feito.catch(() => {})
}
