// What the services behind well-known connectors do for a site, told to someone who has never heard of them.
import type { Verbete } from '../../../shared/registros/catalogo'
import { dominioDoPublicador, ehDoDominio } from '../comum/publicador'

/** The first key that occurs in a server's name decides. The domains are those of the service's own maker. */
const MCPS: readonly (readonly [chave: string, dominios: readonly string[], verbete: Verbete])[] = [
  [
    'figma',
    ['figma.com'],
    {
      titulo: 'Figma',
      resumo: 'Mostra ao agente o desenho que foi feito no Figma, para a página sair igual.',
      ajuda: [
        'transformar o desenho pronto em página',
        'usar as mesmas cores e letras, sem adivinhar',
        'aproveitar os ícones que já foram desenhados',
        'achar o que ficou diferente do combinado',
      ],
      exemplo: 'A designer me mandou este link do Figma. Faça a página inicial igual.',
    },
  ],
  [
    'github',
    ['github.com'],
    {
      titulo: 'GitHub',
      resumo: 'Guarda os arquivos do site na internet, com todas as versões, e ajuda quem trabalha junto.',
      ajuda: [
        'ter uma cópia fora do seu computador',
        'ver o que mudou, quando e por quem',
        'anotar defeitos e ideias para depois',
        'receber uma mudança que outra pessoa preparou',
      ],
      exemplo: 'Anote no GitHub que falta trocar as fotos da equipe, para eu não esquecer.',
    },
  ],
  [
    'vercel',
    ['vercel.com'],
    {
      titulo: 'Vercel',
      resumo: 'Põe o site no ar e conta ao agente como foi cada publicação.',
      ajuda: [
        'saber se a última publicação deu certo',
        'descobrir por que uma delas falhou',
        'ver qual versão os visitantes estão recebendo',
        'procurar um domínio que esteja livre',
      ],
      exemplo: 'Publiquei ontem e o site não mudou. Veja na Vercel o que aconteceu.',
    },
  ],
  [
    'netlify',
    ['netlify.com'],
    {
      titulo: 'Netlify',
      resumo: 'Põe o site no ar e recebe as mensagens dos formulários, sem você montar um servidor.',
      ajuda: [
        'publicar sem sair da conversa',
        'ler o que chegou pelo formulário de contato',
        'fechar com senha um site que ainda não está pronto',
        'usar o seu próprio domínio',
      ],
      exemplo: 'Ponha o site no ar pela Netlify e me passe o endereço.',
    },
  ],
  [
    'hostinger',
    ['hostinger.com'],
    {
      titulo: 'Hostinger',
      resumo: 'Deixa o agente cuidar do que você tem na Hostinger: a hospedagem, o domínio e o servidor.',
      ajuda: [
        'ver se o nome que você quer está livre',
        'ligar o domínio ao site',
        'saber quando o domínio vence',
        'publicar na hospedagem que você já paga',
      ],
      exemplo: 'Quero um domínio para a minha padaria. Veja quais nomes estão livres.',
    },
  ],
  [
    'supabase',
    ['supabase.com'],
    {
      titulo: 'Supabase',
      resumo: 'Dá ao site um lugar para guardar informações, como pedidos, clientes e contas com senha.',
      ajuda: [
        'guardar o que chega pelo formulário',
        'criar uma área onde só clientes entram',
        'receber fotos e arquivos dos visitantes',
        'mudar preços sem mexer nas páginas',
      ],
      exemplo: 'Guarde cada pedido de orçamento e me mostre os desta semana.',
    },
  ],
  [
    'postgres',
    ['postgresql.org'],
    {
      titulo: 'PostgreSQL',
      resumo: 'Deixa o agente consultar o banco de dados, onde o site guarda pedidos, produtos e cadastros.',
      ajuda: [
        'responder quantos pedidos chegaram',
        'achar cadastros repetidos',
        'entender como as informações estão organizadas',
        'descobrir por que uma busca demora',
      ],
      exemplo: 'Quais foram os dez produtos mais pedidos neste mês?',
    },
  ],
  [
    'playwright',
    ['playwright.dev'],
    {
      titulo: 'Playwright',
      resumo: 'Dá ao agente um navegador de verdade, para usar o site como um visitante usaria.',
      ajuda: [
        'clicar em tudo e ver se funciona',
        'preencher e enviar o formulário',
        'olhar a página no tamanho de um celular',
        'fotografar o que está errado',
      ],
      exemplo: 'Faça um pedido de teste, do começo ao fim, e me diga onde travou.',
    },
  ],
  [
    'puppeteer',
    ['pptr.dev'],
    {
      titulo: 'Puppeteer',
      resumo: 'Deixa o agente abrir páginas num Chrome que ele mesmo controla e ver como elas aparecem.',
      ajuda: [
        'fotografar uma página de cima a baixo',
        'ver um site que você quer usar como exemplo',
        'conferir o que só aparece depois de carregar',
        'repetir os passos que levam a um erro',
      ],
      exemplo: 'Abra o site que está no ar e me mostre como ele aparece.',
    },
  ],
  [
    'notion',
    ['notion.com', 'notion.so'],
    {
      titulo: 'Notion',
      resumo: 'Leva para o site o que você já escreve no Notion, sem copiar e colar.',
      ajuda: [
        'transformar anotações em página',
        'atualizar preços a partir de uma tabela',
        'publicar um texto que já foi revisado',
        'anotar lá o que falta fazer no site',
      ],
      exemplo: 'O cardápio novo está no Notion. Atualize o do site.',
    },
  ],
  [
    'stripe',
    ['stripe.com'],
    {
      titulo: 'Stripe',
      resumo: 'Recebe pagamentos pelo site, com cartão e outros meios, sem você guardar dados de cartão.',
      ajuda: [
        'criar um link de pagamento',
        'cadastrar produtos e preços',
        'cobrar todo mês de quem assina',
        'ver se um pagamento entrou',
      ],
      exemplo: 'Crie um link para pagar a oficina de sábado, 120 reais, e ponha no botão.',
    },
  ],
  [
    'brave',
    ['brave.com'],
    {
      titulo: 'Busca Brave',
      resumo: 'Deixa o agente pesquisar na internet enquanto trabalha no site.',
      ajuda: [
        'conferir uma informação antes de publicar',
        'ver como outros do mesmo ramo se apresentam',
        'achar o endereço e o horário de um lugar',
        'buscar notícias recentes sobre um assunto',
      ],
      exemplo: 'Veja o que outras floriculturas mostram no site delas e me dê ideias.',
    },
  ],
  [
    'sentry',
    ['sentry.io', 'sentry.dev'],
    {
      titulo: 'Sentry',
      resumo: 'Percebe quando algo quebra para quem visita o site e conta ao agente onde foi.',
      ajuda: [
        'saber do erro antes da reclamação',
        'achar a causa sem ficar adivinhando',
        'ver quantas pessoas foram afetadas',
        'conferir se o conserto resolveu',
      ],
      exemplo: 'Uma cliente disse que o botão não funciona. Veja no Sentry e conserte.',
    },
  ],
  [
    'cloudflare',
    ['cloudflare.com'],
    {
      titulo: 'Cloudflare',
      resumo: 'Fica entre o site e quem visita: entrega as páginas mais depressa e barra ataques.',
      ajuda: [
        'ligar o domínio ao site',
        'fazer aparecer logo o que você mudou',
        'segurar robôs que enchem o formulário',
        'descobrir por que o site não abre',
      ],
      exemplo: 'Troquei o logo e ainda aparece o antigo. Resolva na Cloudflare.',
    },
  ],
  [
    'slack',
    ['slack.com'],
    {
      titulo: 'Slack',
      resumo:
        'Liga o agente às conversas da sua equipe, para avisar do que mudou e achar o que foi combinado.',
      ajuda: [
        'contar à equipe que uma página está pronta',
        'achar o texto que alguém mandou',
        'resumir uma conversa comprida',
        'pedir uma opinião antes de publicar',
      ],
      exemplo: 'Avise no canal da loja que a página de promoções está pronta.',
    },
  ],
  [
    'linear',
    ['linear.app'],
    {
      titulo: 'Linear',
      resumo: 'Guarda a lista do que falta fazer no site, que o agente lê, cumpre e marca.',
      ajuda: [
        'anotar um defeito com todos os detalhes',
        'ver o que é mais urgente',
        'dividir um trabalho grande em partes',
        'marcar o que já ficou pronto',
      ],
      exemplo: 'Pegue no Linear a próxima tarefa do site, faça e marque como pronta.',
    },
  ],
  [
    'shopify',
    ['shopify.com', 'shopify.dev'],
    {
      titulo: 'Shopify',
      resumo: 'Liga o site à sua loja na Shopify, com os produtos, os preços e o estoque de lá.',
      ajuda: [
        'mostrar no site o que a loja vende',
        'avisar quando um produto acabou',
        'montar uma página para cada coleção',
        'melhorar a descrição dos produtos',
      ],
      exemplo: 'Ponha na página inicial os quatro produtos mais novos da loja.',
    },
  ],
  [
    'wordpress',
    ['wordpress.com', 'wordpress.org'],
    {
      titulo: 'WordPress',
      resumo: 'Deixa o agente ler e mudar os textos de um site ou blog feito em WordPress.',
      ajuda: [
        'trazer os textos do site antigo',
        'preparar um artigo para o blog',
        'corrigir uma página sem abrir o painel',
        'organizar categorias e imagens',
      ],
      exemplo: 'Traga do meu blog em WordPress os textos sobre jardinagem.',
    },
  ],
]

