/*
 * Serves the page's requests about 3D models: finding them, viewing them, downloading them and
 * taking a downloaded one into a site. Catalogue modules, imported on request, do the work; the
 * code here picks the one for the collection, hands over the Sketchfab secret and thins out the
 * progress messages. Downloading and taking into a site are separate requests, joined by the id
 * under which the model is listed as downloaded.
 */
import type { Atendentes } from '../../shared/contrato'
import { SEGREDO } from '../../shared/segredos'
import { abrirPastaDoApp } from '../aplicativo/maquina/pastas'
import { enviar } from '../base/eventos'
import { ENDERECOS } from '../base/rede/enderecos'
import type { HandlerDeps } from './deps'
import { abrirDeFora } from './ferramentas'

/** Sketchfab's own viewer, turning from the start and without its controls. */
const NO_VISUALIZADOR = new URLSearchParams({
  autostart: '1',
  ui_infos: '0',
  ui_watermark: '0',
  ui_stop: '0',
  ui_help: '0',
  ui_settings: '0',
  ui_vr: '0',
  ui_ar: '0',
})

/** Requests about 3D models, from two collections: Sketchfab's and Poly Haven's. */
export const tresd = (deps: HandlerDeps) => {
  /** Tells the page how much of a model has arrived, a hundred times at most, or for each megabyte. */
  const acompanhar = (uid: string, paraVer = false) => {
    // Each call of `acompanhar` has its own count, so downloads that run side by side don't
    // silence each other.
    let antes = 0
    return (bytes: number, total: number) => {
      // A total of 0 makes the first divisor 0, and the megabyte takes over. With a total of
      // 5,000,000 a step is 50,000 bytes: 120,000 gives step 2, 149,999 is still 2 and sends
      // nothing, 150,000 gives 3. Nothing is sent before the first full step.
      const passo = Math.floor(bytes / (total / 100 || 1024 ** 2))
      if (passo === antes) return
      antes = passo
      enviar(deps.mainWindow(), 'TRESD_PROGRESSO', { uid, paraVer, bytes, total })
    }
  }

  return {
    TRESD_PRATELEIRAS: async () => (await import('../catalogos/tresd/prateleiras')).listarPrateleiras(),
    TRESD_BUSCAR: async pedido => (await import('../catalogos/tresd/buscar3D')).buscar3D(pedido),
    TRESD_THUMB: async ({ url }) => (await import('../catalogos/comum/logos')).capaDe(url),
    TRESD_ABRIR: async ({ uid, bounds }) => {
      const pagina = `${ENDERECOS.sketchfab}/models/${uid.toLowerCase()}/embed?${NO_VISUALIZADOR}`
      const aberta = await abrirDeFora(deps, pagina, bounds)
      return aberta.ok ? { ok: true } : aberta
    },
    TRESD_VER_ABERTO: async ({ id }) =>
      (await import('../catalogos/tresd/polyhaven/baixar')).verAberto(id, acompanhar(id, true)),
    TRESD_BAIXAR: async pedido =>
      (await import('../catalogos/tresd/sketchfab/baixar')).doSketchfab(
        pedido,
        deps.secrets.get(SEGREDO.sketchfab) ?? '',
        acompanhar(pedido.uid),
      ),
    TRESD_BAIXAR_ABERTO: async ({ id, resolucao = '1k' }) =>
      (await import('../catalogos/tresd/polyhaven/baixar')).doPolyHaven(id, resolucao, acompanhar(id)),
    TRESD_BAIXADOS: async () => (await import('../catalogos/tresd/baixados')).listarBaixados3D(),
    TRESD_LEVAR: async ({ projectId, id }) => {
      const [{ levarAoSite }, { listarBaixados3D }, { nomear }] = await Promise.all([
        import('../catalogos/tresd/levarAoSite'),
        import('../catalogos/tresd/baixados'),
        import('../site/editor/rotulos'),
      ])
      // The name serves only the label of the restore point; a model that isn't listed gets a
      // label without one, and `levarAoSite` still decides the outcome.
      const nome = (await listarBaixados3D()).find(baixado => baixado.id === id)?.nome ?? ''
      return deps.sites.comPonto(projectId, nomear('modelo 3D trazido', nome), async ({ realRoot }) => {
        const resposta = await levarAoSite(realRoot, id)
        // A refusal is reported as no change to the site, while the page gets the answer either
        // way.
        return { resposta, mudou: resposta.ok }
      })
    },
    TRESD_ABRIR_PASTA: async () => ({ ok: await abrirPastaDoApp('tresd') }),
  } satisfies Partial<Atendentes>
}
