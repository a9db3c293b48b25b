/*
 * Ties together the conversation, the preview and the side panels of one open site. State that
 * several children need lives here: the open panel, whether the Estudio is open, and
 * versaoDoDisco, a counter raised by the preview and handed to the rail and the visual editor. The
 * edit mode belongs to the preview and decides whether Fluxo or EditorVisual fills the chat
 * column. From these the hidden and inert attributes are derived, so that what lies behind a panel
 * or cover takes no input.
 */
import { useEffect, useEffectEvent, useState } from 'react'
import { flushSync } from 'react-dom'
import type { ProjectSummary } from '../../../shared/registros/sites'
import { useAjustes } from '../../aplicativo/ajustes/ajustes'
import { CoberturaChat } from '../../aplicativo/conta/CoberturaChat'
import { dados, recarregarCredencial } from '../../aplicativo/estado'
import { avisar } from '../../base/avisos/avisos'
import { useObservavel } from '../../base/observavel'
import { Conversa } from '../../claude/chat/conversa'
import { Fluxo } from '../../claude/chat/Fluxo'
import { ehDoTerminal } from '../../claude/chat/itens'
import { Compositor } from '../../claude/compositor/Compositor'
import { porNaCaixa } from '../../claude/compositor/caixa'
import { useAjustesDoSite } from '../../claude/compositor/useAjustesDoSite'
import { Estudio } from '../../claude/estudio/Estudio'
import { EditorVisual } from '../../site/editor/EditorVisual'
import { ColunaDoPreview } from '../../site/preview/ColunaDoPreview'
import { usePreview } from '../../site/preview/usePreview'
import { PerguntaDosProgramas } from '../../site/programas'
import { ehLargo, PainelDoSite, type PainelId } from '../paineis/PainelDoSite'
import { Cabecalho } from './Cabecalho'
import { Console } from './Console'
import { Divisor } from './Divisor'
import { lerLargura } from './larguraDoChat'
import { Moldura } from './Moldura'
import { Preparo } from './Preparo'
import { Trilho } from './Trilho'

/**
 * Used both on mount and after connecting in the cover. A failed read is swallowed, and the screen
 * goes on with what dados already holds.
 */
const lerCredencial = () => void recarregarCredencial().catch(() => undefined)

type Props = { site: ProjectSummary; onVoltar: () => void }

