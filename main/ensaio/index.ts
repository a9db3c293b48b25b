// What somebody who works on Mivo can put in place of the real thing, by variables of the environment. It's a program of its
// own, which main/index.ts loads in a source tree and packages leave out: there nobody may take the place of a host, of the
// page or of the makers' key.
import { pathToFileURL } from 'node:url'
import type { App } from 'electron'
import type { Ensaio } from '../aplicativo/ensaio'

export async function ensaiar(app: App): Promise<Ensaio> {
  const { MIVO_HOSTS, MIVO_ATUALIZADOR, MIVO_DEV_URL } = process.env
  if (MIVO_HOSTS) await (await import('./desvio')).desviar(MIVO_HOSTS, app)
  return {
    pagina: MIVO_DEV_URL,
    // The module exports the update client, as `updater`, and the public key of its releases, as `chave`.
    atualizador: MIVO_ATUALIZADOR && {
      empacotado: true,
      ...(await import(pathToFileURL(MIVO_ATUALIZADOR).href)),
    },
  }
}
