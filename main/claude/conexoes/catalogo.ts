// The connectors that Mivo itself offers, in the order in which they are shown. A package is named with its exact
// version: what a connector may do with the person's account doesn't change behind their back.
import type { Prateleira } from '../../../shared/registros/biblioteca'
import type { GrupoDeConexoes } from '../../../shared/registros/conexoes'
import {
  type CatalogEntry,
  campo,
  comAppDaPessoa,
  type Linha,
  local,
  PONTE_REMOTA,
  remoto,
} from './definicao'

/** The id under which our own tools are given to the agent. No connector can have it. */
export const SERVIDOR_EMBUTIDO = 'mivo'

/**
 * One shelf of the catalogue, as it is written by hand below. Its connectors don't say which group
 * they are in: CATALOG gives each of them the id of the shelf it stands on. Moving a connector to
 * another group therefore takes no more than moving its entry, and nothing else has to be kept in
 * step.
 */
interface Grupo {
  /**
   * Has to be a value that the shared type allows, so a new shelf needs its id there first. It
   * goes two ways: prateleirasDeConexoes hands it out as the shelf's id, and CATALOG writes it
   * into each connector as "group". Notion, for one, gets the group "dados".
   */
  id: GrupoDeConexoes
  nome: string
  /**
   * Goes out together with the name, because prateleirasDeConexoes passes on whatever is left of a
   * group once its connectors are taken out. A field added to this interface would go out the same
   * way, unless it is taken out there too.
   */
  resumo: string
  /**
   * The order here is the order of the shelf and of CATALOG, as both only map over it. An id has
   * to be unique across all groups and not just within this one: findEntry stops at the first
   * match, so a second connector of the same id could be listed but never looked up.
   */
  conexoes: readonly Linha[]
}

/**
 * An id is what the rest of the program remembers a connector by: the stored list of switched-on
 * connectors holds it, and the folder of a browser sign-in is named after it. A renamed one would
 * count as switched off and not signed in. Whether a call needs a question depends on "sensitive",
 * and the default differs by helper: Stripe, which is hosted, counts as sensitive without saying
 * so, while the local Playwright doesn't. A local connector that should ask at every call has to
 * say so itself. Connectors with an app of the person's own each have a port of their own, 33441
 * to 33443.
 */
