/*
 * Holds the state of the 3D catalog and hands it down: the choice of shelf and filters, the tab,
 * and the model being looked at. The text lives outside, in `busca`; with the choice it feeds one
 * call of `useObjetos3D`, whose result both the count and the showcase read. A change in the side
 * column updates text or choice and then brings the catalog tab back. Downloaded models come from
 * the shared `baixados`, so a finished download shows here without being passed along.
 */
import { useEffect, useRef, useState } from 'react'
import type { Baixado3D, Objeto3D } from '../../../shared/registros/tresd'
import { abrirPasta } from '../../base/avisos/abrirPasta'
import { AbasDoCatalogo } from '../../base/catalogo/AbasDoCatalogo'
import { Catalogo } from '../../base/catalogo/Catalogo'
import { quantos } from '../../base/catalogo/contagem'
import { Botao } from '../../base/controles/Botao'
import { type Observavel, useObservavel } from '../../base/observavel'
import { baixados, lerBaixados } from './baixados'
import { Contagem3D } from './Contagem3D'
import { lerFamilias } from './familias'
import { ListaDeBaixados } from './ListaDeBaixados'
import { Prateleiras } from './Prateleiras'
import { type Escolha, PRIMEIRA_ESCOLHA, useObjetos3D } from './useObjetos3D'
import { Visualizador3D } from './Visualizador3D'
import { Vitrine3D } from './Vitrine3D'
import './tresd.css'

type Props = {
  busca: Observavel<string>
  /** Asks which site a downloaded model goes into. */
  onLevar: (objeto: Baixado3D) => void
}

/** Models in three dimensions from two public collections. */
export function Mercado3D({ busca, onLevar }: Props) {
  const texto = useObservavel(busca)
  const meus = useObservavel(baixados)
  const [escolha, setEscolha] = useState<Escolha>(PRIMEIRA_ESCOLHA)
  const [aba, setAba] = useState<'catalogo' | 'baixados'>('catalogo')
  // Null keeps the viewer unmounted; closing it sets null again.
  const [visto, setVisto] = useState<Objeto3D | null>(null)
  const procura = useObjetos3D(texto, escolha)
  const galeria = useRef<HTMLDivElement>(null)
  useEffect(() => {
    // `lerFamilias` asks only while its list is empty, so a failed read gets another chance at the
    // next mount; `lerBaixados` reads the disk's list each time.
    void lerFamilias()
    void lerBaixados()
  }, [])

  /** Shows the catalog from its top, as a new search is always answered there. */
  function aoCatalogo() {
    setAba('catalogo')
    // The assertions hold because this runs only from handlers, when the div and the catalog in it
    // are mounted.
    const catalogo = galeria.current!.firstElementChild!
    // Scrolls only when the top has gone out of sight: at -300 it jumps back, at 40 the page stays
    // still.
    if (catalogo.getBoundingClientRect().top < 0) catalogo.scrollIntoView()
  }

  return (
    <div ref={galeria} className="galeria" tabIndex={-1}>
      <Catalogo
        lado={
          <Prateleiras
            texto={texto}
            escolha={escolha}
            onTexto={novo => {
              busca.mudar(novo)
              aoCatalogo()
            }}
            onEscolher={mudou => {
              // The column sends only what changed: `{ animados: true }` keeps the family, the
              // shelf and `populares` as they were.
              setEscolha({ ...escolha, ...mudou })
              aoCatalogo()
            }}
          />
        }
      >
        <AbasDoCatalogo
          nome="modelos 3D"
          abas={[
            { id: 'catalogo', texto: 'catálogo' },
            {
              id: 'baixados',
              texto: meus.length ? `baixados · ${meus.length}` : 'baixados',
              dica: 'o que você separou. fica nesta máquina e atravessa projetos',
            },
          ]}
          atual={aba}
          onTrocar={id => {
            setAba(id)
            if (id === 'baixados') void lerBaixados()
          }}
        >
          {aba === 'catalogo' ? (
            <Contagem3D {...procura} texto={texto} escolha={escolha} />
          ) : (
            <>
              {meus.length > 0 && `${quantos(meus.length, 'modelo', 'modelos')} · `}
              <Botao tom="elo" onClick={() => abrirPasta(mivo.tresd.abrirPasta())}>
                abrir a pasta
              </Botao>
            </>
          )}
        </AbasDoCatalogo>
        {aba === 'catalogo' ? (
          <Vitrine3D {...procura} onVer={setVisto} />
        ) : (
          <ListaDeBaixados objetos={meus} onLevar={onLevar} />
        )}
      </Catalogo>
      {visto && <Visualizador3D objeto={visto} onFechar={() => setVisto(null)} />}
    </div>
  )
}
