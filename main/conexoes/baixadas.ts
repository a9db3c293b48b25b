// The servers that the person added to this machine from the public registry. The list lies beside the skills.
import { join } from 'node:path'
import type { McpBaixado } from '../../shared/registros/conexoes'
import { Arquivo, json } from '../disco/disco'
import { raizDeSkills } from '../skills/ativas'

const FORMATO = json<McpBaixado[]>(lido =>
  Array.isArray(lido) ? lido.filter(({ id, nome } = Object(lido)) => typeof id === 'string' && nome) : [],
)

export const listarBaixadas = (): Promise<readonly McpBaixado[]> =>
  new Arquivo(join(raizDeSkills(), 'mcp-baixados.json'), FORMATO).ler()
