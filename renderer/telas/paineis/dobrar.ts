// An hour of work by hand leaves a checkpoint for each colour that was tried. Listed one by one, they would push what the
// person looks for out of sight, so neighbours that belong together are folded into one row.
import { pl } from '../../../shared/formatos'
import { MUDANCAS } from '../../../shared/mudancas'
import type { Checkpoint } from '../../../shared/registros/sites'

export interface Ponto extends Checkpoint {
  /** Null while that isn't known. */
  publicado: boolean | null
  /** How many checkpoints are newer. */
  depois: number
}

/** What a checkpoint tells of a change by hand: of what kind it is, and to what it was made. */
interface Mudado {
  especie?: string | undefined
  coisa?: string | undefined
}

interface Grupo extends Mudado {
  pontos: [Ponto, ...Ponto[]]
}

/** Two rows are read as fast as the one that would stand for them. */
const MINIMO = 3
const PAUSA_MS = 10 * 60_000

/** How each kind shows in a label, in which quick changes may stand side by side. */
const SINAIS = Object.entries(MUDANCAS).map(
  ([especie, feitos]) => [especie, new RegExp(`(^|, )(${feitos.join('|')})($|[:,]| em “)`)] as const,
)

function lerMudanca({ label, deClaude }: Ponto): Mudado {
  // A request may begin with the same words.
  if (deClaude) return {}
  const [achada, outra] = SINAIS.filter(([, sinal]) => sinal.test(label))
  if (!achada || outra) return {}
  const coisas = label.match(/“[^”]+”/g) ?? []
  return { especie: achada[0], coisa: coisas.length === 1 ? coisas[0] : undefined }
}

const emComum = (um: Mudado, outro: Mudado): Mudado => ({
  especie: um.especie === outro.especie ? um.especie : undefined,
  coisa: um.coisa === outro.coisa ? um.coisa : undefined,
})

/** Takes checkpoints as the history lists them, and answers its rows: some of one checkpoint, some of many. */
export function dobrar(pontos: readonly Ponto[]): Grupo['pontos'][] {
  const grupos: Grupo[] = []
  for (const ponto of pontos) {
    const mudado = lerMudanca(ponto)
    const grupo = grupos.at(-1)
    const anterior = grupo?.pontos.at(-1)
    const comum = grupo ? emComum(grupo, mudado) : {}
    const seguidos = anterior && Date.parse(anterior.at) - Date.parse(ponto.at) < PAUSA_MS
    // The latest published checkpoint is one that people look for.
    if (grupo && seguidos && anterior.publicado === ponto.publicado && (comum.especie || comum.coisa)) {
      grupo.pontos.push(ponto)
      Object.assign(grupo, comum)
    } else grupos.push({ ...mudado, pontos: [ponto] })
  }
  return grupos.flatMap(({ pontos }) =>
    pontos.length < MINIMO ? pontos.map((ponto): Grupo['pontos'] => [ponto]) : [pontos],
  )
}

/** "12 alterações de aparência em “Reserve sua mesa”" */
export function nomeDoGrupo(pontos: readonly Ponto[]): string {
  const { especie, coisa } = pontos.map(lerMudanca).reduce(emComum)
  return (
    pl(pontos.length, 'alteração', 'alterações') +
    (especie ? ` de ${especie}` : '') +
    (coisa ? ` em ${coisa}` : '')
  )
}
