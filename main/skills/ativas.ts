// Which skills of this machine's store are switched on. The agent uses those without asking, so a skill that merely
// came with a site never counts as one, even if it has the name of one that was here before.
import { join } from 'node:path'
import { ID_CURTO } from '../../shared/esquemas/base'
import { existe } from '../disco/caminhos'
import { emDados } from '../disco/dados'
import { Arquivo, json } from '../disco/disco'
import { lista, padrao } from '../leitores'

const ESTADO = json(lido => lista(padrao(ID_CURTO))(Object(lido).ativas) ?? [])

let ativas: ReadonlySet<string> = new Set()

/** As `atualizarSkillsDoMivo` last found them. */
export const skillsDoMivo = (): ReadonlySet<string> => ativas

export async function atualizarSkillsDoMivo(): Promise<void> {
  const ids = await new Arquivo(emDados('skillsAtivas'), ESTADO).ler()
  const guardadas = await Promise.all(ids.map(id => existe(join(emDados('skills'), id, 'origem.json'))))
  ativas = new Set(ids.filter((_, i) => guardadas[i]))
}
