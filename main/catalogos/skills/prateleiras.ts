/** What the public skills are sorted into as long as nobody searches. */
export interface Prateleira {
  /**
   * Handed out together with `nome` and `nota`, while the fields below only steer the search.
   */
  id: string
  nome: string
  nota: string
  /**
   * Not a filter: a skill of this category gets 4 more points on the shelf, and others can still
   * be there. Without it, as for the tokens, nobody gets them.
   */
  categoria?: string
  /** Each one is searched for by itself. */
  termos: readonly string[]
  /** A skill with one of these words is about something else. */
  excluir?: readonly string[]
}

/**
 * Shelves are handed out in this order, and one that finds nothing is left out. A term of several
 * words asks for each of them, anywhere in the skill: "design system" also finds one with "system"
 * in its name and "design" in a tag. The words in `excluir` are looked for as they stand, in texts
 * already in lower case and without accents, so they have to be written that way.
 */
export const PRATELEIRAS: readonly Prateleira[] = [
  {
    id: 'design',
    nome: 'design e frontend',
    nota: 'componentes, tipografia, CSS e sistemas de design',
    categoria: 'design',
    termos: ['frontend', 'css', 'tailwind', 'design system', 'component', 'figma', 'responsive', 'layout'],
  },
  {
    id: 'dados',
    nome: 'banco de dados',
    nota: 'schema, consulta e migração',
    categoria: 'data',
    termos: ['sql', 'postgres', 'database', 'prisma', 'supabase', 'migration', 'schema design'],
  },
  {
    id: 'seguranca',
    nome: 'segurança',
    nota: 'revisão, dependências e cabeçalhos',
    categoria: 'security',
    termos: ['security audit', 'vulnerability', 'xss', 'csp', 'secret scanning', 'owasp', 'auth'],
  },
  {
    id: 'qualidade',
    nome: 'qualidade e testes',
    nota: 'revisão de código, teste e acessibilidade',
    categoria: 'testing',
    termos: ['code review', 'playwright', 'accessibility', 'a11y', 'lint', 'unit test', 'e2e'],
  },
  {
    id: 'publicar',
    nome: 'publicar e infraestrutura',
    nota: 'build, deploy e domínio',
    categoria: 'devops',
    termos: ['deploy', 'vercel', 'netlify', 'docker', 'cloudflare', 'dns', 'ci'],
  },
  {
    id: 'conteudo',
    nome: 'conteúdo e SEO',
    nota: 'texto, documentação e busca',
    categoria: 'documents',
    termos: ['seo', 'copywriting', 'markdown', 'blog', 'landing page', 'content'],
  },
  {
    id: 'tokens',
    nome: 'economia de tokens',
    nota: 'gastar menos por volta do agente',
    termos: [
      ...['token efficiency', 'context window', 'prompt caching', 'compact'],
      ...['token usage', 'context management'],
    ],
    // "Token" also finds the kind that is traded.
    excluir: ['memecoin', 'tokenomics', 'crypto', 'blockchain', 'erc20', 'solana', 'wallet', 'nft'],
  },
]
