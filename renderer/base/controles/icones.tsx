// The interface's icons: line drawings that take the colour of the text around them. They say nothing to a screen reader;
// the control that holds one has the name.
import type { ReactNode } from 'react'
import type { Feature } from '../../../shared/features'
import './sinais.css'

/**
 * The frame of the icons: each is drawn on a grid of 24 by 24 and scaled to `tamanho`, and its
 * line shrinks along with it. At 17 a `traco` of 1.5 comes out about 1.06 pixels wide; at 13 it
 * takes a `traco` of 2 to get about the same.
 */
function Svg({
  tamanho = 17,
  traco = 1.5,
  className,
  children,
}: {
  tamanho?: number
  traco?: number
  className?: string
  children: ReactNode
}) {
  // Shapes have no fill, so whatever lies behind one shows through. Drawings that overlap must
  // leave the hidden lines out, and a solid part has to set its own fill and turn the stroke off.
  return (
    <svg
      className={className}
      width={tamanho}
      height={tamanho}
      viewBox="0 0 24 24"
      fill="none"
      stroke="currentColor"
      strokeWidth={traco}
      strokeLinecap="round"
      strokeLinejoin="round"
      aria-hidden="true"
      focusable="false"
    >
      {children}
    </svg>
  )
}

/**
 * Only the top sheet is a closed shape. The two below are open at the back, where the sheet above
 * would cover them.
 */
export const IconeSkills = () => (
  <Svg>
    <path d="M12 3 21 7.6 12 12.2 3 7.6Z" />
    <path d="m3.4 12 8.6 4.4 8.6-4.4" />
    <path d="m3.4 16.2 8.6 4.4 8.6-4.4" />
  </Svg>
)

/**
 * The second link is the first turned half round the centre: a point at (10, 14) comes back at
 * (14, 10). Change both together, or the chain goes lopsided.
 */
export const IconeConexoes = () => (
  <Svg>
    <path d="M10 14a4.2 4.2 0 0 0 6.2.3l2.9-2.9a4.2 4.2 0 0 0-6-6L11.6 7" />
    <path d="M14 10a4.2 4.2 0 0 0-6.2-.3l-2.9 2.9a4.2 4.2 0 0 0 6 6l1.5-1.6" />
  </Svg>
)

/**
 * The walls have no top edge and the door no bottom one: the awning and the floor line close them.
 */
export const IconeLoja = () => (
  <Svg>
    <path d="M4.5 4h15L21 9.2H3Z" />
    <path d="M4.8 9.4V20h14.4V9.4" />
    <path d="M10 20v-5.6h4V20" />
  </Svg>
)

/**
 * The shoulders end almost on the outer circle: (6.6, 19.1) is about 8.9 from the centre, and the
 * radius is 9.
 */
export const IconePessoa = () => (
  <Svg>
    <circle cx="12" cy="12" r="9" />
    <circle cx="12" cy="9.8" r="2.9" />
    <path d="M6.6 19.1c1-2.6 3-3.7 5.4-3.7s4.4 1.1 5.4 3.7" />
  </Svg>
)

/**
 * Each line breaks where its knob sits, or it would run through the unfilled circle. The upper
 * knob covers 12.9 to 18.1, so the line stops at 12.7 and goes on at 18.3. Moving a knob means
 * moving the gap.
 */
export const IconeAjustes = () => (
  <Svg>
    <path d="M3.5 8h9.2M18.3 8h2.2M3.5 16h5.2M14.3 16h6.2" />
    <circle cx="15.5" cy="8" r="2.6" />
    <circle cx="11.5" cy="16" r="2.6" />
  </Svg>
)

/**
 * The arc runs clockwise, but the arrowhead stands at its start, so the whole reads as turning
 * back.
 */
export const IconeCheckpoints = () => (
  <Svg>
    <path d="M4.2 8.2A8.8 8.8 0 1 1 3.2 12.6" />
    <path d="M3.7 3.8v4.6h4.6" />
    <path d="M12 7.4V12l3.2 2" />
  </Svg>
)

export const IconeDesfazer = () => (
  <Svg tamanho={13} traco={2}>
    <path d="M5.5 9A7.4 7.4 0 1 1 4.6 13" />
    <path d="M5 4.9v4.3h4.3" />
  </Svg>
)

