import { raiz } from '../../aplicativo/vistas/pagina/leitura'

/** More results come when the end of the list is seen. */
export default function rolarMapa(): void {
  const lista = raiz.querySelector('[role="feed"]')
  lista?.scrollTo({ top: lista.scrollHeight, behavior: 'smooth' })
}
