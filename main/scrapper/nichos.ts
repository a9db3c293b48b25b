/*
 * Sums the niches of all groups, which gives 0 while the list is empty.
 */
import type { GrupoDeNichos } from '../../shared/registros/scrapper'

export const GRUPOS: readonly GrupoDeNichos[] = []

export const TOTAL_DE_NICHOS = GRUPOS.reduce((soma, { nichos }) => soma + nichos.length, 0)
