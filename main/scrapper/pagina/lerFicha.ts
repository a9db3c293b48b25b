import { todos } from '../../aplicativo/vistas/pagina/leitura'
import type { FichaDoMapa } from '../busca/googleMaps/situacaoDaPagina'

/** The lines with what Google knows of a business. Each has an id, and only some businesses have all of them. */
const LINHAS = '[role="main"] [data-item-id]'
const DO_SITE = 'authority'

/** Null while the business isn't shown, or if the page isn't made as it was. */
export default function lerFicha(): FichaDoMapa | null {
  const linhas = todos(LINHAS).map(linha => ({
    id: linha.getAttribute('data-item-id') ?? '',
    link: (linha as HTMLAnchorElement).href as string | undefined,
  }))
  if (!linhas.length) return null
  const links = linhas.filter(({ link }) => link?.startsWith('http'))
  return {
    site: links.find(({ id }) => id === DO_SITE)?.link ?? '',
    outros: links.filter(({ id }) => id !== DO_SITE).map(({ link }) => link!),
  }
}
