import type { PaginaDoSite } from '../../../shared/registros/sites'
import { iniciais } from '../../base/controles/iniciais'

/** The two letters on a page's button. */
export function sigla(nome: string): string {
  const [primeira = '', segunda] = nome.trim().split(/\s+/)
  return (segunda ? iniciais(primeira, 1) + iniciais(segunda, 1) : iniciais(primeira)) || '?'
}

/** All that is known of a page, in one line. */
export function rotuloLongo({ numero, nome, titulo, rel, entrada }: PaginaDoSite): string {
  const chamada = nome ?? titulo
  return `página ${numero} — ${chamada ? `${chamada} (${rel})` : rel}${entrada ? ' · abre o site' : ''}`
}
