type Encerrar = (projectId: string) => unknown

const encerramentos: Encerrar[] = []

/**
 * To be called once by each part of the application that has something running for single sites, such as a server. It is told
 * of every site that is removed, also of those for which nothing runs.
 */
export const aoEncerrarSite = (encerrar: Encerrar): void => void encerramentos.push(encerrar)

/** Resolves when nothing of the site runs any more. */
export async function encerrarSite(projectId: string): Promise<void> {
  await Promise.all(encerramentos.map(encerrar => encerrar(projectId)))
}
