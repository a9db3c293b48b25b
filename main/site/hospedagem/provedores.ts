// What the agent is asked to do at a hosting provider. Mivo itself doesn't reach these: the agent has their tools, and each
// call waits for the person's yes.
import type { PROVEDORES } from '../../../shared/hospedagem'

interface PedidoDeEnvio {
  server: string
  /** Relative to the working copy. */
  pasta: string
  /** The site or project at the provider, if the person has named one. */
  dominio: string | undefined
}

interface Receita {
  inicio: string
  /** What to mind, after the folder. */
  passos: (dominio: string | undefined) => readonly string[]
}

const RECEITAS = new Map<string, Receita>(
  Object.entries({
    hostinger: {
      inicio: 'Publique o site pela ferramenta de deploy estático do MCP da Hostinger.',
      passos: dominio => [
        dominio
          ? `Site de destino: ${dominio}`
          : 'Liste os sites da conta e me diga em qual devo publicar antes de enviar.',
      ],
    },
    vercel: {
      inicio: 'Publique o site pelo MCP da Vercel.',
      passos: () => [
        'Faça PRIMEIRO um deploy de prévia (preview), não de produção.',
        'Me devolva a URL da prévia e PARE. Só promova para produção quando eu',
        'disser que está aprovado.',
      ],
    },
    netlify: {
      inicio: 'Publique o site pelo MCP da Netlify.',
      passos: () => [
        'Use deploy de prévia (draft) primeiro. Me devolva a URL da prévia e PARE.',
        'Só publique em produção quando eu aprovar.',
      ],
    },
    github: {
      inicio: 'Publique o site em GitHub Pages pelo MCP do GitHub.',
      passos: () => [
        'Se o repositório ainda não existir, me pergunte o nome antes de criar.',
        'Confira se o Pages está apontando para a branch e pasta certas.',
      ],
    },
  } satisfies Record<(typeof PROVEDORES)[number]['id'], Receita>),
)

const COMUM = `Regras desta publicação:
- Publique EXATAMENTE o conteúdo da pasta indicada. Não gere build de novo,
  não altere arquivo nenhum, não "melhore" nada no caminho.
- Se faltar alguma informação (id de site, projeto ou conta), PERGUNTE em vez
  de adivinhar ou de criar recurso novo.
- Quando terminar, responda com a URL final em uma linha.`

/** Null for a server that hosts no sites. */
export function instrucaoDeEnvio({ server, pasta, dominio }: PedidoDeEnvio): string | null {
  const receita = RECEITAS.get(server)
  if (!receita) return null
  const { inicio, passos } = receita
  return [inicio, '', `Pasta a publicar: ${pasta}`, ...passos(dominio), '', COMUM].join('\n')
}

/** Asks the agent to put on air what was sent for a look only. Null as above. */
export const instrucaoPromover = (server: string, nomeAlvo: string): string | null =>
  RECEITAS.has(server)
    ? `Aprovado. Promova para PRODUÇÃO o deploy de prévia mais recente de ${nomeAlvo}.
Não publique conteúdo novo — promova exatamente o que já foi para a prévia.
Responda com a URL de produção.`
    : null
