// What the stage of the home screen can show, and the words for each.
import { pl } from '../../../shared/formatos'

/**
 * "loja" says only that the catalog shows; which part of it is a Familia, kept beside the view. So
 * the family chosen last is still there when the person comes back from another view.
 */
export type Visao = 'sites' | 'loja' | 'scrapper' | 'ajustes'

/** What the view "loja" shows. */
export type Familia = 'templates' | 'assets' | 'mockups' | 'conexoes' | 'skills'

/** The families that unfold under "Catálogo"; the other two have entries of their own. */
export const FAMILIAS = ['templates', 'assets', 'mockups'] as const

/**
 * What the stage shows in the end. "loja" drops out, as it shows nothing without a family: three
 * views and five families make eight tabs.
 */
export type Aba = Exclude<Visao, 'loja'> | Familia

/**
 * The Record makes a tab without a title a type error. A new view or family needs an entry here
 * and in RESUMO_DA_ABA.
 */
const TITULOS: Record<Aba, string> = {
  sites: 'Meus sites',
  templates: 'Modelos',
  assets: 'Assets',
  mockups: '3D',
  conexoes: 'Conexões',
  skills: 'Skills',
  scrapper: 'Scrapper',
  ajustes: 'Configurações',
}

export const tituloDaAba = (aba: Aba) => TITULOS[aba]

/**
 * The text of "sites" has to read well both alone and after the sentence that resumoDaAba puts
 * before it.
 */
const RESUMO_DA_ABA: Record<Aba, string> = {
  sites:
    'descreva o que você quer — o código de cada site fica numa pasta só dele, com git e um checkpoint a cada turno.',
  templates:
    'sites inteiros, prontos para copiar para a sua pasta. saem na hora e sem gastar nada do Claude.',
  assets:
    'blocos de página e peças de interface — botão, cartão, campo, carregamento. as do Mivo mais o acervo aberto do Uiverse, tudo em CSS puro.',
  mockups:
    'modelos tridimensionais de dois acervos: o Poly Haven, em domínio público e sem token, e o Sketchfab, que pede um token de conta para baixar. clique para ver girando — o crédito sai pronto para colar quando a licença exigir.',
  conexoes:
    'servidores que dão ferramentas novas ao agente: Figma, banco de dados, publicação. vêm do registro oficial do MCP.',
  skills:
    'instruções que ensinam o agente a fazer algo bem feito — acessibilidade, SEO, sistema de design. o catálogo público, com milhares de outras, abre dentro de um site, em skills › explorar.',
  scrapper:
    'ache negócios que precisam de site. marque a área no mapa, escolha o nicho, e cada empresa vem com um score — alto quer dizer presença digital fraca.',
  ajustes: 'como o Mivo se comporta nesta máquina. cada mudança aqui vale para todos os sites.',
}

/** `sites` is how many the person has. */
export function resumoDaAba(aba: Aba, sites: number): string {
  // With no sites there's nothing to count, so a newcomer reads only what to do.
  if (aba !== 'sites' || !sites) return RESUMO_DA_ABA[aba]
  return `${pl(sites, 'projeto', 'projetos')} nesta máquina. ${RESUMO_DA_ABA.sites}`
}
