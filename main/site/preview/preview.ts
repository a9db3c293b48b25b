// The running site of the open project. One view shows every site in turn. What a site stores stays its own because no
// other one ever gets its port (see `portaPara`).
import { setTimeout as pausa } from 'node:timers/promises'
import type { BrowserWindow } from 'electron'
import { PREVIEW_EMIT } from '../../../shared/canais'
import type { Contorno, EnderecoDoNo, ModoDeEdicao, TextoDaColuna } from '../../../shared/registros/editor'
import { caminhoDaPonte } from '../../aplicativo/janela/janela'
import { sobrepor } from '../../aplicativo/vistas/sobreposta'
import { isSameOrigin, loopbackOrigin, urlDaPagina, VAZIA } from '../../base/security/windows/enderecos'
import { umMomento } from './edicao'
import { createRecarga } from './recarga'

export type Preview = ReturnType<typeof createPreview>

/** How long a busy page may take to hand over what was typed in it. */
const MAX_ENTREGA_MS = 10_000

export function createPreview(janela: BrowserWindow) {
  /** The origin of the site that the preview shows, or is about to. */
  let origem = ''
  const vista = sobrepor(janela, {
    particao: 'mivo-preview',
    permitida: url => isSameOrigin(url, origem),
    kind: 'preview',
    preload: caminhoDaPonte('preview'),
  })
  const recarga = createRecarga(vista)
  const wc = vista.view.webContents

  let inspecionando = false
  let editando = false
  let escolhido: EnderecoDoNo | null = null
  const mandarModo = (modo: ModoDeEdicao) => wc.send(PREVIEW_EMIT.MODO_EDICAO, modo)
  let entregou = () => {}
  let entrega: Promise<void> | null = null

  /** Ends the edit mode of the document that is there. Resolves when what was being typed in it has been reported. */
  async function recolher(): Promise<void> {
    if (editando) {
      entrega ??= Promise.race([
        new Promise<void>(resolver => (entregou = resolver)),
        pausa(MAX_ENTREGA_MS, undefined, { ref: false }),
      ]).finally(() => (entrega = null))
      mandarModo({ pagina: null, escolhido: null })
    }
    await entrega
  }

  // Of a document that is gone nothing more comes.
  wc.on('did-navigate', () => {
    inspecionando = false
    entregou()
  })

  return {
    view: vista.view,
    senderId: wc.id,
    setBounds: vista.colocar,
    hide: vista.esconder,
    reload: recarga.recarregar,
    recarregarSeForAnteriorA: recarga.recarregarSeForAnteriorA,
    segurar: recarga.segurar,
    dispensar: recarga.dispensar,
    /** Has the page take its style sheets anew, if its server doesn't tell it of a change. */
    renovarFolhas: () => wc.send(PREVIEW_EMIT.FOLHAS),

    async load(port: number, rel?: string): Promise<void> {
      await umMomento(recolher())
      origem = loopbackOrigin(port)
      editando = false
      const outro = !isSameOrigin(wc.getURL(), origem)
      // Another site is taken away first, or it would be seen until this one answers.
      await vista.ir(...(outro ? [VAZIA] : []), urlDaPagina(port, rel))
      if (outro) wc.navigationHistory.clear()
    },

    /** Opens a page of the site that is there. Does nothing for any other site. */
    async navegar(port: number, rel: string): Promise<void> {
      const estaAqui = () => loopbackOrigin(port) === origem
      if (!estaAqui()) return
      await umMomento(recolher())
      if (estaAqui()) await vista.ir(urlDaPagina(port, rel))
    },

    /** Holds for the document that is there: the next one begins without it. */
    setInspectMode(ligado: boolean): void {
      inspecionando = ligado
      wc.send(PREVIEW_EMIT.MODO_INSPETOR, ligado)
    },
    inspecionando: () => inspecionando,

    /**
     * Takes the body of the page's file, by which the page knows its elements; it refuses when it shows something else.
     * Each new document has to be told again. Null switches off, which ends when all that was typed has been reported.
     */
    async setModoEdicao(pagina: Contorno | null): Promise<void> {
      const recolhido = pagina ? mandarModo({ pagina, escolhido }) : recolher()
      editando = pagina !== null
      await recolhido
    },
    /** Marks what the person has chosen in the editor's column, also after the page has loaded again. */
    escolher(onde: EnderecoDoNo | null): void {
      escolhido = onde
      if (editando) wc.send(PREVIEW_EMIT.ESCOLHIDO, onde)
    },
    /** Shows a text that was changed in the editor's column, also while the page can't load again. */
    escrever(texto: TextoDaColuna): void {
      if (editando) wc.send(PREVIEW_EMIT.TEXTO, texto)
    },
    /** What was chosen in the site itself is marked there already. */
    lembrar(onde: EnderecoDoNo | null): void {
      escolhido = onde
    },
    /** To be called when the page has nothing more to report. */
    entregou: () => entregou(),
    edicaoLigada: () => editando,
  }
}