export const GRUPOS: readonly Grupo[] = [
  {
    id: 'publicar',
    nome: 'Hospedagem e deploy',
    resumo: 'Levar o site para o ar: hospedagem, domínio e DNS.',
    conexoes: [
      local(
        'hostinger',
        'Hostinger',
        'hostinger-api-mcp@1.33.1',
        'Publica site, cuida de domínio, DNS e VPS.',
        {
          sensitive: true,
          fields: [campo('HOSTINGER_API_TOKEN', 'API token', 'crie um no hPanel, em perfil › API')],
        },
      ),
      local('netlify', 'Netlify', '@netlify/mcp@1.15.1', 'Deploy, formulários, functions e domínios.', {
        sensitive: true,
        fields: [
          campo(
            'NETLIFY_PERSONAL_ACCESS_TOKEN',
            'Personal access token',
            'crie um em app.netlify.com/user/applications',
          ),
        ],
      }),
      remoto('vercel', 'Vercel', 'https://mcp.vercel.com', 'Deploys, domínios e logs de build.'),
      remoto('cloudflare', 'Cloudflare', 'https://mcp.cloudflare.com/mcp', 'Pages, Workers, DNS e cache.'),
      // The versions after this one don't start.
      local('heroku', 'Heroku', '@heroku/mcp-server@1.2.0', 'Apps, dynos, add-ons e logs.', {
        sensitive: true,
        fields: [campo('HEROKU_API_KEY', 'API key', 'está em dashboard.heroku.com/account')],
      }),
    ],
  },
  {
    id: 'dados',
    nome: 'Banco e conteúdo',
    resumo: 'Quando o site precisa guardar, listar ou publicar conteúdo.',
    conexoes: [
      local(
        'supabase',
        'Supabase',
        '@supabase/mcp-server-supabase@0.9.0',
        'Banco, auth e storage para formulário e CMS.',
        {
          sensitive: true,
          fields: [
            campo(
              'SUPABASE_ACCESS_TOKEN',
              'Access token',
              'crie um em supabase.com/dashboard/account/tokens',
            ),
          ],
        },
      ),
      remoto('notion', 'Notion', 'https://mcp.notion.com/mcp', 'Lê e escreve páginas e bancos do Notion.'),
      local(
        'airtable',
        'Airtable',
        'airtable-mcp-server@1.14.0',
        'Bases, tabelas e registros como fonte do site.',
        {
          sensitive: true,
          oficial: false,
          fields: [
            campo('AIRTABLE_API_KEY', 'Personal access token', 'crie um em airtable.com/create/tokens'),
          ],
        },
      ),
      // The versions after this one hold no program any more.
      local('sanity', 'Sanity', '@sanity/mcp-server@0.12.1', 'CMS headless: schema, documentos e releases.', {
        sensitive: true,
        fields: [
          campo('SANITY_API_TOKEN', 'API token'),
          campo('SANITY_PROJECT_ID', 'Project ID', 'os dois estão em sanity.io/manage'),
        ],
        ambiente: { SANITY_DATASET: 'production', MCP_USER_ROLE: 'developer' },
      }),
      local(
        'elasticsearch',
        'Elasticsearch',
        '@elastic/mcp-server-elasticsearch@0.3.1',
        'Consulta índices e agregações do seu cluster.',
        {
          sensitive: true,
          fields: [
            campo('ES_URL', 'URL do cluster'),
            campo('ES_API_KEY', 'API key', 'crie uma no Kibana, em API keys'),
          ],
        },
      ),
      local(
        'memoria-mcp',
        'Memória',
        '@modelcontextprotocol/server-memory@2026.7.4',
        'Grafo de conhecimento que sobrevive entre conversas. Sem chave.',
        { guardaEm: 'MEMORY_FILE_PATH' },
      ),
    ],
  },
  {
    id: 'design',
    nome: 'Design',
    resumo: 'Trazer o que já foi desenhado para dentro do site.',
    conexoes: [
      remoto(
        'figma',
        'Figma',
        'https://mcp.figma.com/mcp',
        'Lê o frame selecionado e devolve o código dele.',
        { sensitive: false },
      ),
      local(
        'figma-local',
        'Figma (arquivo)',
        'figma-developer-mcp@0.13.2',
        'Lê um arquivo do Figma por link, com token seu.',
        {
          oficial: false,
          args: ['--stdio'],
          fields: [
            campo(
              'FIGMA_API_KEY',
              'Personal access token',
              'crie um nas configurações da sua conta do Figma',
            ),
          ],
        },
      ),
      remoto('canva', 'Canva', 'https://mcp.canva.com/mcp', 'Cria, edita e exporta designs do Canva.'),
      local(
        'magic21',
        '21st.dev Magic',
        '@21st-dev/magic@0.2.2',
        'Componentes e animações prontas para colar na página.',
        { fields: [campo('API_KEY', 'API key', 'crie uma em 21st.dev/mcp')] },
      ),
    ],
  },
  {
    id: 'codigo',
    nome: 'Código',
    resumo: 'Onde o código vive quando sai da sua máquina.',
    conexoes: [
      local('github', 'GitHub', PONTE_REMOTA, 'Repositórios, issues, pull requests e Actions.', {
        sensitive: true,
        // The bridge itself fills in the variable.
        args: [
          'https://api.githubcopilot.com/mcp/',
          '--header',
          // biome-ignore lint/suspicious/noTemplateCurlyInString: see above
          'Authorization: Bearer ${GITHUB_PERSONAL_ACCESS_TOKEN}',
        ],
        fields: [
          campo(
            'GITHUB_PERSONAL_ACCESS_TOKEN',
            'Personal access token',
            'crie um em github.com/settings/tokens',
          ),
        ],
      }),
      local(
        'context7',
        'Context7',
        '@upstash/context7-mcp@3.2.5',
        'Documentação atual da biblioteca, direto no contexto. Sem chave.',
      ),
      local(
        'pensar',
        'Pensar por etapas',
        '@modelcontextprotocol/server-sequential-thinking@2026.7.4',
        'Quebra um problema difícil em passos revisáveis. Sem chave.',
      ),
      remoto('sentry', 'Sentry', 'https://mcp.sentry.dev/mcp', 'Erros de produção viram contexto no chat.', {
        sensitive: false,
      }),
    ],
  },
  {
    id: 'qualidade',
    nome: 'Testes e navegador',
    resumo: 'Testar no navegador de verdade e ver o que quebrou.',
    conexoes: [
      local(
        'playwright',
        'Playwright',
        '@playwright/mcp@0.0.79',
        'Navega no site, tira print e testa fluxo. Sem chave.',
        { dirigeNavegador: true },
      ),
      local(
        'chrome-devtools',
        'Chrome DevTools',
        'chrome-devtools-mcp@1.6.0',
        'Performance, console e rede do preview. Sem chave.',
        // Without these the server tells Google how it is used, and which addresses it measures.
        { args: ['--no-usage-statistics', '--no-performance-crux'], dirigeNavegador: true },
      ),
      local(
        'browserbase',
        'Browserbase',
        '@browserbasehq/mcp-server-browserbase@2.4.3',
        'Navegador na nuvem para testar de outra máquina.',
        {
          fields: [
            campo('BROWSERBASE_API_KEY', 'API key'),
            campo('BROWSERBASE_PROJECT_ID', 'Project ID', 'os dois estão em browserbase.com/settings'),
            campo('GEMINI_API_KEY', 'Gemini API key', 'crie uma em aistudio.google.com/apikey'),
          ],
        },
      ),
    ],
  },
  {
    id: 'pagamentos',
    nome: 'Pagamentos e loja',
    resumo: 'Cobrar, vender e acompanhar o pedido.',
    conexoes: [
      remoto(
        'stripe',
        'Stripe',
        'https://mcp.stripe.com',
        'Produtos, preços e checkout para site com venda.',
      ),
      local(
        'stripe-local',
        'Stripe (chave)',
        '@stripe/mcp@0.3.3',
        'O mesmo da Stripe, com chave restrita em vez de navegador.',
        {
          sensitive: true,
          args: ['--tools=all'],
          fields: [campo('STRIPE_SECRET_KEY', 'Secret key', 'use uma chave restrita')],
        },
      ),
      remoto('paypal', 'PayPal', 'https://mcp.paypal.com/mcp', 'Faturas, assinaturas e pedidos.'),
      remoto('square', 'Square', 'https://mcp.squareup.com/mcp', 'Catálogo, pedidos e pagamentos do Square.'),
      local(
        'shopify',
        'Shopify',
        '@shopify/dev-mcp@1.14.4',
        'Constrói tema e app na plataforma da Shopify. Sem chave.',
        { ambiente: { OPT_OUT_INSTRUMENTATION: 'true' } },
      ),
      remoto('wix', 'Wix', 'https://mcp.wix.com/mcp', 'Site, loja e agendamento na Wix.'),
    ],
  },
  {
    id: 'busca',
    nome: 'Busca e conteúdo da web',
    resumo: 'Ler a web e trazer conteúdo de fora para o site.',
    conexoes: [
      local(
        'firecrawl',
        'Firecrawl',
        'firecrawl-mcp@3.26.0',
        'Lê um site inteiro e devolve o conteúdo limpo.',
        { fields: [campo('FIRECRAWL_API_KEY', 'API key', 'crie uma em firecrawl.dev/app/api-keys')] },
      ),
      local(
        'tavily',
        'Tavily',
        'tavily-mcp@0.2.22',
        'Busca na web pensada para agente, com resposta curta.',
        { fields: [campo('TAVILY_API_KEY', 'API key', 'crie uma em app.tavily.com')] },
      ),
      local('exa', 'Exa', 'exa-mcp-server@3.4.0', 'Busca semântica e pesquisa de empresa e pessoa.', {
        fields: [campo('EXA_API_KEY', 'API key', 'crie uma em dashboard.exa.ai/api-keys')],
      }),
    ],
  },
  {
    id: 'negocio',
    nome: 'Negócio e produtividade',
    resumo: 'O que roda em volta do site: time, suporte e números.',
    conexoes: [
      remoto('linear', 'Linear', 'https://mcp.linear.app/mcp', 'Issues, projetos e ciclos do Linear.'),
      comAppDaPessoa(
        remoto('slack', 'Slack', 'https://mcp.slack.com/mcp', 'Lê e manda mensagem nos canais do time.'),
        { porta: 33441, onde: 'crie um em api.slack.com/apps' },
      ),
      remoto(
        'atlassian',
        'Atlassian',
        'https://mcp.atlassian.com/v1/mcp/authv2',
        'Issues do Jira e páginas do Confluence.',
      ),
      comAppDaPessoa(
        remoto('asana', 'Asana', 'https://mcp.asana.com/v2/mcp', 'Tarefas, projetos e times na Asana.'),
        {
          porta: 33442,
          onde: 'crie um “MCP app” no console de desenvolvedor da Asana',
          args: ['--resource', 'https://mcp.asana.com/v2'],
        },
      ),
      comAppDaPessoa(
        remoto('hubspot', 'HubSpot', 'https://mcp.hubspot.com', 'CRM: contatos, negócios e empresas.'),
        { porta: 33443, onde: 'crie um “MCP auth app” na sua conta de desenvolvedor do HubSpot' },
      ),
      remoto(
        'intercom',
        'Intercom',
        'https://mcp.intercom.com/mcp',
        'Conversas de suporte e artigos de ajuda.',
      ),
      remoto(
        'posthog',
        'PostHog',
        'https://mcp.posthog.com/mcp',
        'Analytics de produto, funil e feature flag.',
      ),
    ],
  },
]

