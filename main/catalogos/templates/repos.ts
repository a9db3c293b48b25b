// Where a template lies: a branch of a GitHub repository.
import { ENDERECOS } from '../../base/rede/enderecos'
import { ehCaminho, ehRepo } from '../../claude/skills/endereco'

const MAX_ID = 80

/** Of "Ana/Padaria.Site" it is "ana--padaria.site". */
export const idDoRepo = (repo: string): string =>
  repo
    .toLowerCase()
    .replace('/', '--')
    .replace(/[^a-z\d._-]/g, '')
    .slice(0, MAX_ID)

export const ehLugar = (repo: string, ramo: string): boolean => ehRepo(repo) && ehCaminho(ramo)

function conferir(repo: string, ramo: string): void {
  if (!ehLugar(repo, ramo)) throw new Error('repositório inválido')
}

/** All files of the branch. */
export function urlDoZip(repo: string, ramo: string): string {
  conferir(repo, ramo)
  return `${ENDERECOS.githubPacotes}/${repo}/zip/refs/heads/${ramo}`
}

/** One of its files; `caminho` has to fit into an address already. */
export function urlDoArquivo(repo: string, ramo: string, caminho: string): string {
  conferir(repo, ramo)
  return `${ENDERECOS.githubBruto}/${repo}/${ramo}/${caminho}`
}
