// Which connectors are listed, by the group and the words that the person chooses.
import { simples } from '../../../shared/letras'
import type { ConexaoNoCatalogo } from '../../../shared/registros/conexoes'

export interface Escolha {
  /** Only what is on, only a group, or with null everything. */
  filtro: 'ligadas' | ConexaoNoCatalogo['grupo'] | null
  busca: string
  /** Ids of connectors that came while the person was searching: they are listed in any case. */
  novas: readonly string[]
}

export function escolher(
  conexoes: readonly ConexaoNoCatalogo[],
  estaLigada: (conexao: ConexaoNoCatalogo) => boolean,
  { filtro, busca, novas }: Escolha,
): ConexaoNoCatalogo[] {
  const procurado = simples(busca.trim())
  return conexoes.filter(conexao => {
    const { id, grupo, nome, resumo } = conexao
    if (novas.includes(id)) return true
    if (filtro && !(filtro === 'ligadas' ? estaLigada(conexao) : grupo === filtro)) return false
    return simples(`${nome} ${resumo}`).includes(procurado)
  })
}

/** The groups that occur, in the order in which they first do. */
export function gruposDe(conexoes: readonly ConexaoNoCatalogo[]) {
  const grupos = new Map<ConexaoNoCatalogo['grupo'], { nome: string; quantas: number }>()
  for (const { grupo, grupoNome } of conexoes) {
    const quantas = grupos.get(grupo)?.quantas ?? 0
    grupos.set(grupo, { nome: grupoNome, quantas: quantas + 1 })
  }
  return [...grupos]
}
