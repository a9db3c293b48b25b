/*
 * Brings together the map, the areas, the choices and the price of a search. The choices live in
 * the hook's result that comes in as `escolhas`; the search itself lives outside React in
 * `procurada` and `progresso`, so it can go on when this screen is left. From the progress comes
 * `rodando`, which locks the controls, and from that `lendoMapa`, which gives the map's place to
 * the page being read. Only the open niche panel is state of this component.
 */
import { useRef, useState } from 'react'
import type { EstadoDoScrapper, GrupoDeNichos } from '../../../shared/registros/scrapper'
import { lugarDe, useLugar } from '../../base/controles/lugar'
import { useObservavel } from '../../base/observavel'
import { Mapa } from '../mapa/Mapa'
import { Areas } from './Areas'
import { BarraDeBusca } from './BarraDeBusca'
import { buscar, estadosDosPins, estaRodando, procurada, progresso } from './busca'
import { Cota } from './Cota'
import { Custo } from './Custo'
import type { EstadoDasEscolhas } from './escolhas'
import { PainelDeNichos } from './PainelDeNichos'
import { Progresso } from './Progresso'

type Props = {
  estado: EstadoDoScrapper
  grupos: readonly GrupoDeNichos[]
  escolhas: EstadoDasEscolhas
  /** A dialog lies over the screen, and the map's page may not show above it. */
  coberto: boolean
  /**
   * Asks the parent to read the state again once the key has been stored or forgotten.
   */
  onConfigurar: () => void
}

/** Where to search, for what, and what that will cost. */
export function Buscar({ estado, grupos, escolhas: todas, coberto, onConfigurar }: Props) {
  // `todas` is the choices together with the functions that change them; the inner `escolhas` is
  // the plain data that a search is started with.
  const { escolhas, podeBuscar, estimativa, mudar } = todas
  const { fonte, nichos, pins, campos } = escolhas
  const [escolhendo, setEscolhendo] = useState(false)
  // One element with three users: Mapa gets it as a ref, useLugar follows it, and lugarDe measures
  // it when a search begins.
  const area = useRef<HTMLDivElement>(null)

  // The areas of the search that was begun, which need not be those chosen now. estadosDosPins
  // gets both lists; before any search this one is empty.
  const areas = useObservavel(procurada)?.pins ?? []
  const atual = useObservavel(progresso)
  const rodando = estaRodando(atual)
  // True as well for who comes back to a search that was begun on an earlier visit.
  const lendoMapa = rodando && atual.fase === 'lendo'
  // Called on every render, as a hook must be; the condition goes in as an argument. It turns
  // false as soon as a dialog covers the screen, even in the middle of a reading.
  useLugar(area, lendoMapa && !coberto, mivo.scrapper.palco)

  // buscar gets a function and not a measured place, so the measuring is left until buscar asks
  // for it. The quota is shown for the API alone, since the local mode uses none of it. The typed
  // niche belongs to the choices and not to the panel, so closing the panel doesn't lose it.
  return (
    <>
      <div className="buscar-mapa" data-lendo={lendoMapa}>
        {lendoMapa && (
          <p className="uma-linha">lendo o Google Maps aqui dentro · o Claude está anotando os resultados</p>
        )}
        <Mapa
          area={area}
          pins={pins}
          estados={estadosDosPins(pins, areas, atual)}
          mapa={estado.mapa}
          onAdicionar={todas.adicionarPin}
          onMover={todas.moverPin}
        />
      </div>
      {pins.length > 0 && (
        <Areas pins={pins} travadas={rodando} onRaio={todas.mudarRaio} onRemover={todas.removerPin} />
      )}
      <BarraDeBusca
        escolhas={escolhas}
        temIa={estado.temIa}
        rodando={rodando}
        podeBuscar={podeBuscar}
        onMudar={mudar}
        onAbrirNichos={() => setEscolhendo(true)}
        onBuscar={() => buscar(escolhas, () => lugarDe(area.current!))}
      >
        {estimativa && <Custo estimativa={estimativa} fonte={fonte} campos={campos} />}
      </BarraDeBusca>
      {fonte === 'api' && <Cota estado={estado} onConfigurar={onConfigurar} />}
      {rodando && <Progresso {...atual} />}
      {escolhendo && (
        <PainelDeNichos
          grupos={grupos}
          escolhidos={nichos}
          digitado={todas.nichoDigitado}
          onDigitar={todas.setNichoDigitado}
          onAlternar={todas.alternarNicho}
          onLimpar={() => mudar({ nichos: [] })}
          onFechar={() => setEscolhendo(false)}
        />
      )}
    </>
  )
}
