import { useRef, useState } from 'react'
import { useAoSair } from '../controles/aoSair'
import { Segmentado } from '../controles/Segmentado'
import { Linha, type Rotulado } from './Linha'
import { useMovimento } from './useMovimento'

export type Opcoes = readonly { valor: string; texto: string; nome?: string }[]

type Props = Rotulado & {
  valor: string | undefined
  opcoes: Opcoes
  /** Ends when the choice has been made, or refused. */
  onEscolher: (valor: string) => Promise<unknown>
}

/** A few choices. The arrow keys pass over those in between: only the one on which they rest is made. */
export function Escolha({ rotulo, titulo, opcoes, valor, onEscolher }: Props) {
  /** Shown until it has been made. */
  const [escolhida, setEscolhida] = useState<string | null>(null)
  const aFazer = useRef<string | null>(null)
  const { tecla, eventos } = useMovimento(fazer)
  useAoSair(fazer)

  async function fazer() {
    const { current: esta } = aFazer
    if (esta === null) return
    aFazer.current = null
    await onEscolher(esta)
    setEscolhida(atual => (atual === esta ? null : atual))
  }

  function escolher(esta: string) {
    setEscolhida(esta)
    aFazer.current = esta
    if (!tecla.current) void fazer()
  }

  return (
    <Linha rotulo={rotulo} titulo={titulo}>
      <div {...eventos}>
        <Segmentado nome={rotulo} opcoes={opcoes} valor={escolhida ?? valor} onEscolher={escolher} />
      </div>
    </Linha>
  )
}
