// Plays an installed Mivo 1.0.0 to the real update client. All that isn't real is how its requests travel: the client
// expects Electron's network, and gets Node's.
import { request } from 'node:http'
import { join } from 'node:path'
import { configureRequestOptions, configureRequestUrl, HttpExecutor } from 'builder-util-runtime'
import { AppImageUpdater } from 'electron-updater'

class PorNode extends HttpExecutor {
  createRequest = request

  download(url, destination, options) {
    const pedido = {}
    configureRequestUrl(url, pedido)
    configureRequestOptions(pedido)
    return new Promise((certo, errado) => {
      const callback = erro => (erro ? errado(erro) : certo())
      this.doDownload(
        pedido,
        { destination, options, callback, onCancel: () => {}, responseHandler: null },
        0,
      )
    })
  }
}

/** `pasta` holds what the package would say of its releases, and takes the downloads. */
export function clienteInstalado(pasta) {
  const updater = new AppImageUpdater(null, {
    version: '1.0.0',
    name: 'mivo',
    isPackaged: true,
    appUpdateConfigPath: join(pasta, 'app-update.yml'),
    userDataPath: pasta,
    baseCachePath: pasta,
    whenReady: async () => {},
  })
  updater.disableDifferentialDownload = true
  return Object.assign(updater, { httpExecutor: new PorNode() })
}
