import { naFila } from '../../base/disco/disco'
import type { ProjectRecord } from './projeto'

/**
 * What changes a site's files happens one step after the other, in the order of asking. A step never waits for the
 * person, nor for another step of the same site.
 */
export const naFilaDoSite = <T>(
  { realRoot }: Pick<ProjectRecord, 'realRoot'>,
  passo: () => Promise<T>,
): Promise<T> => naFila(realRoot, passo)