/** The screen of the open site: the conversation beside the running site. It is made anew each time a site opens. */
export function Workspace({ site, onVoltar }: Props) {
  const instrucao = useAjustes()?.instrucaoContexto ?? ''
  const ajustes = useAjustesDoSite(site.id)
  const [painel, setPainel] = useState<PainelId | null>(null)
  // A wide panel reaches over the preview, so this both tells usePreview that it is covered and
  // makes the site's column inert.
  const painelLargo = ehLargo(painel)
  const [estudioAberto, setEstudioAberto] = useState(false)
  // Puts the stored width into the shared larguraDoChat; until it arrives, or if the read fails,
  // the value there stays.
  useEffect(lerLargura, [])

  const lidos = useObservavel(dados)
  // While dados holds something other than an object, nothing is known about the credential, and
  // the cover stays away instead of flashing up.
  const semCredencial = typeof lidos === 'object' && lidos.cred.modoAtivo === 'nenhum'
  useEffect(lerCredencial, [])

  /** Grows whenever the site's files may have changed. */
  const [versaoDoDisco, setVersaoDoDisco] = useState(0)

  // The initializer runs once per mount, so a changed site.id alone would keep the old
  // conversation. This relies on the component being remounted for each site.
  const [conversa] = useState(() => new Conversa(site.id))
  // What abrir returns becomes the effect's cleanup, run when the screen goes.
  useEffect(() => conversa.abrir(), [conversa])

  const preview = usePreview({
    site,
    coberto: estudioAberto || painelLargo,
    // chat-corpo is inert as long as painel is set. A plain setPainel would commit only after this
    // callback, too late for the call that follows it, hence the flush first.
    aoEscolher: cssPath => {
      flushSync(() => setPainel(null)) // Behind an open panel the chat box takes no focus.
      porNaCaixa(site.id, `sobre este elemento (${cssPath}):\n`)
    },
    // The updater form counts each change even when several fall into one render: two calls at 3
    // give 5.
    aoMudarDisco: () => setVersaoDoDisco(versao => versao + 1),
  })

  // The edit mode stands in place of the conversation. A message to the agent ends it, and of what the agent asks the person
  // gets a notice.
  const aoMudarConversa = useEffectEvent(() => {
    // alternarEdicao is a toggle. Without this guard a message sent outside the edit mode would
    // switch it on.
    if (!preview.modoEdicao) return
    // Undefined in an empty conversation, which makes both tests below false.
    const ultimo = conversa.itens.valor.at(-1)
    if (ultimo?.k === 'user') preview.alternarEdicao()
    // Approvals that ehDoTerminal recognises are left out and bring no notice here.
    if (ultimo?.k === 'aprova' && !ehDoTerminal(ultimo.aprovacao))
      avisar('o agente espera sua resposta — saia da edição para ver', 'trabalho')
  })
  // The effect event sees the latest preview at each call, so one subscription per conversation is
  // enough although modoEdicao changes.
  useEffect(() => conversa.itens.ouvir(() => aoMudarConversa()), [conversa])

  // The same panel again closes it, another replaces it: with projeto open, projeto gives null and
  // deploy gives deploy.
  const alternarPainel = (qual: PainelId) => setPainel(aberto => (aberto === qual ? null : qual))
  function alternarEstudio() {
    // Only opening clears the panel, the tool and the edit mode. Closing brings none of them back.
    if (!estudioAberto) {
      setPainel(null)
      preview.fecharFerramenta()
      if (preview.modoEdicao) preview.alternarEdicao()
    }
    setEstudioAberto(!estudioAberto)
  }

  // Preparo holds back only this tree. The hooks above run from the first render, so
  // conversa.abrir does not wait for the preparation.
  return (
    <Preparo site={site} onVoltar={onVoltar}>
      <Moldura>
        <div className="workspace-lado" data-dicas={!estudioAberto || undefined}>
          <Trilho
            site={site}
            coluna={preview.coluna}
            trabalhando={conversa.trabalhando}
            versaoDoDisco={versaoDoDisco}
            painel={painel}
            onPainel={alternarPainel}
            estudioAberto={estudioAberto}
            onEstudio={alternarEstudio}
          />
          {painel && (
            <PainelDoSite
              qual={painel}
              site={site}
              ajustes={ajustes}
              conversa={conversa}
              onVoltou={preview.voltouNoTempo}
              onPainel={setPainel}
              onAbrirTela={id => {
                // A wide panel left open would keep the preview covered and its column inert, so
                // it closes before the tool opens.
                setPainel(null)
                preview.abrirFerramenta(id)
              }}
              onConversa={() => {
                // The chat is inert behind a panel and hidden by the Estudio, so both have to go
                // before it can be used.
                setPainel(null)
                setEstudioAberto(false)
              }}
              onFechar={() => setPainel(null)}
            />
          )}
          <main className="chat" hidden={estudioAberto}>
            <Cabecalho
              nome={site.name}
              trabalhando={conversa.trabalhando}
              onVoltar={onVoltar}
              onAjustes={() => setPainel('projeto')}
            />
            <div className="chat-corpo" inert={painel !== null}>
              <div className="chat-conteudo" inert={semCredencial}>
                {preview.modoEdicao ? (
                  <EditorVisual
                    projeto={site}
                    coluna={preview.coluna}
                    versaoDoDisco={versaoDoDisco}
                    onSair={preview.alternarEdicao}
                  />
                ) : (
                  <Fluxo conversa={conversa} instrucao={instrucao} />
                )}
                <div className="chat-pe">
                  <Console etapa={preview.etapa} />
                  <Compositor
                    projeto={site}
                    conversa={conversa}
                    ajustes={ajustes}
                    semCredencial={semCredencial}
                    modoEdicao={preview.modoEdicao}
                    onPainel={qual => (qual === 'editar' ? preview.alternarEdicao() : alternarPainel(qual))}
                  />
                </div>
              </div>
              {semCredencial && <CoberturaChat onConectado={lerCredencial} />}
            </div>
          </main>
        </div>
        {estudioAberto && (
          <Estudio
            conversa={conversa}
            ajustes={ajustes}
            coberto={painel !== null}
            onMudouSite={preview.discoMudou}
            onFechar={() => setEstudioAberto(false)}
          />
        )}
        <div
          className="workspace-site"
          data-editando={preview.modoEdicao || undefined}
          hidden={estudioAberto}
          inert={painelLargo}
        >
          <Divisor />
          <ColunaDoPreview preview={preview} />
        </div>
      </Moldura>
      <PerguntaDosProgramas site={site} />
    </Preparo>
  )
}
