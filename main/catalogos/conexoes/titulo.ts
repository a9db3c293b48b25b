// Makes "io.github.ana/postgres-mcp-server" readable: "PostgreSQL".

/** Words that say nothing about the service. */
const RUIDO = new Set(['mcp', 'server', 'servidor', 'plugin', 'tool', 'tools', 'api', 'sdk'])

/** Parts of domains that are nobody's name. */
const NAO_MARCA = new Set(['com', 'io', 'org', 'net', 'dev', 'app', 'ai', 'co', 'me', 'github'])

const SIGLAS = new Set([
  ...['ai', 'api', 'aws', 'cli', 'cms', 'crm', 'css', 'db', 'gcp', 'html', 'http', 'ide', 'io', 'js', 'json'],
  ...['jwt', 'llm', 'ocr', 'orm', 'pdf', 'php', 'png', 'rss', 'sdk', 'seo', 'sql', 'ssh', 'svg', 'ui', 'url'],
  ...['ux', 'xml', 'yaml'],
])

/** Names that their owners write in a way of their own. */
const PROPRIOS = new Map([
  ['duckdb', 'DuckDB'],
  ['github', 'GitHub'],
  ['gitlab', 'GitLab'],
  ['libsql', 'libSQL'],
  ['mariadb', 'MariaDB'],
  ['mongodb', 'MongoDB'],
  ['mysql', 'MySQL'],
  ['nextjs', 'Next.js'],
  ['openai', 'OpenAI'],
  ['postgres', 'PostgreSQL'],
  ['postgresql', 'PostgreSQL'],
  ['sqlite', 'SQLite'],
  ['tailwindcss', 'Tailwind CSS'],
  ['wordpress', 'WordPress'],
])

/** The words of a name, in lower case; "mcpServer" has two. */
const pedacos = (texto: string): string[] =>
  texto
    .replace(/([a-z\d])([A-Z])/g, '$1-$2')
    .toLowerCase()
    .split(/[._\s-]+/)
    .filter(Boolean)

function palavra(texto: string): string {
  if (SIGLAS.has(texto)) return texto.toUpperCase()
  return PROPRIOS.get(texto) ?? texto.charAt(0).toUpperCase() + texto.slice(1)
}

/**
 * A readable title. Where the name says nothing, as in "io.github.ana/mcp-server", the publisher's name
 * stands in.
 */
export function titulizar(nome: string): string {
  const [namespace = ''] = nome.split('/')
  const miolo = pedacos(nome.slice(nome.lastIndexOf('/') + 1))
  const quemFaz = pedacos(namespace).filter(parte => !RUIDO.has(parte) && !NAO_MARCA.has(parte))
  const opcoes = [miolo.filter(parte => !RUIDO.has(parte)), quemFaz, miolo]
  return (opcoes.find(partes => partes.length) ?? []).map(palavra).join(' ')
}
