// The running site of the open project. One view shows every site in turn. What a site stores stays its own because no
// other one ever gets its port (see `portaPara`).
import type { BrowserWindow } from 'electron'
import { PREVIEW_EMIT } from '../../shared/canais'
import { caminhoDaPonte } from '../janela'
import { registerSender } from '../security/ipc'
import { isSameOrigin, loopbackOrigin, urlDaPagina, VAZIA } from '../security/windows/enderecos'
import { installPreviewCsp, PREVIEW_PARTITION_PREFIX, setNavigationPolicy } from '../security/windows/windows'
import { sobrepor } from './sobreposta'

export type Preview = ReturnType<typeof createPreview>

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
      if (loopbackOrigin(port) === origem) await vista.ir(urlDaPagina(port, rel))
    },

    /** Holds for the document that is there: the next one begins without it. */
    setInspectMode: (ligado: boolean) => wc.send(PREVIEW_EMIT.MODO_INSPETOR, ligado),

    /** The page refuses when it has another number of sections than its file. Each new document has to be told again. */
    setModoEdicao(ligado: boolean, totalSecoes: number): void {
      editando = ligado
      wc.send(PREVIEW_EMIT.MODO_EDICAO, { ligado, totalSecoes })
    },
    edicaoLigada: () => editando,
  }
}
