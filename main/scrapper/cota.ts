import type { CotaDoMes } from '../../shared/registros/scrapper'

export async function lerCota(): Promise<CotaDoMes> {
  throw new Error('por fazer')
}

/** Books requests as soon as they are spent. */
export async function gastar(requisicoes: number): Promise<CotaDoMes> {
  throw new Error(`por fazer: ${requisicoes}`)
}
