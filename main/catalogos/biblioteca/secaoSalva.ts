// What a saved section becomes on its way into a site. Its links and forms led to the owner of the site that it comes from;
// here they lead to this site's owner, or say that an address is missing.
import type { BlocoSalvo } from '../../../shared/registros/biblioteca'
import { contatosDoSite } from '../../site/editor/contatos'
import { acharContato, comDestinos, marcadosEm, partesDe } from '../../site/editor/destinos'
import { acharHtml } from '../../site/projetos/paginas'
import type { ProjectRecord } from '../../site/projetos/projeto'
import { nomeDaPagina, semDono } from './donoDaSecao'
import { avisarDosSoltos, ligar, seEnvia } from './formulariosDaSecao'

/**
 * Makes a saved section fit for a page of the site, by that page's text. `faltam` names what nobody could tell of this site's
 * owner.
 */
export async function levarSecao(
  site: ProjectRecord,
  { html, site: origem, deOutros = false }: Pick<BlocoSalvo, 'html' | 'site' | 'deOutros'>,
) {
  const contatos = await contatosDoSite(site)
  const paginas = new Set(['', ...(await acharHtml(site.realRoot)).map(nomeDaPagina)])
  const marcadosAntes = marcadosEm(html)

  const levar = (pagina: string): string => {
    const nos = partesDe(pagina)
    const servico = nos
      .map(({ atributos }) => atributos['data-endpoint'] ?? '')
      .find(um => /^https:/.test(um))
    // A link to WhatsApp that has no number takes no text along.
    const whatsapp = /\d$/.test(contatos.whatsapp ?? '') ? contatos.whatsapp : undefined
    const destino = servico ?? whatsapp ?? contatos.email ?? ''
    if (origem === site.id) return ligar(html, destino, form => !seEnvia(form))
    const livre = semDono(html, paginas, deOutros)
    const contato = acharContato([...nos, ...partesDe(`<body>${livre}`)], contatos)
    return avisarDosSoltos(ligar(comDestinos(livre, nos, { ...contatos, contato }), destino))
  }
  return (pagina: string): { html: string; faltam: string[] } => {
    const levada = levar(pagina)
    return { html: levada, faltam: marcadosEm(levada).filter(falta => !marcadosAntes.includes(falta)) }
  }
}

/** Asks the agent for what a section lacks in the site that it was put into. */
export const pedidoPara = (nome: string, faltam: readonly string[]): string =>
  faltam.length
    ? `Complete a seção "${nome}", no fim da página inicial. Ela veio de outro site, e aqui falta: ${faltam.join(', ')}. Pergunte o que não souber. Cada falta é um <mark>; o endereço de um formulário vai em action (https://wa.me/ com o número, mailto: com o e-mail, ou o de um serviço que receba formulários).`
    : ''
