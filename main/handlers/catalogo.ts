import type { Atendentes } from '../../shared/contrato'
import { logoDe } from '../catalogo/logos'
import { buscarSkills, estado, prateleiras, sincronizar } from '../catalogo/skills'
import { enviar } from '../eventos'
import type { HandlerDeps } from './deps'

export const catalogo = ({ mainWindow }: HandlerDeps) =>
  ({
    CATALOGO_ESTADO: estado,
    CATALOGO_SKILLS: buscarSkills,
    CATALOGO_PRATELEIRAS: ({ soLivres }) => prateleiras(soLivres),
    CATALOGO_SINCRONIZAR: () =>
      sincronizar(progresso => enviar(mainWindow(), 'CATALOGO_PROGRESSO', progresso)),
    CATALOGO_LOGO: ({ url, publicador }) => logoDe(url, publicador),
  }) satisfies Partial<Atendentes>
