import { useState } from 'react'
import type { ProjectSummary } from '../../../shared/registros/sites'
import { Painel } from '../../base/controles/Painel'
import { AbaAssets } from './AbaAssets'
import { AbaBlocos } from './AbaBlocos'
import { AbaKits } from './AbaKits'
import './biblioteca.css'

const ABAS = [
  { id: 'assets', texto: 'componentes' },
  { id: 'kits', texto: 'brand kits' },
  { id: 'blocos', texto: 'blocos salvos' },
] as const

type Props = {
  projeto: ProjectSummary
  /** Puts a text into the chat box and closes the panel. */
  onPrompt: (texto: string) => void
  onFechar: () => void
}

/** What the person has for all of their sites, to be put into this one. */
export function PainelBiblioteca({ projeto, onPrompt, onFechar }: Props) {
  const [aba, setAba] = useState<(typeof ABAS)[number]['id']>('assets')
  return (
    <Painel
      titulo="biblioteca"
      subtitulo="componentes, identidade de cliente e blocos que você salvou"
      abas={{ abas: ABAS, atual: aba, onTrocar: setAba }}
      onFechar={onFechar}
    >
      {aba === 'assets' && <AbaAssets projectId={projeto.id} />}
      {aba === 'kits' && <AbaKits onPrompt={onPrompt} />}
      {aba === 'blocos' && <AbaBlocos projectId={projeto.id} onPrompt={onPrompt} />}
    </Painel>
  )
}
