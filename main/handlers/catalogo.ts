import type { Atendentes } from '../../shared/contrato'
import { enviar } from '../base/eventos'
import type { HandlerDeps } from './deps'

/** Nobody needs the catalog before they open it. */
const publicas = () => import('../catalogos/skills/skills')
const logos = () => import('../catalogos/comum/logos')
const registro = () => import('../catalogos/conexoes/conexoes')

export const catalogo = ({ mainWindow }: HandlerDeps) =>
  ({
    CATALOGO_ESTADO: async () => (await publicas()).estado(),
    CATALOGO_SKILLS: async criterios => (await publicas()).buscarSkills(criterios),
    CATALOGO_PRATELEIRAS: async ({ soLivres }) => (await publicas()).prateleiras(soLivres),
    CATALOGO_SINCRONIZAR: async () =>
      (await publicas()).sincronizar(progresso => enviar(mainWindow(), 'CATALOGO_PROGRESSO', progresso)),
    CATALOGO_CONEXOES: async criterios => (await registro()).buscarConexoes(criterios),
    CATALOGO_LOGO: async ({ url, publicador }) => (await logos()).logoDe(url, publicador),
  }) satisfies Partial<Atendentes>
