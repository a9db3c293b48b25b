// Where a published skill lies: a path in a GitHub repository, on one branch.
import { ENDERECOS } from '../../base/rede/enderecos'

const REPO = /^[\w.-]{1,39}\/[\w.-]{1,100}$/
const CAMINHO = /^[\w.-]+(?:\/[\w.-]+)*$/

/** Names and paths that can't lead anywhere else. */
export const ehRepo = (repo: string) => REPO.test(repo) && !repo.includes('..')
export const ehCaminho = (caminho: string) => CAMINHO.test(caminho) && !caminho.includes('..')

/** The address of a published skill's text; null if it can't lie there. */
export function urlDoSkillMd(skill: { repo: string; ramo: string; caminho: string }): string | null {
  const { repo, ramo, caminho } = skill
  if (!ehRepo(repo) || !ehCaminho(ramo) || !ehCaminho(caminho)) return null
  const arquivo = /\.md$/i.test(caminho) ? caminho : `${caminho}/SKILL.md`
  return `${ENDERECOS.githubBruto}/${repo}/${ramo}/${arquivo}`
}
