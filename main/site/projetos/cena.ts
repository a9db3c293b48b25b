/**
 * The site that the person opened or started last. The preview belongs to it, and so does whatever the page hears of a
 * server or an agent: nothing in there names a site, so the page takes it for news of the one it shows.
 */
let emCena: string | undefined

export function entrarEmCena(projectId: string): void {
  emCena = projectId
}

export const estaEmCena = (projectId: string): boolean => emCena === undefined || emCena === projectId
