// What a connector is to us, and how those of our own catalog are written down.
import type { GrupoDeConexoes } from '../../../shared/registros/conexoes'

interface Comum {
  id: string
  name: string
  /** Variables whose stored values it receives. */
  envKeys: readonly string[]
  /** Those of them that it can't do without. */
  exigidas: readonly string[]
}

export interface ConexaoLocal extends Comum {
  transport: 'stdio'
  /** The npm package, with its version. */
  pkg: string
  args: readonly string[]
  /** Arguments for node itself, before the script. */
  nodeArgs?: readonly string[]
  /** Variables that aren't the person's to give. */
  ambiente?: Readonly<Record<string, string>>
  /** The variable that names the file in which it keeps what must outlive its package. */
  guardaEm?: string
  /** It opens a browser of its own. By itself it looks for Google Chrome alone. */
  dirigeNavegador?: boolean
  /** On first use it opens the provider's site in the browser, for the person to let it in. */
  autorizaNoNavegador?: boolean
}

export interface ConexaoRemota extends Comum {
  transport: 'http'
  url: string
}

export type Conexao = ConexaoLocal | ConexaoRemota

interface Campo {
  /** The variable that the person's answer becomes. */
  key: string
  label: string
  hint?: string
}

export interface CatalogEntry extends ConexaoLocal {
  group: GrupoDeConexoes
  blurb: string
  fields: readonly Campo[]
  /** Every call of its tools asks the person. */
  sensitive: boolean
  /** Published by the maker of the service. */
  oficial: boolean
  autorizaNoNavegador: boolean
  /** What the person has to have with the service before it lets them in. */
  requisito?: string
}

export type Linha = Omit<CatalogEntry, 'group'>

/** Speaks to providers that run their server themselves, and sees to the sign-in in the browser. */
export const PONTE_REMOTA = 'mcp-remote@0.1.38'

export const campo = (key: string, label: string, hint?: string): Campo => ({
  key,
  label,
  ...(hint && { hint }),
})

interface Extras extends Pick<ConexaoLocal, 'ambiente' | 'guardaEm' | 'dirigeNavegador'> {
  sensitive?: boolean
  oficial?: boolean
  args?: string[]
  fields?: Campo[]
}

export function local(
  id: string,
  name: string,
  pkg: string,
  blurb: string,
  { sensitive = false, oficial = true, args = [], fields = [], ...extras }: Extras = {},
): Linha {
  const envKeys = fields.map(({ key }) => key)
  const comum = { id, name, blurb, envKeys, exigidas: envKeys, fields, sensitive, oficial, ...extras }
  return { ...comum, transport: 'stdio', pkg, args, autorizaNoNavegador: false }
}

export const remoto = (
  id: string,
  name: string,
  url: string,
  blurb: string,
  { sensitive = true } = {},
): Linha => ({
  ...local(id, name, PONTE_REMOTA, blurb, { sensitive, args: [url] }),
  autorizaNoNavegador: true,
})

interface AppDaPessoa {
  /** Where the provider sends the browser back to; the app has to name it. */
  porta: number
  onde: string
  args?: string[]
}

/**
 * A connector to a provider that lets in only apps it knows: the person makes one and gives its two halves.
 * The bridge takes them from its command line alone, which every program on the machine can read, so they are
 * put there after it has started.
 */
export function comAppDaPessoa(entrada: Linha, { porta, onde, args = [] }: AppDaPessoa): Linha {
  const nome = entrada.id.toUpperCase()
  const [id, segredo] = [`${nome}_CLIENT_ID`, `${nome}_CLIENT_SECRET`]
  const app = `{client_id:process.env.${id},client_secret:process.env.${segredo}}`
  // The browser may be started from there, and would keep the variable for as long as it runs.
  const preparo = `process.argv.push('--static-oauth-client-info',JSON.stringify(${app}));delete process.env.${segredo}`
  return {
    ...entrada,
    args: [...entrada.args, String(porta), ...args],
    nodeArgs: ['--import', `data:text/javascript,${encodeURIComponent(preparo)}`],
    envKeys: [id, segredo],
    exigidas: [id, segredo],
    fields: [campo(id, 'Client ID'), campo(segredo, 'Client secret')],
    requisito: `só entra por um app seu: ${onde}, com o retorno http://localhost:${porta}/oauth/callback`,
  }
}
