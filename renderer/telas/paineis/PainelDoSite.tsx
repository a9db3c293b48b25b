import type { ReactNode } from 'react'
import { flushSync } from 'react-dom'
import type { ProjectSummary } from '../../../shared/registros/sites'
import {
  IconeBiblioteca,
  IconeCheckpoints,
  IconeConexoes,
  IconeFerramentas,
  IconeProjeto,
  IconePublicar,
  IconeSkills,
} from '../../base/controles/icones'
import { PainelBiblioteca } from '../../catalogos/biblioteca/PainelBiblioteca'
import type { Conversa } from '../../claude/chat/conversa'
import { porNaCaixa } from '../../claude/compositor/caixa'
import type { AjustesDoSite } from '../../claude/compositor/useAjustesDoSite'
import { PainelConexoes } from '../../claude/conexoes/PainelConexoes'
import { PainelSkills } from '../../claude/skills/PainelSkills'
import { PainelHospedagem } from '../../site/hospedagem/PainelHospedagem'
import { PainelFerramentas } from '../ferramentas/PainelFerramentas'
import { PainelCheckpoints } from './PainelCheckpoints'
import { PainelProjeto } from './PainelProjeto'

export type PainelId =
  'checkpoints' | 'biblioteca' | 'ferramentas' | 'deploy' | 'projeto' | 'skills' | 'conexoes'

/** The side panels of a site. */
export const PAINEIS: Record<PainelId, { titulo: string; dica?: string; icone: ReactNode }> = {
  checkpoints: { titulo: 'histórico', icone: <IconeCheckpoints /> },
  biblioteca: { titulo: 'biblioteca', icone: <IconeBiblioteca /> },
  ferramentas: { titulo: 'ferramentas', icone: <IconeFerramentas /> },
  deploy: {
    titulo: 'publicar',
    dica: 'publicar — na hospedagem, onde quem visita vê o site',
    icone: <IconePublicar />,
  },
  projeto: { titulo: 'projeto', icone: <IconeProjeto /> },
  skills: { titulo: 'skills', icone: <IconeSkills /> },
  conexoes: { titulo: 'conexões', icone: <IconeConexoes /> },
}

/** Whether the panel also covers the site. */
export const ehLargo = (painel: PainelId | null) => painel === 'conexoes'

export const PAINEIS_DO_TRILHO = ['checkpoints', 'biblioteca', 'ferramentas', 'deploy', 'projeto'] as const

type Props = {
  qual: PainelId
  site: ProjectSummary
  ajustes: AjustesDoSite
  conversa: Conversa
  /** The person has returned to a checkpoint, so the site's files have changed. */
  onVoltou: () => void
  /** Has another panel take this one's place. */
  onPainel: (qual: PainelId) => void
  /** Shows the page of a connector in the site's place. */
  onAbrirTela: (id: string) => void
  /** Closes whatever lies over the conversation. */
  onConversa: () => void
  onFechar: () => void
}

export function PainelDoSite(props: Props) {
  const { qual, site, ajustes, conversa, onVoltou, onPainel, onAbrirTela, onConversa, onFechar } = props
  const comuns = { projeto: site, onFechar }
  /** Puts what a panel has prepared for the agent into the chat box. The person sends it. */
  const onPrompt = (texto: string) => {
    flushSync(onConversa) // Below an open panel the chat box takes no focus.
    porNaCaixa(site.id, texto)
  }
  switch (qual) {
    case 'checkpoints':
      return (
        <PainelCheckpoints
          {...comuns}
          trabalhando={conversa.trabalhando}
          onVoltou={onVoltou}
          onHospedagem={() => onPainel('deploy')}
        />
      )
    case 'biblioteca':
      return <PainelBiblioteca {...comuns} onPrompt={onPrompt} />
    case 'ferramentas':
      return <PainelFerramentas {...comuns} conversa={conversa} onPrompt={onPrompt} />
    case 'deploy':
      return <PainelHospedagem {...comuns} />
    case 'projeto':
      return <PainelProjeto {...comuns} ajustes={ajustes} />
    case 'skills':
      return <PainelSkills onFechar={onFechar} />
    case 'conexoes':
      return <PainelConexoes {...comuns} onAbrirTela={onAbrirTela} />
  }
}
