import { Painel } from '../pecas/Painel'
import { Vazio } from '../pecas/Vazio'
import { PAINEIS, type PainelId } from './paineis'

export function PainelDoSite({ qual, onFechar }: { qual: PainelId; onFechar: () => void }) {
  const { titulo, icone, conteudo } = PAINEIS[qual]
  return (
    <Painel key={qual} titulo={titulo} largo={qual === 'conexoes'} onFechar={onFechar}>
      <Vazio icone={icone} titulo="ainda não está aqui" texto={`este painel vai ter ${conteudo}.`} />
    </Painel>
  )
}
