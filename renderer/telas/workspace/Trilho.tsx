/*
 * Draws the rail from what its parent holds: it keeps no state of its own and reports clicks
 * through onPainel and onEstudio. Two observables, whether the agent works and how many client
 * comments wait, redraw it when they change. The panel buttons come from PAINEIS_DO_TRILHO, with
 * title, icon and hint looked up in PAINEIS.
 */
import { useEffect } from 'react'
import { pl } from '../../../shared/formatos'
import type { ProjectSummary } from '../../../shared/registros/sites'
import { useAjustes } from '../../aplicativo/ajustes/ajustes'
import { BotaoIcone } from '../../base/controles/Botao'
import { IconeEstudio, IconePasta } from '../../base/controles/icones'
import { Porta } from '../../base/controles/Porta'
import { type Observavel, useObservavel } from '../../base/observavel'
import type { Coluna } from '../../site/editor/coluna'
import { esperandoDe, lerRevisao } from '../ferramentas/revisao'
import { PAINEIS, PAINEIS_DO_TRILHO, type PainelId } from '../paineis/PainelDoSite'
import { PaginasDoSite } from './PaginasDoSite'
import './trilho.css'

/**
 * onPainel is also called for the panel that is already open; closing it on that second click is
 * the parent's part.
 */
type Props = {
  site: ProjectSummary
  coluna: Coluna
  trabalhando: Observavel<boolean>
  versaoDoDisco: number
  painel: PainelId | null
  onPainel: (qual: PainelId) => void
  estudioAberto: boolean
  onEstudio: () => void
}

/** The rail at the left: the open site with its pages, and below them its panels. */
export function Trilho(props: Props) {
  const { site, coluna, trabalhando, versaoDoDisco, painel, onPainel, estudioAberto, onEstudio } = props
  // Undefined while there are no settings yet, so the Estúdio button stays away until they say
  // yes.
  const estudioLigado = useAjustes()?.features.estudio
  const ocupado = useObservavel(trabalhando)
  const comentarios = useObservavel(esperandoDe(site.id))
  // The void makes the arrow return undefined, since React takes what an effect returns for its
  // cleanup.
  useEffect(() => void lerRevisao(site.id), [site.id])
  // With 0 comments the entry is false, so the button keeps its usual hint and gets no
  // data-novidade. With 2 the hint becomes the panel's title, a dash and the counted text, and the
  // empty string puts the attribute in place.
  const novidades: Partial<Record<PainelId, string | false>> = {
    ferramentas: comentarios > 0 && pl(comentarios, 'comentário do cliente', 'comentários do cliente'),
  }
  // React would write false into a data attribute as text, so data-trabalhando falls back to
  // undefined, which leaves it off.
  return (
    <nav className="trilho" aria-label={site.name} data-dicas-ao-lado>
      <span className="trilho-site" data-dica={site.name} data-trabalhando={ocupado || undefined}>
        <Porta nome={site.name} logo={site.logo} largura={34} />
      </span>
      <PaginasDoSite projectId={site.id} coluna={coluna} recarregarEm={versaoDoDisco} />
      <span className="trilho-vao" />
      {estudioLigado && (
        <BotaoIcone
          nome="Estúdio de referências"
          dica="Estúdio de referências — desenhar a partir das suas referências"
          marcado={estudioAberto}
          onClick={onEstudio}
        >
          <IconeEstudio />
        </BotaoIcone>
      )}
      {PAINEIS_DO_TRILHO.map(qual => (
        <BotaoIcone
          key={qual}
          nome={PAINEIS[qual].titulo}
          dica={novidades[qual] ? `${PAINEIS[qual].titulo} — ${novidades[qual]}` : PAINEIS[qual].dica}
          data-novidade={novidades[qual] ? '' : undefined}
          marcado={painel === qual}
          onClick={() => onPainel(qual)}
        >
          {PAINEIS[qual].icone}
        </BotaoIcone>
      ))}
      <BotaoIcone
        nome="abrir a pasta deste site"
        onClick={() => void mivo.memoria.abrirPasta(site.id).catch(() => undefined)}
      >
        <IconePasta />
      </BotaoIcone>
    </nav>
  )
}
