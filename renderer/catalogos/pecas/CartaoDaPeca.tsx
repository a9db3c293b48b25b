/*
 * Draws one piece as a card: a cover button with a live thumbnail, and a foot with one action or
 * mark. The card keeps no state. The list tells it through props what applies, and its foot
 * buttons call functions that change the shared stores, from which the list then works out new
 * props. In the foot podeTirar is asked before tem, so a kept piece offers its removal in the
 * library and only carries a mark elsewhere.
 */
import { memo, useId } from 'react'
import type { PecaDaGaleria } from '../../../shared/registros/pecas'
import { Botao } from '../../base/controles/Botao'
import { baixarPeca, tirarPeca } from './baixados'
import { ehDaCasa } from './detalhe'
import { MiniaturaAsset } from './Miniatura'

type Props = {
  peca: PecaDaGaleria
  /** The piece is in the person's library. */
  tem: boolean
  /** The piece is being put there. */
  vindo: boolean
  /** The card stands in the library, and offers to take the piece out of it. */
  podeTirar: boolean
  /**
   * Takes the piece as an argument, so that one unchanging function serves all cards; a new one at
   * each drawing would defeat memo.
   */
  onAbrir: (peca: PecaDaGaleria) => void
}

/** Drawn once, whatever is typed in the search. */
export const CartaoDaPeca = memo(({ peca, tem, vindo, podeTirar, onAbrir }: Props) => {
  // The article and the cover take their accessible name from the title through this id, and the
  // foot buttons get it as sobre.
  const id = useId()
  const { nome, tipo, tags, autor, markup, css } = peca
  return (
    <article className="peca" data-minha={tem} aria-labelledby={id} tabIndex={-1}>
      <button type="button" className="peca-capa" aria-labelledby={id} onClick={() => onAbrir(peca)}>
        <MiniaturaAsset
          markup={markup}
          css={css}
          altura={186}
          ajuste={tipo === 'bloco' ? 'pagina' : 'peca'}
          dePerto="se couber"
        />
        <strong id={id}>{nome}</strong>
        <span>{tags.slice(0, 3).join(' · ')}</span>
      </button>
      <div className="peca-pe">
        <span
          className="uma-linha"
          data-dica={ehDaCasa(peca) ? 'escrito para o Mivo' : `peça de ${autor}, sob licença MIT`}
        >
          {autor}
        </span>
        {podeTirar ? (
          <Botao tom="quieto" dica="tirar da sua biblioteca" sobre={id} onClick={() => tirarPeca(peca)}>
            tirar
          </Botao>
        ) : tem ? (
          <span className="peca-guardada" data-dica="já está na sua biblioteca">
            ✓ na biblioteca
          </span>
        ) : (
          <Botao ocupado={vindo && 'baixando'} sobre={id} onClick={() => baixarPeca(peca)}>
            baixar
          </Botao>
        )}
      </div>
    </article>
  )
})
