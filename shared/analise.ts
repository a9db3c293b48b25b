import type { Analise } from './registros/scrapper'

/** Marks a site that opened and showed nothing of itself, as when it keeps programs out: it may have any fault, or none. */
export const NAO_VISTO = 'nao_visto'

export const naoVisto = ({ achados }: Analise) => achados.find(({ id }) => id === NAO_VISTO)
