// Putting a site on the internet: its targets, its releases and its domain.
import { inteiro, objeto, opcional, textoDe, um } from '../leitores'
import { CarimboSchema, ProjectIdSchema, TargetIdSchema } from './base'

const projectId = ProjectIdSchema
const targetId = TargetIdSchema

/**
 * An FTP target has a host and a folder there, which may well begin with "/"; the others name a connector.
 */
export const DeployTargetSchema = objeto({
  projectId,
  id: TargetIdSchema,
  nome: textoDe(1, 60),
  kind: um('ftp', 'ftps', 'mcp'),
  host: opcional(textoDe(0, 255)),
  port: opcional(inteiro(1, 65_535)),
  user: opcional(textoDe(0, 120)),
  remoteDir: opcional(textoDe(0, 255)),
  server: opcional(textoDe(0, 40)),
})
export const DeployRefSchema = objeto({ projectId, targetId })
export const RollbackReleaseSchema = objeto({ projectId, targetId, releaseId: CarimboSchema })

/** `alvo` is the address that the hosting asked for. Without it, the domain is only diagnosed. */
export const DominioSchema = objeto({ projectId, dominio: textoDe(1, 253), alvo: textoDe(0, 253) })
