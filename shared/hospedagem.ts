/** Where most hosts keep the site that they show, and so where a target without a folder leads. */
export const PASTA_PADRAO = '/public_html'

interface Provedor<Id extends string> {
  /** Also the id of the connector by which the agent reaches the provider. */
  id: Id
  nome: string
  /** The provider's service that shows the sites, where it has a name of its own. */
  servico?: string
  /** Whether a site is first shown to the person alone, and goes on air when they say so. */
  comPrevia?: boolean
}

const listar = <Id extends string>(provedores: readonly Provedor<Id>[]) => provedores

/** The hosting providers to which the agent sends sites, in the order in which they are offered. */
export const PROVEDORES = listar([
  { id: 'hostinger', nome: 'Hostinger' },
  { id: 'vercel', nome: 'Vercel', comPrevia: true },
  { id: 'netlify', nome: 'Netlify', comPrevia: true },
  { id: 'github', nome: 'GitHub', servico: 'GitHub Pages' },
])