/**
 * The four tiles are 6.8 wide with 2.8 between them, which leaves the same margin of 3.8 on every
 * side.
 */
export const IconeBiblioteca = () => (
  <Svg>
    <rect x="3.8" y="3.8" width="6.8" height="6.8" rx="1.6" />
    <rect x="13.4" y="3.8" width="6.8" height="6.8" rx="1.6" />
    <rect x="3.8" y="13.4" width="6.8" height="6.8" rx="1.6" />
    <rect x="13.4" y="13.4" width="6.8" height="6.8" rx="1.6" />
  </Svg>
)

export const IconeFerramentas = () => (
  <Svg>
    <path d="M14.3 6.2a4.6 4.6 0 0 1 5.7-1.7l-2.7 2.7.6 1.9 1.9.6 1.1-1.1a4.6 4.6 0 0 1-6 4.3L7.4 20.4a2 2 0 0 1-2.9-2.9l7.5-7.5" />
    <path d="m4 4 2.8.9 1 2.5 3.2 3.2M15.2 14.8l4.7 4.7" />
  </Svg>
)

export const IconePublicar = () => (
  <Svg>
    <path d="M12 15.5V3.8M7.6 8 12 3.6 16.4 8" />
    <path d="M4 13.5V18a2.2 2.2 0 0 0 2.2 2.2h11.6A2.2 2.2 0 0 0 20 18v-4.5" />
  </Svg>
)

/**
 * The same gaps around the knobs as in `IconeAjustes`, with the knobs at 9 and 16.
 */
export const IconeProjeto = () => (
  <Svg>
    <path d="M3.5 8h2.7M11.8 8h8.7M3.5 16h9.7M18.8 16h1.7" />
    <circle cx="9" cy="8" r="2.6" />
    <circle cx="16" cy="16" r="2.6" />
  </Svg>
)

export const IconeJanela = () => (
  <Svg tamanho={34} traco={1.4}>
    <rect x="3" y="4.5" width="18" height="15" rx="2.4" />
    <path d="M3 9.2h18" />
    <g fill="currentColor" stroke="none">
      <circle cx="5.9" cy="6.9" r=".75" />
      <circle cx="8.3" cy="6.9" r=".75" />
      <circle cx="10.7" cy="6.9" r=".75" />
    </g>
  </Svg>
)

/**
 * The window behind is an open line that starts and ends on the edges of the one in front, at
 * (7.6, 16.4) and (16.4, 7.6).
 */
export const IconeEstudio = () => (
  <Svg>
    <path d="M7.6 16.4H5.4A1.9 1.9 0 0 1 3.5 14.5V5.4a1.9 1.9 0 0 1 1.9-1.9h9.1a1.9 1.9 0 0 1 1.9 1.9v2.2" />
    <rect x="7.6" y="7.6" width="12.9" height="12.9" rx="1.9" />
    <path d="M7.6 11.7h12.9" />
  </Svg>
)

export const IconeFiltro = () => (
  <Svg tamanho={14} traco={1.7}>
    <path d="M4 5h16l-6.2 7.4V18l-3.6 2v-7.6Z" />
  </Svg>
)

export const IconeAlvo = () => (
  <Svg>
    <circle cx="12" cy="12" r="7.2" />
    <circle cx="12" cy="12" r="2.6" />
    <path d="M12 2.5v3.4M12 18.1v3.4M2.5 12h3.4M18.1 12h3.4" />
  </Svg>
)

export const IconeEditar = () => (
  <Svg>
    <path d="M4 20l.9-4.3L16.1 4.5a1.9 1.9 0 0 1 2.7 0l.7.7a1.9 1.9 0 0 1 0 2.7L8.3 19.1Z" />
    <path d="m14.2 6.4 3.4 3.4" />
  </Svg>
)

export const IconePasta = () => (
  <Svg>
    <path d="M3.5 18V6.5a1.9 1.9 0 0 1 1.9-1.9h3.9l2.3 2.6h7a1.9 1.9 0 0 1 1.9 1.9V18a1.9 1.9 0 0 1-1.9 1.9H5.4A1.9 1.9 0 0 1 3.5 18Z" />
  </Svg>
)

