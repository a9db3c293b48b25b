// Putting a site on the internet: its targets, its releases and its domain.
import { inteiro, logico, objeto, opcional, textoDe, um } from '../leitores'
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

/** Said once the person has read what of others would be deleted in the target's folder. */
const podeApagar = opcional(logico)
export const PublicarSchema = objeto({ projectId, targetId, podeApagar })
export const RollbackReleaseSchema = objeto({ projectId, targetId, releaseId: CarimboSchema, podeApagar })

/** `alvo` is the address that the hosting asked for. Without it, the domain is only diagnosed. */
export const DominioSchema = objeto({ projectId, dominio: textoDe(1, 253), alvo: textoDe(0, 253) })