/**
 * Hands out the shelves with ids in place of whole connectors, whose details findEntry can supply.
 * The last but one becomes { id: 'busca', nome, resumo, itens: ['firecrawl', 'tavily', 'exa'] }.
 * Each call builds new objects and arrays, so a caller that sorts or filters its answer leaves
 * GRUPOS as it is.
 */
export const prateleirasDeConexoes = (): Prateleira[] =>
  GRUPOS.map(({ conexoes, ...grupo }) => ({ ...grupo, itens: conexoes.map(({ id }) => id) }))

/**
 * All shelves in one flat list, built once when the module loads; it has to stand below GRUPOS,
 * which can't be read before it is initialised. It starts with { id: 'hostinger', …, group:
 * 'publicar' }. The group is written after the spread, so the shelf's id would win over one in the
 * entry itself. The copies are shallow: nested values such as "fields" are still the same objects
 * as in GRUPOS, so they mustn't be changed through either.
 */
export const CATALOG: readonly CatalogEntry[] = GRUPOS.flatMap(({ id: group, conexoes }) =>
  conexoes.map(conexao => ({ ...conexao, group })),
)

/**
 * Null stands for every id that isn't in the catalogue, be it from the public registry, from a
 * site's own file or that of our built-in server. Callers build on this: idDoServidor takes it as
 * a sign that no catalogue connector has the id, the sign-in code then never opens a browser,
 * nomeDaConexao falls back to the id and isSensitive to true. The match is exact, upper and lower
 * case included, so an id must not be tidied up on one side only.
 */
export const findEntry = (id: string): CatalogEntry | null =>
  CATALOG.find(entrada => entrada.id === id) ?? null

/**
 * A connector's name as the person knows it. One from the public registry could speak to them in whole sentences, so its id
 * is shown.
 */
export const nomeDaConexao = (id: string): string => findEntry(id)?.name ?? id

/** Tools that run any program outside of what their connector is for, past the question that commands ask. */
export const VETADAS: readonly string[] = ['mcp__playwright__browser_run_code_unsafe']

/** Whatever isn't ours to vouch for counts as sensitive. */
export const isSensitive = (serverId: string): boolean =>
  serverId !== SERVIDOR_EMBUTIDO && (findEntry(serverId)?.sensitive ?? true)
