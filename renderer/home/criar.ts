import type { ProjectSummary } from '../../shared/registros/sites'
import { avisar } from '../avisos/avisos'

/** A new site, or one that lies on the disk already. */
export type Modo = 'criar' | 'abrir'

/** Where it lies: in a new folder, in one of the person's, or beside a page. */
export type Alvo = 'nova' | 'pasta' | 'arquivo'

/** Answers null when the person chose nothing or has been told why it didn't work. */
export async function criarOuTrazer(
  modo: Modo,
  alvo: Alvo,
  nome: string,
  logo: string | undefined,
): Promise<ProjectSummary | null> {
  if (alvo === 'nova') return mivo.projects.pickFolder(nome, logo, 'nova')
  if (modo === 'criar') return mivo.projects.pickFolder(nome, logo, 'escolher')

  const resposta = await mivo.projects.abrir(alvo, nome, logo)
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
