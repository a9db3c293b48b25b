// Carries the skills that are switched on into a site, where the agent's program looks for them.
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { distintos, ou, texto } from '../../../shared/leitores'
import { ehPastaMesmo } from '../../base/disco/caminhos'
import { Arquivo, apagarTudo, json, poucaPaciencia, substituir } from '../../base/disco/disco'
import { essenciaisDaCopia } from '../../site/projetos/pastas'
import { neutralizarAjustes } from '../agente/permissao/ajustesDoClaude'
import { corpoDe, juntar, listar } from './biblioteca'

/**
 * The ids of all skills that a site has ever had from the machine. The machine may have thrown one away while the site was
 * out of reach.
 */
const POSTAS = json<readonly string[]>(ou([], distintos(texto)))
const postasEm = (realRoot: string) => new Arquivo(join(essenciaisDaCopia(realRoot), 'skills.json'), POSTAS)

/** Answers the folder, without a link that was in its place: that may lead out of the site, to somebody else's files. */
async function semAtalho(pasta: string): Promise<string> {
  if (!(await ehPastaMesmo(pasta))) await apagarTudo(pasta)
  return pasta
}

/**
 * Gives the site those of the machine's skills that are on, and takes the others away. Skills that came with the site stay.
 * Answers how many are on.
 */
export async function espelharNoProjeto(realRoot: string): Promise<number> {
  await neutralizarAjustes(realRoot)
  const pasta = await semAtalho(join(realRoot, '.claude', 'skills'))
  const skills = await listar()
  const ligadas = skills.filter(({ ativa }) => ativa).map(({ id }) => id)
  const postas = await postasEm(realRoot).ler()
  const conhecidas = new Set([...postas, ...skills.map(({ id }) => id)])
  // One that can't be deleted now costs the site none of the others.
  for (const id of conhecidas)
    if (!ligadas.includes(id)) await apagarTudo(join(pasta, id), poucaPaciencia()).catch(() => {})

  if (ligadas.some(id => !postas.includes(id)))
    await postasEm(realRoot).mudar(antes => juntar(antes, ligadas))
  for (const id of ligadas) {
    const corpo = await corpoDe(id)
    const arquivo = join(await semAtalho(join(pasta, id)), 'SKILL.md')
    // An unchanged file is left alone: whoever watches the site's folder would take it for a change.
    if (corpo !== null && corpo !== (await readFile(arquivo, 'utf8').catch(() => null)))
      await substituir(arquivo, corpo)
  }
  return ligadas.length
}
