import { localizar } from '../maquina/localizar'
import { gitEmbarcado } from '../processos/embarcados'

/** Where git is on this machine. */
export interface GitDeps {
  gitPath: string
}

/** The git that ships with the application, else the machine's own; null without either. */
export const findGit = async (): Promise<string | null> => gitEmbarcado() ?? (await localizar('git'))
