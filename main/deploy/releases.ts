import type { Release } from '../../shared/registros/deploy'

export async function listarReleases(_realRoot: string): Promise<Release[]> {
  return []
}
