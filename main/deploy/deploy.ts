// Publishing a site to a host of the person's, so that what visitors see is always one whole site.
import type { DeployTarget, EnvioInterrompido, ProgressoDeDeploy } from '../../shared/registros/deploy'

export type Envio = { ok: true; arquivos: number } | { ok: false; erro?: string }

export interface Destino {
  alvo: DeployTarget
  senha: string
  onProgresso: (progresso: ProgressoDeDeploy) => void
}

/** Sends what the last build has left, and keeps it as a release. */
export async function publicar(_realRoot: string, _destino: Destino): Promise<Envio> {
  throw new Error('por fazer')
}

/** Sends a kept release again, to any target of the site. */
export async function republicar(_realRoot: string, _releaseId: string, _destino: Destino): Promise<Envio> {
  throw new Error('por fazer')
}

export async function testar(
  _destino: Omit<Destino, 'onProgresso'>,
): Promise<{ ok: boolean; erro?: string }> {
  throw new Error('por fazer')
}

/** The uploads that didn't come to their end, by the id of their target. */
export async function interrompidos(_realRoot: string): Promise<Record<string, EnvioInterrompido>> {
  return {}
}
