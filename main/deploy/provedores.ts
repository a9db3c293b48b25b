/**
 * A request to publish through a server; both functions below answer null whatever they are given.
 */
export interface PedidoDeDeploy {
  server: string
  /** Relative to the working copy. */
  pasta: string
  nomeAlvo: string
  dominio: string | undefined
}

export const instrucaoDeploy = (_pedido: PedidoDeDeploy): string | null => null

export const instrucaoPromover = (_server: string, _nomeAlvo: string): string | null => null
