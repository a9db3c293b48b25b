import type { PrintDoSite } from '../../../shared/registros/scrapper'

export async function fotoGuardada(_site: string, _celular: boolean): Promise<PrintDoSite | null> {
  return null
}

export async function fotoDoSite(_site: string): Promise<PrintDoSite | null> {
  return null
}
