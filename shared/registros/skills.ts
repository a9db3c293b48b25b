import type { Faixa, Monograma, Verbete } from './catalogo'

/** A skill that the application brings along. */
export interface SkillPropria {
  id: string
  nome: string
  tag: string
  resumo: string
  /** Switched on from the start. */
  padrao: boolean
}

export interface SkillDoSite extends SkillPropria {
  instalada: boolean
}

/** A skill that somebody published, and where it lies. */
interface SkillPublicada {
  id: string
  nome: string
  descricao: string
  repo: string
  caminho: string
  ramo: string
  autor: string
  licenca: string
  /** The licence allows any use. */
  livre: boolean
}

/** The repository that Mivo's own skills name as their source. */
export const DA_CASA = 'mivo/embutidas'

/** A skill in this machine's store. */
export interface SkillBaixada extends SkillPublicada {
  baixadaEm: string
  ativa: boolean
  /** Its text speaks of files that didn't come along. */
  incompleta: boolean
}

/** A skill of the community's registry. */
export interface SkillDoCatalogo extends SkillPublicada {
  categoria: string
  tags: string[]
  estrelas: number
  dono: string
  faixa: Faixa
  logoUrl: string
  monograma: Monograma
  verbete: Verbete | null
}

export interface PrateleiraDeSkills {
  id: string
  nome: string
  nota: string
  itens: SkillDoCatalogo[]
}

export interface EstadoDoCatalogo {
  temIndice: boolean
  guardadas: number
  livres: number
  atualizadoEm: string | null
  baixadoEm: string | null
  precisaAtualizar: boolean
  categorias: { categoria: string; quantas: number }[]
  autores: { autor: string; quantas: number }[]
  faixas: { faixa: Faixa; quantas: number }[]
  licencas: { licenca: string; quantas: number }[]
}

export interface ProgressoDoCatalogo {
  fase: 'resumo' | 'manifesto' | 'fragmentos' | 'gravando' | 'pronto'
  feitos: number
  total: number
  indexadas: number
}
