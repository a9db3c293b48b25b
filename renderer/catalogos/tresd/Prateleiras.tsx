/*
 * Draws the side column: the search field, the families with their shelves, and two filters. Text
 * and choice belong to the parent and change only through `onTexto` and `onEscolher`; the one
 * state kept here is which family stands open. Typed text and a shelf exclude each other on
 * screen, as no shelf is marked while there is text.
 */
import { useState } from 'react'
import { formatarNumero } from '../../../shared/formatos'
import { Filtro } from '../../base/catalogo/Catalogo'
import { Busca, Opcao } from '../../base/controles/Campos'
import { IconeDivisa } from '../../base/controles/icones'
import { useObservavel } from '../../base/observavel'
import { familias } from './familias'
import type { Escolha } from './useObjetos3D'

type Props = {
  texto: string
  onTexto: (texto: string) => void
  escolha: Escolha
  /**
   * Receives just the fields that change; the parent merges them into the choice it holds.
   */
  onEscolher: (mudou: Partial<Escolha>) => void
}

/** Families of shelves, of which one at most shows what it has. */
export function Prateleiras({ texto, onTexto, escolha, onEscolher }: Props) {
  // Starts at the chosen family and then goes its own way: opening another one to look inside
  // starts no search. An empty string means that all are closed, as after a second click on the
  // open one.
  const [aberta, setAberta] = useState(escolha.familia)
  const { familia, sub, populares, animados } = escolha
  return (
    <>
      <Busca placeholder="buscar em português" valor={texto} onMudar={onTexto} />
      {useObservavel(familias).map(({ id, nome, resumo, subs }) => (
        <div key={id}>
          <button
            type="button"
            className="catalogo-filtro"
            aria-expanded={id === aberta}
            aria-current={id === familia}
            data-dica={resumo}
            onClick={() => setAberta(id === aberta ? '' : id)}
          >
            <span className="uma-linha">{nome}</span>
            <small>{formatarNumero(subs.length)}</small>
            <IconeDivisa />
          </button>
          <div className="prateleiras">
            <div>
              {subs.map(prateleira => (
                <Filtro
                  key={prateleira.id}
                  nome={prateleira.nome}
                  atual={!texto.trim() && id === familia && prateleira.id === sub}
                  onEscolher={() => {
                    // Left in place, the text would keep the chosen shelf from being marked, and
                    // the count would go on speaking of the typed words.
                    onTexto('')
                    onEscolher({ familia: id, sub: prateleira.id })
                  }}
                />
              ))}
            </div>
          </div>
        </div>
      ))}
      <h2 className="miudo">Filtro</h2>
      <Opcao
        texto="mais curtidos primeiro"
        marcada={populares}
        onMudar={marcada => onEscolher({ populares: marcada })}
      />
      <Opcao
        texto="só modelos animados"
        marcada={animados}
        onMudar={marcada => onEscolher({ animados: marcada })}
      />
      <p className="miudo">
        o acervo é do Sketchfab, e está publicado em inglês — a busca traduz o que você digita.
      </p>
    </>
  )
}
