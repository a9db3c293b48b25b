/*
 * Owns what lasts as long as one site is open: its conversation, its preview, the open panel and
 * the Estudio switch. Observables in guardados and the credential state come from the parent. A
 * finished turn adds its cost to the site's settings and raises versaoDoDisco, which the preview
 * raises too through aoMudarDisco and which the rail receives. The chat column shows either Fluxo
 * or EditorVisual, depending on the preview's edit mode.
 */
import { useEffect, useEffectEvent, useState } from 'react'
import type { ProjectSummary } from '../../shared/registros/sites'
import { useAjustes } from '../ajustes/ajustes'
import { avisar } from '../avisos/avisos'
import { Conversa } from '../chat/conversa'
import { Fluxo } from '../chat/Fluxo'
import { Compositor } from '../compositor/Compositor'
import { caixaDe } from '../compositor/caixa'
import { CoberturaChat } from '../conta/CoberturaChat'
import { EditorVisual } from '../editor/EditorVisual'
import { ColunaDoPreview } from '../preview/ColunaDoPreview'
import { usePreview } from '../preview/usePreview'
import { Cabecalho } from './Cabecalho'
import { Console } from './Console'
import { Divisor } from './Divisor'
import { Estudio } from './Estudio'
import { Moldura } from './Moldura'
import { PainelDoSite } from './PainelDoSite'
import { Preparo } from './Preparo'
import type { PainelId } from './paineis'
import { Trilho } from './Trilho'
import { useAjustesDoSite } from './useAjustesDoSite'
import type { Guardados } from './Workspace'

/**
 * The credential is judged by the parent; here semCredencial only blocks the chat's content and
 * shows the cover, which reports back through onConectado.
 */
type Props = {
  site: ProjectSummary
  guardados: Guardados
  semCredencial: boolean
  onConectado: () => void
  onVoltar: () => void
}

/** Everything that begins when a site opens and ends when it is left. */
export function SiteAberto({ site, guardados, semCredencial, onConectado, onVoltar }: Props) {
  const { escolhasDoPreview, saidaAberta, larguraDoChat } = guardados
  // One box for the site, shared by the conversation, the preview, Fluxo and Compositor, so that
  // they all work on the same text.
  const caixa = caixaDe(site.id)
  const instrucao = useAjustes()?.instrucaoContexto ?? ''
  const ajustes = useAjustesDoSite(site.id)
  const [painel, setPainel] = useState<PainelId | null>(null)
  // Must match the panel that PainelDoSite draws wide, as it decides when the preview is covered
  // and inert.
  const painelLargo = painel === 'conexoes'
  const [estudioAberto, setEstudioAberto] = useState(false)

  /** Grows whenever the site's files may have changed. */
  const [versaoDoDisco, setVersaoDoDisco] = useState(0)
  // Made anew with each render, yet an old copy counts just as well, since the updater starts from
  // the current number.
  const aoMudarDisco = () => setVersaoDoDisco(versao => versao + 1)

  // Created once per mount with the site and box of the first render, so another site needs a new
  // mount.
  const [conversa] = useState(
    () =>
      new Conversa({
        projectId: site.id,
        caixa,
        // This callback stays the one of the first render for the conversation's whole life.
        // somarGasto must therefore not depend on values of a later render, such as the sum shown
        // at that time.
        aoFimDoTurno: custoUsd => {
          ajustes.somarGasto(custoUsd)
          aoMudarDisco()
        },
      }),
  )
  // The value abrir returns serves as cleanup when the site is left.
  useEffect(() => conversa.abrir(), [conversa])

  const preview = usePreview({
    site,
    escolhas: escolhasDoPreview,
    caixa,
    coberto: estudioAberto || painelLargo,
    // The chat is inert behind an open panel, so choosing an element closes the panel to bring the
    // box within reach.
    aoEscolher: () => setPainel(null),
    aoMudarDisco,
  })

  // The edit mode has the conversation's place: whoever writes to the agent goes back there, and its questions are told.
  const aoMudarConversa = useEffectEvent(() => {
    // Outside the edit mode the conversation is in view and needs no notice, and the toggle below
    // would turn the mode on.
    if (!preview.modoEdicao) return
    // Only the newest item counts; an empty list gives undefined and nothing happens.
    const ultimo = conversa.itens.valor.at(-1)?.k
    if (ultimo === 'user') preview.alternarEdicao()
    if (ultimo === 'aprova') avisar('o agente espera sua resposta — saia da edição para ver', 'trabalho')
  })
  // Subscribes once per conversation; the effect event still reads the current preview.modoEdicao.
  useEffect(() => conversa.itens.ouvir(() => aoMudarConversa()), [conversa])

  // Asking for the open panel closes it: deploy after deploy gives null, biblioteca after deploy
  // gives biblioteca.
  const alternarPainel = (qual: PainelId) => setPainel(aberto => (aberto === qual ? null : qual))
  function alternarEstudio() {
    // Runs on the way in only. The open panel and the edit mode stay as they are.
    if (!estudioAberto) preview.fecharFerramenta()
    setEstudioAberto(!estudioAberto)
  }

  // The chat and the site's column are hidden under the Estudio rather than removed, so their
  // components keep their state until it closes.
  return (
    <Preparo site={site} onVoltar={onVoltar}>
      <Moldura larguraDoChat={larguraDoChat}>
        <div className="workspace-lado" data-dicas={!estudioAberto || undefined}>
          <Trilho
            site={site}
            trabalhando={conversa.trabalhando}
            versaoDoDisco={versaoDoDisco}
            painel={painel}
            onPainel={alternarPainel}
            estudioAberto={estudioAberto}
            onEstudio={alternarEstudio}
          />
          {painel && <PainelDoSite qual={painel} onFechar={() => setPainel(null)} />}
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
                  <EditorVisual alvo={preview.editando} onSair={preview.alternarEdicao} />
                ) : (
                  <Fluxo conversa={conversa} caixa={caixa} instrucao={instrucao} />
                )}
                <div className="chat-pe">
                  <Console aberto={saidaAberta} />
                  <Compositor
                    projeto={site}
                    conversa={conversa}
                    caixa={caixa}
                    semCredencial={semCredencial}
                    modoEdicao={preview.modoEdicao}
                    modelo={ajustes.atuais.model}
                    onModelo={model => ajustes.mudar({ model })}
                    forca={ajustes.atuais.forca}
                    onForca={forca => ajustes.mudar({ forca })}
                    custo={ajustes.atuais.gastoUsd}
                    teto={ajustes.atuais.budgetUsd}
                    onPainel={qual => (qual === 'editar' ? preview.alternarEdicao() : alternarPainel(qual))}
                  />
                </div>
              </div>
              {semCredencial && <CoberturaChat onConectado={onConectado} />}
            </div>
          </main>
        </div>
        {estudioAberto && <Estudio onFechar={() => setEstudioAberto(false)} />}
        <div className="workspace-site" hidden={estudioAberto} inert={painelLargo}>
          <Divisor largura={larguraDoChat} />
          <ColunaDoPreview preview={preview} />
        </div>
      </Moldura>
    </Preparo>
  )
}
