// The desktop layer in a test's own process, for what shows pages over a window or unseen.
import { app } from '../../shell/app'
import { hosts } from '../../shell/host'

export async function subirCamada(dados: string): Promise<void> {
  await app.prepare(['--headless', `--user-data-dir=${dados}`])
  app.start()
  app.on('window-all-closed', () => {})
}

export const fecharCamada = () => Promise.all([...hosts].map(host => host.close()))
