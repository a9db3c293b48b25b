import { Separador } from '../../base/controles/Separador'

const ALTURA_MIN = 120
const ALTURA_MAX = 620
const ALTURA_PADRAO = 208
const ONDE = 'mivo.estrutura.altura'

const alturaPossivel = (pedida: number) => Math.min(Math.max(Math.round(pedida), ALTURA_MIN), ALTURA_MAX)

/** How high the person wants the structure below the editor's fields. */
export function lerAltura(): number {
  const guardada = Number(localStorage.getItem(ONDE))
  return guardada >= ALTURA_MIN ? alturaPossivel(guardada) : ALTURA_PADRAO
}

type Props = { altura: number; onMudar: (altura: number) => void }

/** The upper edge of the structure. */
export const BordaDaEstrutura = ({ altura, onMudar }: Props) => (
  <Separador
    className="estrutura-borda"
    nome="altura da estrutura"
    valor={altura}
    min={ALTURA_MIN}
    max={ALTURA_MAX}
    // A low window shows less than the person chose, and a change begins with what is seen.
    medir={borda => borda.parentElement!.offsetHeight}
    onMudar={pedida => onMudar(alturaPossivel(pedida))}
    onSoltar={() => localStorage.setItem(ONDE, `${altura}`)}
  />
)
