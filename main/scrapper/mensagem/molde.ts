import type { Molde } from '../../../shared/registros/scrapper'

export async function lerMolde(): Promise<Molde> {
  return { nome: '', variacoes: [] }
}

export async function gravarMolde(_molde: Molde): Promise<void> {}
