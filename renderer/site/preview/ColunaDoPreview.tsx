/*
 * Draws the preview column: the controls above, the frame for the running site, and a panel that
 * explains and starts it while nothing is shown. What it shows is derived from the `preview`
 * object on each render, and presses go back through that object's functions; the component itself
 * keeps only a ref to the run button. The frame is left empty here: its ref goes to `preview`,
 * which keeps the native view over it.
 */
import { type CSSProperties, type SyntheticEvent, useRef } from 'react'
import type { EtapaDoDev } from '../../../shared/registros/sites'
import { Botao } from '../../base/controles/Botao'
import { IconeJanela } from '../../base/controles/icones'
import { Segmentado } from '../../base/controles/Segmentado'
import { Ponto } from '../../base/controles/Sinais'
import { Vazio } from '../../base/controles/Vazio'
import { LARGURAS } from './larguras'
import type { Preview } from './usePreview'
import './preview.css'

const CALADO = 'ele está no ar, mas a página não abriu. peça o conserto no chat, ou rode de novo.'

/** What a person who looks for the site has to know besides. */
function recadoDa(etapa: EtapaDoDev | null): string | null {
  if (etapa?.passo === 'instalando') return etapa.detalhe
  // Null leaves the panel's usual sentence about localhost in place.
  if (etapa?.passo !== 'falhou') return null
  return 'ele não subiu, e a saída diz o motivo. peça o conserto no chat, ou rode de novo.'
}

/** The running site with its controls. Nothing may be drawn over the site: balloons are the system's own (`title`). */
export function ColunaDoPreview({ preview }: { preview: Preview }) {
  const { porta, largura, rodando, subindo, carregou, calado, ferramentaAberta, inspecionando } = preview
  // This button is drawn in every state, so the focus can always go to it.
  const botaoDeRodar = useRef<HTMLButtonElement>(null)
  // A tool takes the site's place, so width, inspector and reload are disabled then even while the
  // server runs.
  const semSite = !rodando || ferramentaAberta
  // Once the wait for a page has run out, `calado` frees the panel's button again, though the
  // server still counts as running.
  const ocupado = subindo || (rodando && !calado)
  // `calado` goes first: the server did start, so its stage has nothing to say about the missing
  // page.
  const recado = calado ? CALADO : recadoDa(preview.etapa)
  // A tool gets the full width whatever was chosen for the site: with 'mobile' chosen, `teto` is
  // '100%' while the tool is open and '375px' after. The `!` holds because `LarguraId` is taken
  // from this same list.
  const { teto } = LARGURAS.find(({ valor }) => valor === (ferramentaAberta ? 'cheio' : largura))!

  /** What was pressed may be gone or disabled in a moment; the focus goes on from here. */
  const comFoco = (acao: () => void) => (evento: SyntheticEvent) => {
    // Without this, submitting the form would load the whole page anew.
    evento.preventDefault()
    // This comes before the action, because an element that gets disabled or removed loses the
    // focus.
    botaoDeRodar.current?.focus()
    acao()
  }

  // Enter in the port field submits the form just as the button does. An emptied field gives
  // Number('') = 0 and so null, never port 0. The panel stays mounted behind the site, and `inert`
  // keeps the keyboard and screen readers out of it meanwhile.
  return (
    <section className="preview" aria-label="preview">
      <div className="preview-cabecalho">
        <div>
          <form noValidate onSubmit={comFoco(preview.alternarDev)}>
            <Botao
              ref={botaoDeRodar}
              type="submit"
              // The agent has a button with the same word.
              aria-label={rodando ? 'parar o site' : undefined}
              ocupado={subindo}
            >
              {rodando ? 'parar' : 'rodar'}
            </Botao>
            <label className="preview-porta" data-no-ar={rodando || undefined}>
              <Ponto tom={rodando ? 'ok' : 'parado'} nome={rodando ? 'no ar' : 'parado'} />
              localhost:
              <input
                type="number"
                aria-label="porta"
                placeholder="5173"
                value={porta ?? ''}
                disabled={rodando}
                onChange={evento => preview.setPorta(Number(evento.target.value) || null)}
              />
            </label>
          </form>
          <Segmentado
            nome="largura do site"
            opcoes={LARGURAS}
            valor={largura}
            onEscolher={preview.setLargura}
            disabled={semSite}
          />
          <Botao
            tom="quieto"
            aria-pressed={inspecionando}
            title="clique num elemento do site para trazê-lo ao chat"
            disabled={semSite}
            onClick={preview.alternarInspetor}
          >
            inspecionar
          </Botao>
        </div>
        <div>
          {ferramentaAberta && (
            <Botao tom="quieto" onClick={comFoco(preview.fecharFerramenta)}>
              fechar ferramenta
            </Botao>
          )}
          <Botao tom="quieto" disabled={semSite} onClick={preview.recarregar}>
            recarregar
          </Botao>
          <Botao tom="quieto" disabled={!rodando} onClick={preview.abrirNoNavegador}>
            abrir no navegador
          </Botao>
        </div>
      </div>
      <div className="preview-vao" data-coberto={(rodando && carregou) || ferramentaAberta || undefined}>
        <div ref={preview.moldura} className="preview-moldura" style={{ '--teto': teto } as CSSProperties} />
        <div className="preview-vazio" inert={(rodando && !calado) || ferramentaAberta}>
          <Vazio
            icone={<IconeJanela />}
            titulo="o site roda aqui do lado"
            texto="localhost na sua máquina, com recarga automática a cada mudança."
          >
            {recado ? <p role="status">{recado}</p> : <p>localhost é este computador: só você vê o site.</p>}
            <Botao tom="principal" disabled={ocupado} onClick={comFoco(preview.rodar)}>
              {ocupado ? 'subindo' : 'rodar agora'}
            </Botao>
          </Vazio>
        </div>
      </div>
    </section>
  )
}
