// Where a template lies: a branch of a GitHub repository.
import { ENDERECOS } from '../../base/rede/enderecos'
import { ehCaminho, ehRepo } from '../../claude/skills/endereco'

const MAX_ID = 80

/** The id of a template: "ana--padaria.site" for "Ana/Padaria.Site". */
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

/** The address of an archive with all files of the branch. */
export function urlDoZip(repo: string, ramo: string): string {
  conferir(repo, ramo)
  return `${ENDERECOS.githubPacotes}/${repo}/zip/refs/heads/${ramo}`
}

/** The address of one of its files; `caminho` has to be encoded already. */
export function urlDoArquivo(repo: string, ramo: string, caminho: string): string {
  conferir(repo, ramo)
  return `${ENDERECOS.githubBruto}/${repo}/${ramo}/${caminho}`
}
