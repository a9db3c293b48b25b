/*
 * Words the progress of a search by its phase; phases without a case of their own, `pronto` among
 * them, read like `buscando`.
 */
import type { ProgressoDaBusca } from '../../../shared/registros/scrapper'

export function textoDoProgresso({ fase, nicho, feitos, total, detalhe }: ProgressoDaBusca): string {
  switch (fase) {
    case 'guardando':
      return 'guardando o que encontrou…'
    case 'pesquisando':
      return `o Claude pesquisa as empresas · ${detalhe}`
    case 'lendo':
      return `"${nicho}" no mapa — ${feitos} de ${total}${detalhe && ` · ${detalhe}`}`
    default:
      return `procurando "${nicho}" — ${feitos} de ${total}`
  }
}
