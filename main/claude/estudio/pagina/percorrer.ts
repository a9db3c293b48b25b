// Scrolls the page once to its end and back. Much of what is further down comes only when a visitor comes near, and which menu
// stays in the window shows only then.
import { raiz } from '../../../aplicativo/vistas/pagina/leitura'
import { linksDoMenu } from './menu'

const PASSOS = 20
const PASSO_MS = 100

const ir = (top: number) => {
  scrollTo({ top, behavior: 'instant' })
  return new Promise(chegou => setTimeout(chegou, PASSO_MS))
}

/** Whether the menu stays. */
export default async function percorrer(): Promise<boolean> {
  const [link] = linksDoMenu()
  let fica = false
  for (let passo = 1; passo <= PASSOS && passo * innerHeight < raiz.scrollHeight; passo++) {
    await ir(passo * innerHeight)
    const { top = -1, height = 0 } = link?.getBoundingClientRect() ?? {}
    fica = height > 0 && top >= 0 && top < innerHeight
  }
  await ir(0)
  return fica
}
