import type { ProjectSummary } from '../../../shared/registros/sites'
import type { TemplateDeSite } from '../../../shared/registros/templates'
import { avisar } from '../../base/avisos/avisos'
import { nomeDe } from '../../catalogos/templates/autores'

/** A new site, or one that lies on the disk already. */
export type Modo = 'criar' | 'abrir'

/** Where the site lies: in a new folder, in one of the person's, or beside a page that they pick. */
export type Alvo = 'nova' | 'pasta' | 'arquivo'

/** Where a new site is to lie: in a new folder, or in one that the person picks. */
export type Onde = 'nova' | 'escolher'

export const MAX_NOME = 60

/** How a site is called here. The logo is a data URL. */
export type Identidade = { nome: string; logo: string | undefined }

/** Creates a site or brings one in. Null when the person chose nothing, or has been told why it didn't work. */
export async function criarOuTrazer(
  modo: Modo,
  alvo: Alvo,
  { nome, logo }: Identidade,
): Promise<ProjectSummary | null> {
  if (alvo === 'nova') return mivo.projects.pickFolder(nome, logo, 'nova')
  if (modo === 'criar') return mivo.projects.pickFolder(nome, logo, 'escolher')

  const resposta = await mivo.projects.abrir(alvo, nome, logo)
  if (!resposta.ok) {
    if (resposta.motivo !== 'cancelado') avisar(resposta.motivo, 'erro')
    return null
  }
  const { projeto, profundidade, raiz } = resposta
  if (profundidade > 0) avisar(`achei o site em ${raiz}`)
  if (profundidade < 0) avisar(`o site é servido de ${raiz} — é de lá que as páginas pedem os arquivos`)
  return projeto
}

/** Shortens a name to whole words, if it has any. */
const encurtar = (nome: string): string =>
  nome.length > MAX_NOME
    ? nome
        .slice(0, MAX_NOME + 1)
        .replace(/\s+\S*$/, '')
        .slice(0, MAX_NOME)
    : nome

/** Creates a site that begins with what is known of a lead. Null when it didn't work, and the person has been told why. */
export async function criarDoLead(id: string): Promise<ProjectSummary | null> {
  const feito = await mivo.scrapper.projeto(id)
  if (!feito.ok) {
    avisar(feito.motivo || 'não deu para criar o projeto', 'erro')
    return null
  }
  avisar(`"${feito.projeto.name}" criado com o briefing do lead`)
  return feito.projeto
}

/** Creates a site that begins with a template, whose files are on this machine. Null as above. */
export async function criarDeTemplate(template: TemplateDeSite, onde: Onde): Promise<ProjectSummary | null> {
  const feito = await mivo.mercado.novoProjetoDeModelo(template.id, encurtar(nomeDe(template)), onde)
  if (feito.ok) return feito.projeto
  if (feito.motivo !== 'cancelado') avisar(feito.motivo || 'não deu', 'erro')
  return null
}
