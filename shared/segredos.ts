/** The names of the person's secrets, in the page's requests and in the vault. Under another name a stored one is lost. */
export const SEGREDO = {
  claude: 'anthropic.apiKey',
  google: 'scrapper.googleKey',
  sketchfab: 'sketchfab.token',
  /** A value that a connector gets in one of its environment variables. */
  daConexao: (id: string, variavel: string) => `mcp.${id}.${variavel}`,
  /** The password for the host of a deploy target. */
  doAlvo: (id: string) => `deploy.${id}.token`,
} as const

/** The id of the connector that a secret is for; null for any other secret. */
export const conexaoDoSegredo = (nome: string): string | null => /^mcp\.([^.]+)\./.exec(nome)?.[1] ?? null
