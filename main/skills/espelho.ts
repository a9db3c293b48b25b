// Carries the skills that are switched on into a site, where the agent's program looks for them.
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { ehPastaMesmo } from '../disco/caminhos'
import { apagarTudo, substituir } from '../disco/disco'
import { neutralizarAjustes } from './ajustes-do-site'
import { corpoDe, listar } from './biblioteca'

/** A link may lead out of the site, and what is written or deleted through it would be somebody else's. */
async function semAtalho(pasta: string): Promise<string> {
  if (!(await ehPastaMesmo(pasta))) await apagarTudo(pasta)
  return pasta
}

/**
 * Of the machine's skills, the site has those that are on and no other. Skills that came with the site stay, and so would one
 * that the machine has no longer: hence `desinstalada`. Answers how many are on.
 */
export async function espelharNoProjeto(realRoot: string, desinstalada?: string): Promise<number> {
  await neutralizarAjustes(realRoot)
  const pasta = await semAtalho(join(realRoot, '.claude', 'skills'))
  const skills = await listar()
  if (desinstalada && !skills.some(({ id }) => id === desinstalada))
    await apagarTudo(join(pasta, desinstalada))
  for (const { id, ativa } of skills) {
    if (!ativa) {
      await apagarTudo(join(pasta, id))
      continue
    }
    const corpo = await corpoDe(id)
    const arquivo = join(await semAtalho(join(pasta, id)), 'SKILL.md')
    // An unchanged file is left alone: whoever watches the site's folder would take it for a change.
    if (corpo !== null && corpo !== (await readFile(arquivo, 'utf8').catch(() => null)))
      await substituir(arquivo, corpo)
  }
  return skills.filter(({ ativa }) => ativa).length
}
