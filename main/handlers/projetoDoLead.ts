// A new site for a business that the Scrapper has found, with what is known of it in the site's memory.
import type { Envio, Resposta } from '../../shared/contrato'
import { recusa } from '../../shared/registros/resultado'
import { exigeCredencial } from '../aplicativo/conta/credencial'
import { memoriasMudaram } from '../claude/acervo/sincronizar'
import { memoriaDoLead, nomeDoProjeto } from '../scrapper/leads/briefing'
import { acharLead } from '../scrapper/leads/leads'
import { gravar } from '../site/memoria/memoria'
import { nascerProjeto, pastaNovaEmProjetos } from '../site/scaffold/nascimento'
import type { HandlerDeps } from './deps'

/**
 * Refuses early and builds late: both checks come before the first folder is made, so a refusal
 * leaves no half-made site.
 */
export async function projetoDoLead(
  deps: HandlerDeps,
  { id }: Envio<'SCRAPPER_PROJETO'>,
): Promise<Resposta<'SCRAPPER_PROJETO'>> {
  const { manifest, secrets, git } = deps
  await exigeCredencial(secrets)
  const lead = await acharLead(id)
  if (!lead) return recusa('este lead não existe mais')
  // One name for the folder and the record. The same lead may come twice; `pastaNovaEmProjetos`
  // then finds another folder, and no old site is reused.
  const nome = nomeDoProjeto(lead)
  const destino = await pastaNovaEmProjetos(manifest, nome)
  const site = await nascerProjeto({ manifest, git: await git() }, destino, nome, { tipo: 'vite' })
  // Needs the finished record, as the memory's folder is asked of the manifest by site.
  await gravar(manifest.pastaDe(site), memoriaDoLead(lead))
  await memoriasMudaram(deps)
  // The summary is made last, once the memory is written and announced.
  return { ok: true, projeto: await manifest.toSummary(site) }
}
