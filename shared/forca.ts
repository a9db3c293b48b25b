// How much agent a turn gets. The person picks one level for each site; it fixes how hard the model thinks, which
// tools it is offered and, with them, the size of the base prompt that every round pays for again.

export type ForcaId = 'leve' | 'normal' | 'alta' | 'intenso' | 'workflow'

export interface Forca {
  id: ForcaId
  nome: string
  nota: string
  esforco: 'low' | 'medium' | 'high' | 'xhigh'
  /** Every built-in tool that the agent is offered. */
  ferramentas: readonly string[]
  subagentes: boolean
  /** The size of the base prompt. It is measured, not computed, and changes when the tools do. */
  tokensDeBase: number
}

const CENTRAIS = ['Read', 'Write', 'Edit', 'Glob', 'Grep']
const AMPLAS = [...CENTRAIS, 'Bash', 'BashOutput', 'KillShell', 'WebFetch', 'WebSearch', 'Skill']

/** From the cheapest to the most capable, as the person sees them. */
export const FORCAS: readonly Forca[] = [
  {
    id: 'leve',
    nome: 'Low',
    nota: 'mudança pequena e direta: texto, cor, espaçamento. o mais barato.',
    esforco: 'low',
    ferramentas: CENTRAIS,
    subagentes: false,
    tokensDeBase: 3_215,
  },
  {
    id: 'normal',
    nome: 'Medium',
    nota: 'o dia a dia. lê, escreve, roda comando e usa as skills do projeto.',
    esforco: 'medium',
    ferramentas: [...CENTRAIS, 'Bash', 'Skill'],
    subagentes: false,
    tokensDeBase: 7_246,
  },
  {
    id: 'alta',
    nome: 'High',
    nota: 'site do zero, refatoração ampla. busca na web e usa suas skills.',
    esforco: 'high',
    ferramentas: AMPLAS,
    subagentes: false,
    tokensDeBase: 8_469,
  },
  {
    id: 'intenso',
    nome: 'xhigh',
    nota: 'pensa mais fundo antes de escrever. mesmo ferramental do High.',
    esforco: 'xhigh',
    ferramentas: AMPLAS,
    subagentes: false,
    tokensDeBase: 8_469,
  },
  {
    id: 'workflow',
    nome: 'Ultracode',
    nota: 'xhigh + workflows: divide o trabalho entre agentes em paralelo. o mais caro.',
    esforco: 'xhigh',
    // Sub-agents are reached through the tool "Task"; allowing them without offering it isn't enough.
    ferramentas: [...AMPLAS, 'TodoWrite', 'Task'],
    subagentes: true,
    tokensDeBase: 10_718,
  },
]

export const FORCA_PADRAO: ForcaId = 'normal'

export const forcaValida = (id: unknown): id is ForcaId => FORCAS.some(forca => forca.id === id)

/** The level of that id, or the default one. */
export const acharForca = (id: string): Forca =>
  FORCAS.find(forca => forca.id === id) ?? acharForca(FORCA_PADRAO)

/** How much smaller the base prompt is than that of the most capable level, in whole percent. */
export const economiaContraOTopo = (id: string): number =>
  Math.round((1 - acharForca(id).tokensDeBase / FORCAS.at(-1)!.tokensDeBase) * 100)
