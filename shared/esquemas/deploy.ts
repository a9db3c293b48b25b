// Putting a site on the internet: its targets, its releases and its domain.
import { CarimboSchema, ProjectIdSchema, TargetIdSchema } from './base'
import { inteiro, objeto, opcional, texto, um } from './tipos'

const projectId = ProjectIdSchema
const targetId = TargetIdSchema

/** FTP targets have a host and a folder there, where an absolute path is normal; the others name a connector. */
export const DeployTargetSchema = objeto({
  projectId,
  id: TargetIdSchema,
  nome: texto(1, 60),
  kind: um('ftp', 'ftps', 'mcp'),
  host: opcional(texto(0, 255)),
  port: opcional(inteiro(1, 65_535)),
  user: opcional(texto(0, 120)),
  remoteDir: opcional(texto(0, 255)),
  server: opcional(texto(0, 40)),
})
export const DeployRefSchema = objeto({ projectId, targetId })
export const RollbackReleaseSchema = objeto({ projectId, targetId, releaseId: CarimboSchema })

/** Without the address that the hosting asked for, the domain is only diagnosed. */
export const DominioSchema = objeto({ projectId, dominio: texto(1, 253), alvo: texto(0, 253) })
