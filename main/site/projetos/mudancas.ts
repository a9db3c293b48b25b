/** How often each site has changed since the application started, by working copy. */
const vezes = new Map<string, number>()

/** To be called after every change of a site's files that Mivo makes, or lets somebody make. */
export const anotarMudanca = (realRoot: string): void => void vezes.set(realRoot, mudancasEm(realRoot) + 1)

/** Whoever reads a site's files for minutes compares this before and after: another number means a mixture of two versions. */
export const mudancasEm = (realRoot: string): number => vezes.get(realRoot) ?? 0
