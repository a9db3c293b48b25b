import type { ProjectSummary } from '../../shared/registros/sites'
import { avisar } from '../avisos/avisos'

/** What a new site is made of: a new folder, one of the person's, or a site that lies in a folder or beside a page. */
export type Origem = 'nova' | 'criar' | 'pasta' | 'arquivo'

/** Answers null when the person chose nothing or has been told why it didn't work. */
export async function criarOuTrazer(
  origem: Origem,
  nome: string,
  logo?: string,
): Promise<ProjectSummary | null> {
  if (origem === 'nova' || origem === 'criar')
    return mivo.projects.pickFolder(nome, logo, origem === 'nova' ? 'nova' : 'escolher')

  const resposta = await mivo.projects.abrir(origem, nome, logo)
  if (!resposta.ok) {
    if (resposta.motivo !== 'cancelado') avisar(resposta.motivo, 'erro')
    return null
  }
  const { projeto, profundidade } = resposta
  if (profundidade > 0) avisar(`achei o site em ${projeto.displayPath}`)
  if (profundidade < 0)
    avisar(`o site é servido de ${projeto.displayPath} — é de lá que as páginas pedem os arquivos`)
  return projeto
}
