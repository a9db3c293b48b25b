// Runs in the reviewed page. A browser doesn't tell a style sheet from elsewhere that never came from one that did.
import { documento } from '../../../aplicativo/vistas/pagina/leitura'
import { soLetras } from './folhas'

function abre(href: string): Promise<boolean> {
  const pedido = Object.assign(documento.createElement('link'), { rel: 'preload', as: 'style', href })
  return new Promise<boolean>(responder => {
    pedido.onload = () => responder(true)
    pedido.onerror = () => responder(false)
    documento.documentElement.append(pedido)
  }).finally(() => pedido.remove())
}

/** Whether the page has the style sheets that it takes from elsewhere. One of its own that is missing is its fault. */
export default async function vestida(): Promise<boolean> {
  const deFora = Array.from(documento.styleSheets, ({ href }) => href ?? '').filter(
    href => /^http/.test(href) && !href.startsWith(location.origin) && !soLetras(href),
  )
  return !(await Promise.all(deFora.map(abre))).includes(false)
}
