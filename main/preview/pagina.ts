// Which page of each site the preview shows. Edits and the agent's notes go by it; it is forgotten when the application
// ends.
import type { ProjectRecord } from '../projetos/projeto'

const abertas = new Map<string, string>()

export const abrirPagina = ({ id }: ProjectRecord, rel: string): void => void abertas.set(id, rel)

/** A site that is started shows its entry page. */
export const voltarAEntrada = ({ id }: ProjectRecord): void => void abertas.delete(id)

/** The one that the person chose, if any. */
export const paginaEscolhida = ({ id }: ProjectRecord): string | undefined => abertas.get(id)

/** Undefined for a site's "index.html" that nobody chose. */
export const paginaDe = (site: ProjectRecord): string | undefined => paginaEscolhida(site) ?? site.entrada
