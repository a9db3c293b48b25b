import { app } from 'electron'
import { desviar as desviarEm } from '../../main/ensaio/desvio'

/** Has this process, and the windows that it opens, find the hosts of such a file on this machine. */
export const desviar = (arquivo: string): Promise<void> => desviarEm(arquivo, app)
