// The running site of the open project. One view shows every site in turn. What a site stores stays its own because no
// other one ever gets its port (see `portaPara`).
import { setTimeout as pausa } from 'node:timers/promises'
import type { BrowserWindow } from 'electron'
import { PREVIEW_EMIT } from '../../shared/canais'
import { caminhoDaPonte } from '../janela'
import { registerSender } from '../security/ipc'
import { isSameOrigin, loopbackOrigin, urlDaPagina, VAZIA } from '../security/windows/enderecos'
import { installPreviewCsp, PREVIEW_PARTITION_PREFIX, setNavigationPolicy } from '../security/windows/windows'
import { umMomento } from './edicao'
import { sobrepor } from './sobreposta'

export type Preview = ReturnType<typeof createPreview>

/** In which a page that was busy may still hand over what was typed in it. */
const MAX_ENTREGA_MS = 10_000

export function createPreview(janela: BrowserWindow) {
  const vista = sobrepor(janela, {
    kind: 'preview',
    prefixo: PREVIEW_PARTITION_PREFIX,
    preload: caminhoDaPonte('preview'),
  })
  const wc = vista.view.webContents
  installPreviewCsp(wc.session)
  // Calls between pages would go past the proxy that keeps a site on this machine.
  wc.setWebRTCIPHandlingPolicy('disable_non_proxied_udp')

  /** Of the site that the preview shows, or is about to. */
  let origem = ''
  let editando = false
  let entregou = () => {}
  let entrega: Promise<void> | null = null

  /** Ends the edit mode of the document that is there. Resolves when what was being typed in it has been reported. */
  async function recolher(): Promise<void> {
    if (editando) {
      entrega ??= Promise.race([
        new Promise<void>(resolver => (entregou = resolver)),
        pausa(MAX_ENTREGA_MS, undefined, { ref: false }),
      ]).finally(() => (entrega = null))
      wc.send(PREVIEW_EMIT.MODO_EDICAO, { ligado: false, totalSecoes: 0 })
    }
    await entrega
  }

  // Of a document that is gone nothing more comes.
  wc.on('did-navigate', () => entregou())
  setNavigationPolicy(wc, url => url === VAZIA || isSameOrigin(url, origem))

  return {
    view: vista.view,
    senderId: wc.id,
    setBounds: vista.colocar,
    hide: vista.esconder,
    seguirZoom: vista.seguirZoom,
    reload: vista.recarregar,
    recarregarSeForAnteriorA: vista.recarregarSeForAnteriorA,
    segurar: vista.segurar,
    destroy: vista.destroy,

    async load(port: number, rel?: string): Promise<void> {
      await umMomento(recolher())
      origem = loopbackOrigin(port)
      editando = false
      registerSender(wc, 'preview', origem)
      const outro = !isSameOrigin(wc.getURL(), origem)
      // Another site goes first: it would be seen until this one answers.
      await vista.ir(...(outro ? [VAZIA] : []), urlDaPagina(port, rel))
      if (outro) wc.navigationHistory.clear()
    },

    /** Does nothing while another site is there. */
    async navegar(port: number, rel: string): Promise<void> {
      if (loopbackOrigin(port) !== origem) return
      await umMomento(recolher())
      await vista.ir(urlDaPagina(port, rel))
    },

    /** Holds for the document that is there: the next one begins without it. */
    setInspectMode: (ligado: boolean) => wc.send(PREVIEW_EMIT.MODO_INSPETOR, ligado),

    /**
     * The page refuses when it has another number of sections than its file. Each new document has to be told again.
     * Switching off ends when all that was typed has been reported.
     */
    async setModoEdicao(ligado: boolean, totalSecoes: number): Promise<void> {
      const recolhido = ligado ? wc.send(PREVIEW_EMIT.MODO_EDICAO, { ligado, totalSecoes }) : recolher()
      editando = ligado
      await recolhido
    },
    /** To be called when the page has nothing more to report. */
    entregou: () => entregou(),
    edicaoLigada: () => editando,
  }
}