export const IconeVoltar = () => (
  <Svg>
    <path d="M14.5 5.5 8 12l6.5 6.5" />
  </Svg>
)

/**
 * The one icon here that carries a class, by which a stylesheet can reach it.
 */
export const IconeDivisa = () => (
  <Svg tamanho={13} className="divisa">
    <path d="m9.5 6 6 6-6 6" />
  </Svg>
)

export const IconeSeta = () => (
  <Svg>
    <path d="m6 9.5 6 6 6-6" />
  </Svg>
)

export const IconeForca = () => (
  <Svg>
    <path d="M5.2 18.2a9 9 0 1 1 13.6 0" />
    <path d="m12 13 4-4.6" />
  </Svg>
)

/**
 * The handle starts just outside the lens, whose edge on that diagonal is at about 14.95.
 */
export const IconeLupa = () => (
  <Svg>
    <circle cx="10.5" cy="10.5" r="6.3" />
    <path d="m15.2 15.2 5 5" />
  </Svg>
)

export const IconeFechar = () => (
  <Svg>
    <path d="m6.5 6.5 11 11M17.5 6.5l-11 11" />
  </Svg>
)

/** Leads out of the application. */
export const IconeLink = () => (
  <Svg tamanho={14} traco={2}>
    <path d="M12.5 4.5H6.5a2 2 0 0 0-2 2v11a2 2 0 0 0 2 2h11a2 2 0 0 0 2-2v-6" />
    <path d="M15.5 3.5h5v5M20 4l-8.5 8.5" />
  </Svg>
)

/** WhatsApp's mark. */
export const IconeZap = () => (
  <Svg tamanho={15}>
    <g fill="currentColor" stroke="none">
      <path
        fillRule="evenodd"
        d="M20.5 3.5A11.9 11.9 0 0 0 1.75 17.8L.1 24l6.3-1.65A11.9 11.9 0 0 0 20.5 3.5ZM12 21.8a9.9 9.9 0 0 1-5-1.4l-.4-.2-3.7 1 1-3.65-.25-.35A9.9 9.9 0 1 1 12 21.8Z"
      />
      <path d="M17.5 14.4c-.3-.15-1.75-.85-2-.95s-.5-.15-.7.15-.75.95-.95 1.15-.35.2-.65.1a8 8 0 0 1-2.4-1.5 9 9 0 0 1-1.65-2.05c-.15-.3 0-.45.15-.6l.45-.55c.15-.15.2-.3.3-.5s.05-.35 0-.5-.7-1.6-.95-2.2-.45-.5-.65-.5h-.55a1.1 1.1 0 0 0-.8.35 3.3 3.3 0 0 0-1.05 2.5c0 1.45 1.05 2.85 1.2 3.05s2.1 3.2 5.1 4.5c2.5 1.05 3 .85 3.55.8s1.75-.75 2-1.45.25-1.3.15-1.4-.25-.2-.55-.4Z" />
    </g>
  </Svg>
)

/** The look that is in force now: a moon for the dark one. */
export const IconeTema = ({ escuro }: { escuro: boolean }) => (
  <Svg>
    {escuro ? (
      <path d="M20 13.6A8.3 8.3 0 1 1 10.4 4a6.6 6.6 0 0 0 9.6 9.6Z" />
    ) : (
      <>
        <circle cx="12" cy="12" r="4" />
        <path d="M12 2.8v2.2M12 19v2.2M2.8 12H5M19 12h2.2M5.5 5.5l1.6 1.6M16.9 16.9l1.6 1.6M5.5 18.5l1.6-1.6M16.9 7.1l1.6-1.6" />
      </>
    )}
  </Svg>
)

/**
 * The keys are the names a feature may give as its `icone`. Each drawing here has to work without
 * props, since none are passed on: `IconeTema`, which needs `escuro`, would not fit.
 */
const DESENHOS = { estudio: IconeEstudio, alvo: IconeAlvo }

export function IconeDeFeature({ nome }: { nome: Feature['icone'] }) {
  // The capital letter matters: JSX takes a lower-case tag for an HTML element, not for the
  // component in the variable.
  const Icone = DESENHOS[nome]
  return <Icone />
}
