// Which connectors show.
import { simples } from '../../../shared/letras'
import type { ConexaoNoCatalogo } from '../../../shared/registros/conexoes'

export interface Escolha {
  /** What is on, a group, or everything. */
  filtro: 'ligadas' | ConexaoNoCatalogo['grupo'] | null
  busca: string
  /** Ids of those that show in any case: they came while the person was searching. */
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

/** In the order in which they first occur. */
export function gruposDe(conexoes: readonly ConexaoNoCatalogo[]) {
  const grupos = new Map<ConexaoNoCatalogo['grupo'], { nome: string; quantas: number }>()
  for (const { grupo, grupoNome } of conexoes) {
    const quantas = grupos.get(grupo)?.quantas ?? 0
    grupos.set(grupo, { nome: grupoNome, quantas: quantas + 1 })
  }
  return [...grupos]
}
