/*
 * Lists the chosen areas, each with a slider for its radius and a button that removes it. It keeps
 * no state: every change goes up through a callback, and the new pins come back as props. An area
 * is known by its position alone, so the callbacks must use the index in the same array that was
 * drawn.
 */
import type { CSSProperties } from 'react'
import type { Pin } from '../../../shared/registros/scrapper'
import { mostrarInteiro } from '../../base/catalogo/Catalogo'
import { Botao } from '../../base/controles/Botao'
import { semPerderFoco } from '../../base/controles/foco'
import '../../base/controles/valores.css'

/**
 * In km. It is both the end of the slider and the divisor of its filled part, so the two can't
 * drift apart.
 */
const RAIO_MAXIMO = 50

type Props = {
  pins: readonly Pin[]
  /**
   * Locks sliders and buttons; the caller sets it while a search runs.
   */
  travadas: boolean
  onRaio: (i: number, raioKm: number) => void
  onRemover: (i: number) => void
}

/** The areas by their names, in the order in which they were placed. */
export const Areas = ({ pins, travadas, onRaio, onRemover }: Props) => (
  <ul className="areas">
    {pins.map(({ rotulo, raioKm }, i) => {
      // Another area has the same label. Both then get their position: "Centro" in first and third
      // place become "Centro (1)" and "Centro (3)". An empty label in second place gives "Área 2",
      // so that a screen reader can tell the controls apart.
      const xara = pins.some((outro, j) => j !== i && outro.rotulo === rotulo)
      const nome = !rotulo ? `Área ${i + 1}` : xara ? `${rotulo} (${i + 1})` : rotulo
      // The slider starts at 1, not 0, so the filled part leaves that 1 out on both sides: 1 km
      // gives 0, 8 km gives 7/49, 50 km gives 1.
      return (
        // biome-ignore lint/suspicious/noArrayIndexKey: two areas may have the same place and name
        <li key={i} tabIndex={-1}>
          <strong className="uma-linha" onPointerEnter={mostrarInteiro}>
            {nome}
          </strong>
          <span className="regua">
            <input
              type="range"
              aria-label={`raio de ${nome}`}
              aria-valuetext={`${raioKm} km`}
              min={1}
              max={RAIO_MAXIMO}
              value={raioKm}
              disabled={travadas}
              style={{ '--parte': (raioKm - 1) / (RAIO_MAXIMO - 1) } as CSSProperties}
              onChange={({ target }) => onRaio(i, Number(target.value))}
            />
          </span>
          <span>{raioKm} km</span>
          <Botao
            tom="elo"
            aria-label={`remover ${nome}`}
            disabled={travadas}
            onClick={() => semPerderFoco(() => onRemover(i))}
          >
            remover
          </Botao>
        </li>
      )
    })}
  </ul>
)
