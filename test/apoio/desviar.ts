import { app } from 'electron'
import { desviar as desviarEm } from '../../main/ensaio/desvio'

/** Has this process, and the windows that it opens, find outside hosts on this machine, as the file says. */
export const desviar = (arquivo: string): Promise<void> => desviarEm(arquivo, app)
