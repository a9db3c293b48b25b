// What the gallery shows, and how it's searched: Mivo's own page blocks, and after them the public collection.
import type { Envio } from '../../../shared/contrato'
import { simples } from '../../../shared/letras'
import type { PaginaDeBusca } from '../../../shared/registros/catalogo'
import type { Peca, PecaDaGaleria } from '../../../shared/registros/pecas'
import { pecasEmbutidas } from '../biblioteca/blocos'
import { paginar } from '../comum/paginar'

/** A piece with its words prepared for comparison, so that no search has to do it again. */
interface Exposta {
  peca: PecaDaGaleria
  palavras: string
}

const expor = (peca: PecaDaGaleria): Exposta => ({
  peca,
  palavras: simples([peca.nome, ...peca.tags, peca.autor].join(' ')),
})

export const montarGaleria = (colecao: readonly Peca[]): Exposta[] => [
  ...pecasEmbutidas().map(peca => expor({ ...peca, licenca: 'propria', fonte: 'Mivo' })),
  ...colecao.map(peca => expor({ ...peca, licenca: 'mit', fonte: `Uiverse · ${peca.autor}` })),
]

/** Every word has to be in a piece, in whatever order. */
export function buscar(
  galeria: readonly Exposta[],
  { busca, tipo, ...qual }: Envio<'MERCADO_ASSETS'>,
): PaginaDeBusca<PecaDaGaleria> {
  const termos = simples(busca).split(/\s+/)
  const achadas = galeria.filter(
    ({ peca, palavras }) => (!tipo || peca.tipo === tipo) && termos.every(termo => palavras.includes(termo)),
  )
  return paginar(
    achadas.map(({ peca }) => peca),
    qual,
  )
}
