/*
 * Describes the side panels in one table and draws whichever is asked for. The keys of PAINEIS are
 * the panel ids, so the type, the rail's list and the lookup all follow from it. For now each
 * panel shows the same empty state, with conteudo completing its sentence.
 */
import {
  IconeBiblioteca,
  IconeConexoes,
  IconeFerramentas,
  IconeHistorico,
  IconeProjeto,
  IconePublicar,
  IconeSkills,
} from '../pecas/icones'
import { Painel } from '../pecas/Painel'
import { Vazio } from '../pecas/Vazio'

/** The side panels of a site, and what each is going to hold. */
export const PAINEIS = {
  checkpoints: {
    titulo: 'histórico',
    icone: <IconeHistorico />,
    conteudo: 'os pontos a que o site pode voltar',
  },
  biblioteca: {
    titulo: 'biblioteca',
    icone: <IconeBiblioteca />,
    conteudo: 'componentes, identidades de cliente e os blocos que você salvar',
  },
  ferramentas: {
    titulo: 'ferramentas',
    icone: <IconeFerramentas />,
    conteudo: 'fotos do cliente, link de aprovação e terminal',
  },
  deploy: { titulo: 'publicar', icone: <IconePublicar />, conteudo: 'os lugares onde o site vai ao ar' },
  projeto: {
    titulo: 'projeto',
    icone: <IconeProjeto />,
    conteudo: 'modelo, teto de gasto e os arquivos do site',
  },
  skills: { titulo: 'skills', icone: <IconeSkills />, conteudo: 'o que o agente sabe fazer neste projeto' },
  conexoes: {
    titulo: 'conexões',
    icone: <IconeConexoes />,
    conteudo: 'o que o agente pode alcançar fora da pasta',
  },
}

/**
 * A new entry in PAINEIS widens this type by itself.
 */
export type PainelId = keyof typeof PAINEIS

/**
 * The order is that of the list, not of PAINEIS. skills and conexoes are left out, though
 * PainelDoSite can draw them.
 */
export const PAINEIS_DO_TRILHO = ['checkpoints', 'biblioteca', 'ferramentas', 'deploy', 'projeto'] as const

export function PainelDoSite({ qual, onFechar }: { qual: PainelId; onFechar: () => void }) {
  const { titulo, icone, conteudo } = PAINEIS[qual]
  // The key makes React mount a fresh Painel for each id instead of carrying state from one panel
  // to the next. SiteAberto tests for conexoes as well to make the preview inert, so both places
  // must agree on which panel is wide.
  return (
    <Painel key={qual} titulo={titulo} largo={qual === 'conexoes'} onFechar={onFechar}>
      <Vazio icone={icone} titulo="ainda não está aqui" texto={`este painel vai ter ${conteudo}.`} />
    </Painel>
  )
}
