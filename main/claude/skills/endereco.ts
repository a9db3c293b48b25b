// Where a published skill lies: a path in a GitHub repository, on one branch.
import { ENDERECOS } from '../../base/rede/enderecos'

const REPO = /^[\w.-]{1,39}\/[\w.-]{1,100}$/
const CAMINHO = /^[\w.-]+(?:\/[\w.-]+)*$/

/** Names and paths that can't lead anywhere else. */
export const ehRepo = (repo: string) => REPO.test(repo) && !repo.includes('..')
export const ehCaminho = (caminho: string) => CAMINHO.test(caminho) && !caminho.includes('..')

export type LugarDaSkill = { repo: string; ramo: string; caminho: string }

/** The path of the text within its repository; null if it can't lie there. */
function caminhoDoTexto({ repo, ramo, caminho }: LugarDaSkill): string | null {
  if (!ehRepo(repo) || !ehCaminho(ramo) || !ehCaminho(caminho)) return null
  return /\.md$/i.test(caminho) ? caminho : `${caminho}/SKILL.md`
}

/** The address of a published skill's text; null if it can't lie there. */
export function urlDoSkillMd(skill: LugarDaSkill): string | null {
  const arquivo = caminhoDoTexto(skill)
  return arquivo && `${ENDERECOS.githubBruto}/${skill.repo}/${skill.ramo}/${arquivo}`
}

/** Where GitHub lists what lies beside that text. */
export function urlDosVizinhos(skill: LugarDaSkill): string | null {
  const arquivo = caminhoDoTexto(skill)
  const pasta = arquivo?.replace(/\/?[^/]+$/, '')
  return arquivo && `${ENDERECOS.githubApi}/repos/${skill.repo}/contents/${pasta}?ref=${skill.ramo}`
}