/**
 * The service that a server is about, and whether it comes from that service's maker. The beginning
 * "io.github.ana/" isn't searched: otherwise, all that is published through GitHub would be about GitHub.
 */
export function acharMcp(nome: string): { verbete: Verbete; daCasa: boolean } | null {
  // Lower case comes first, since the keys in the table are written that way and the prefix is
  // matched in lower case too. The pattern is anchored to the start and ends at the first slash,
  // so "io.github.ana/Postgres-MCP" leaves "postgres-mcp". A namespace of another kind stays: in
  // "com.figma/mcp" the service is named nowhere else. An owner's name behind the GitHub prefix is
  // lost with it, so "io.github.stripe/tools" leaves just "tools".
  const alvo = nome.toLowerCase().replace(/^io\.github\.[^/]*\//, '')
  // The order of the table decides, not the place in the name: "com.vercel/github-deploy" holds
  // two keys and gets the entry of GitHub, which stands before Vercel's. A key counts wherever it
  // occurs, even within a longer word, so "postgresql-tools" is found by "postgres". Whoever adds
  // a key must therefore put it before any shorter key that it contains, or the shorter one would
  // win. An empty key would match every name and hide all entries after it.
  const achado = MCPS.find(([chave]) => alvo.includes(chave))
  // No key in the name means no explanation, and the caller has to cope with null. That is also
  // the answer when nothing is left after the prefix, as with "io.github.ana/", because no key is
  // empty, and when the service was named only in the part that was cut off. The publisher isn't
  // looked at in these cases: without an entry there are no domains to compare it with.
  if (!achado) return null
  // The key has done its work and is skipped; the domains and the text belong to the same entry,
  // so the publisher is compared with the maker of the service that was found and with no other.
  // The text isn't copied: each call that finds this service hands out the same object from the
  // table. A caller that changed it would change what later calls return, so it has to be treated
  // as read-only.
  const [, dominios, verbete] = achado
  // This takes the name as it came in, not the shortened one. The part that was cut off for the
  // search is the very part that tells who published the server: from
  // "io.github.ana/postgres-mcp-server" the shortened name keeps only "postgres-mcp-server", which
  // says what it is about but no longer by whom. The two questions are answered from different
  // parts of the name, so the two variables mustn't be swapped.
  const dominio = dominioDoPublicador(nome)
  // One matching domain is enough, as some makers have several: Notion is listed with two. The
  // check for null has to stand first, since without a domain there is nothing to compare, and
  // such a server counts as not from the maker. The explanation is returned either way: it tells
  // about the service, whoever published the server. For "com.vercel/github-deploy" the publisher
  // is compared with "github.com" alone, because GitHub's entry was the one found.
  return { verbete, daCasa: dominio !== null && dominios.some(casa => ehDoDominio(dominio, casa)) }
}
