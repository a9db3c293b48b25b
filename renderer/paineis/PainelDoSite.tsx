/*
 * Defines the side panels of a site and draws the one asked for. The history and the project have
 * components of their own; the others get a common frame with a note on what they will hold. The
 * keys of `PAINEIS` are the source of the ids, and the compiler holds `FALTAM` to them: a new
 * panel needs a text there or has to be excluded, with a branch of its own in `PainelDoSite`.
 */
import type { ProjectSummary } from '../../shared/registros/sites'
import type { AjustesDoSite } from '../compositor/useAjustesDoSite'
import {
  IconeBiblioteca,
  IconeCheckpoints,
  IconeConexoes,
  IconeFerramentas,
  IconeProjeto,
  IconePublicar,
  IconeSkills,
} from '../controles/icones'
import { Painel } from '../controles/Painel'
import { Vazio } from '../controles/Vazio'
import type { Observavel } from '../observavel'
import { PainelCheckpoints } from './PainelCheckpoints'
import { PainelProjeto } from './PainelProjeto'

/** The side panels of a site. */
export const PAINEIS = {
  checkpoints: { titulo: 'histórico', icone: <IconeCheckpoints /> },
  biblioteca: { titulo: 'biblioteca', icone: <IconeBiblioteca /> },
  ferramentas: { titulo: 'ferramentas', icone: <IconeFerramentas /> },
  deploy: { titulo: 'publicar', icone: <IconePublicar /> },
  projeto: { titulo: 'projeto', icone: <IconeProjeto /> },
  skills: { titulo: 'skills', icone: <IconeSkills /> },
  conexoes: { titulo: 'conexões', icone: <IconeConexoes /> },
}

/**
 * Follows the keys above, so renaming one changes the ids that callers may pass.
 */
export type PainelId = keyof typeof PAINEIS

/** Reaches over the site as well. */
export const ehLargo = (painel: PainelId | null) => painel === 'conexoes'

/**
 * Skills and connections are panels too but aren't in this list. The order is its own and isn't
 * taken from `PAINEIS`.
 */
export const PAINEIS_DO_TRILHO = ['checkpoints', 'biblioteca', 'ferramentas', 'deploy', 'projeto'] as const

/** What the panels still to come are going to hold. */
const FALTAM: Record<
  Exclude<PainelId, 'checkpoints' | 'projeto'>,
  { conteudo: string; subtitulo?: string }
> = {
  biblioteca: { conteudo: 'componentes, identidades de cliente e os blocos que você salvar' },
  ferramentas: { conteudo: 'fotos do cliente, link de aprovação e terminal' },
  deploy: {
    conteudo: 'os lugares onde o site vai ao ar. na pasta dele, nesta máquina, publica-se pelo histórico',
  },
  skills: {
    conteudo: 'o que o agente sabe fazer neste projeto',
    subtitulo: 'ficam na máquina; ativas valem em todos os projetos',
  },
  conexoes: {
    conteudo: 'o que o agente pode alcançar fora da pasta',
    subtitulo: 'dão ferramenta nova ao agente. valem só para este site',
  },
}

type Props = {
  qual: PainelId
  site: ProjectSummary
  ajustes: AjustesDoSite
  /**
   * An observable and not a plain boolean, handed on as it is: this component doesn't subscribe to
   * it. Only the history panel receives it, along with `onVoltou`.
   */
  trabalhando: Observavel<boolean>
  /** The site's files are those of an earlier checkpoint. */
  onVoltou: () => void
  onFechar: () => void
}

export function PainelDoSite({ qual, site, ajustes, trabalhando, onVoltou, onFechar }: Props) {
  // These two early returns also narrow `qual`. Without them the lookup in `FALTAM` below wouldn't
  // compile, as it has no entry for either panel.
  if (qual === 'checkpoints')
    return (
      <PainelCheckpoints projeto={site} trabalhando={trabalhando} onVoltou={onVoltou} onFechar={onFechar} />
    )
  if (qual === 'projeto') return <PainelProjeto projeto={site} ajustes={ajustes} onFechar={onFechar} />
  // For `deploy` this gives the title "publicar", and `FALTAM` completes the sentence that begins
  // with "este painel vai ter". `subtitulo` is undefined where the entry has none. The frame is
  // keyed by `qual`, so going from one such panel to another mounts it anew.
  const { titulo, icone } = PAINEIS[qual]
  const { conteudo, subtitulo } = FALTAM[qual]
  return (
    <Painel key={qual} titulo={titulo} subtitulo={subtitulo} largo={ehLargo(qual)} onFechar={onFechar}>
      <Vazio icone={icone} titulo="ainda não está aqui" texto={`este painel vai ter ${conteudo}.`} />
    </Painel>
  )
}
