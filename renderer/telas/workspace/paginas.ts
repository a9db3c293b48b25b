import type { PaginaDoSite } from '../../../shared/registros/sites'
import { iniciais } from '../../base/controles/iniciais'

/** Two letters for a page's name, as on its button. */
export function sigla(nome: string): string {
  const [primeira = '', segunda] = nome.trim().split(/\s+/)
  return (segunda ? iniciais(primeira, 1) + iniciais(segunda, 1) : iniciais(primeira)) || '?'
}

/** Everything about a page in one line. */
export function rotuloLongo({ numero, nome, titulo, rel, entrada }: PaginaDoSite): string {
  const chamada = nome ?? titulo
  return `página ${numero} — ${chamada ? `${chamada} (${rel})` : rel}${entrada ? ' · abre o site' : ''}`
}
