import type { PaginaDoSite } from '../../shared/registros/sites'

/** Two letters for a page's name, as on its button. */
export function sigla(nome: string): string {
  const [primeira, segunda] = nome
    .trim()
    .split(/\s+/)
    .map(palavra => [...palavra])
  const letras = segunda ? [primeira![0], segunda[0]] : primeira!.slice(0, 2)
  return letras.join('').toUpperCase() || '?'
}

/** Everything about a page in one line. */
export function rotuloLongo({ numero, nome, titulo, rel, entrada }: PaginaDoSite): string {
  const chamada = nome ?? titulo
  return `página ${numero} — ${chamada ? `${chamada} (${rel})` : rel}${entrada ? ' · abre o site' : ''}`
}
