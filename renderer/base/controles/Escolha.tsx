import { LinhaDeCampo, type Rotulado } from './LinhaDeCampo'
import { Segmentado } from './Segmentado'
import { type Ligacao, useMovimento } from './useMovimento'

export type Opcoes = readonly { valor: string; texto: string; nome?: string }[]

/** A few choices. The arrow keys pass over those in between: only the one on which they rest is made. */
export function Escolha({ rotulo, titulo, opcoes, ...ligacao }: Rotulado & Ligacao & { opcoes: Opcoes }) {
  const { visto, escolher, eventos } = useMovimento(ligacao)
  return (
    <LinhaDeCampo rotulo={rotulo} titulo={titulo}>
      <div {...eventos}>
        <Segmentado nome={rotulo} opcoes={opcoes} valor={visto} onEscolher={escolher} />
      </div>
    </LinhaDeCampo>
  )
}
