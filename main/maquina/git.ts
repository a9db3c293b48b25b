import { gitEmbarcado } from '../processos/embarcados'
import { localizar } from './localizar'

/** The git that ships with the application, else the machine's own; null without either. */
export const findGit = async (): Promise<string | null> => gitEmbarcado() ?? (await localizar('git'))
