// Which sites are on air. The newest request about a site counts: it ends the one under way, and begins when nothing of
// that is left. So a site never has two servers, nor one that nobody knows of.
import { once } from 'node:events'
import { setTimeout as pausa } from 'node:timers/promises'
import type { EtapaDoDev, ServidorDoSite } from '../../../shared/registros/sites'
import { entrarEmCena, estaEmCena } from '../projetos/cena'
import { aoEncerrarSite } from '../projetos/encerrar'
import type { ProjectRecord } from '../projetos/projeto'
import type { DevServer } from './dev'
import type { Servidor } from './estatico'
import { type Palco, subir } from './subida'

/** How often the preview tries to load a development server, and the pause in between. */
const TENTATIVAS = 12
const PAUSA_MS = 700
/** How long a site of plain files waits for its first page, which a script may hold up for ever. */
const PRIMEIRA_PAGINA_MS = 5_000

const PARADO: ServidorDoSite = { running: false, port: null, url: null }

/** The server of each site, by project id. */
const servidores = new Map<string, Servidor | DevServer>()

/** The port on which a site can be seen; nothing while it's stopped. */
export const portaDoSite = (projectId: string): number | undefined => servidores.get(projectId)?.port

/** Null also for a site without a server of its own, whose files are served as they are. */
export function urlDoDevServer(projectId: string): string | null {
  const servidor = servidores.get(projectId)
  return servidor && 'fim' in servidor ? servidor.url : null
}

interface Pedido {
  superado: AbortController
  feito: Promise<ServidorDoSite>
  /** How far the site has come since. */
  etapa: EtapaDoDev
}

/** The newest request about each site. */
const pedidos = new Map<string, Pedido>()

/** How far a site has come, for whoever comes back to it: it goes on starting without them. */
export const etapaDoSite = (projectId: string): EtapaDoDev =>
  pedidos.get(projectId)?.etapa ?? { passo: 'parado' }

function pedir(projectId: string, passo: (superado: AbortSignal) => Promise<ServidorDoSite>): Pedido {
  const anterior = pedidos.get(projectId)
  anterior?.superado.abort()
  const superado = new AbortController()
  const feito = (async () => {
    await anterior?.feito.catch(() => {})
    const servidor = servidores.get(projectId)
    servidores.delete(projectId)
    await servidor?.stop()
    superado.signal.throwIfAborted()
    return passo(superado.signal)
  })()
  const pedido: Pedido = { superado, feito, etapa: { passo: 'parado' } }
  pedidos.set(projectId, pedido)
  return pedido
}

/** Whoever asked wants to know how the site is now, and that is what a newer request finds out. */
async function resposta(projectId: string, { superado, feito }: Pedido): Promise<ServidorDoSite> {
  await feito.catch(() => {})
  const novo = superado.signal.aborted && pedidos.get(projectId)
  return novo ? resposta(projectId, novo) : feito
}

export function iniciarSite(
  site: ProjectRecord,
  porta: number | null,
  palco: Palco,
): Promise<ServidorDoSite> {
  entrarEmCena(site.id)
  const pedido = pedir(site.id, async superado => {
    const naFrente = () => estaEmCena(site.id) && !superado.aborted
    const cena: Palco = {
      ...palco,
      log: texto => void (estaEmCena(site.id) && palco.log(texto)),
      etapa: etapa => {
        if (!superado.aborted) pedidos.get(site.id)!.etapa = etapa
        if (naFrente()) palco.etapa(etapa)
      },
      mostrar: async porta => void (naFrente() && (await palco.mostrar(porta))),
    }
    try {
      const servidor = await subir(site, porta ?? undefined, cena, superado)
      if (!servidor) return PARADO
      servidores.set(site.id, servidor)
      if ('fim' in servidor) acompanhar(site.id, servidor, cena)
      else
        await Promise.race([
          cena.mostrar(servidor.port),
          once(superado, 'abort'),
          pausa(PRIMEIRA_PAGINA_MS, undefined, { ref: false }),
        ])
      cena.etapa({ passo: 'no-ar', porta: servidor.port })
      return { running: true, port: servidor.port, url: servidor.url }
    } catch (erro) {
      cena.etapa({ passo: 'falhou', detalhe: 'não consegui abrir o site' })
      throw erro
    }
  })
  return resposta(site.id, pedido)
}

/** A development server may take a while to give its first page, and may end by itself at any time. */
async function acompanhar(projectId: string, servidor: DevServer, cena: Palco): Promise<void> {
  const noAr = () => servidores.get(projectId) === servidor
  servidor.fim.then(detalhe => {
    if (!noAr()) return
    servidores.delete(projectId)
    cena.etapa({ passo: 'falhou', detalhe })
  })
  for (let vez = 0; vez < TENTATIVAS && noAr(); vez++) {
    try {
      return await cena.mostrar(servidor.port)
    } catch {
      await pausa(PAUSA_MS)
    }
  }
  if (noAr()) cena.log('\n[o dev server não respondeu a tempo. use recarregar]\n')
}

/** Resolves when nothing of the site runs any more. */
export async function pararSite(projectId: string): Promise<void> {
  await pedir(projectId, async () => PARADO).feito.catch(() => {})
}

aoEncerrarSite(pararSite)
