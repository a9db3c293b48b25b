// A new site for a business that the Scrapper has found, with what is known of it in the site's memory.
import type { Envio, Resposta } from '../../shared/contrato'
import { recusa } from '../../shared/registros/resultado'
import { memoriasMudaram } from '../acervo/sincronizar'
import { exigeCredencial } from '../conta/credencial'
import { gravar } from '../memoria/memoria'
import { nascerProjeto, pastaNovaEmProjetos } from '../scaffold/nascimento'
import { memoriaDoLead, nomeDoProjeto } from '../scrapper/briefing'
import { acharLead } from '../scrapper/leads'
import type { HandlerDeps } from './deps'

/**
 * Goes from lead to site to memory, each step needing the one before. The name comes from the
 * lead, the folder from the name, and the memory is written to the place that the manifest gives
 * for the finished site.
 */
export async function projetoDoLead(
  deps: HandlerDeps,
  { id }: Envio<'SCRAPPER_PROJETO'>,
): Promise<Resposta<'SCRAPPER_PROJETO'>> {
  const { manifest, secrets, git } = deps
  // Throws without a credential, before the lead is looked up or a folder exists.
  await exigeCredencial(secrets)
  const lead = await acharLead(id)
  // A lead may be gone by the time it is asked for; that is a refusal, not an error.
  if (!lead) return recusa('este lead não existe mais')
  const nome = nomeDoProjeto(lead)
  const destino = await pastaNovaEmProjetos(manifest, nome)
  const site = await nascerProjeto({ manifest, git: await git() }, destino, nome, { tipo: 'vite' })
  await gravar(manifest.pastaDe(site), memoriaDoLead(lead))
  // After the write, so that whatever reads the memories anew finds this one.
  await memoriasMudaram(deps)
  return { ok: true, projeto: await manifest.toSummary(site) }
}
