/*
 * Pins down, word for word, what the agent is to be told when a site is published through a
 * provider's MCP server, and when a preview is promoted to production. Whole strings are compared,
 * so a changed line break, indent or dash counts as a difference.
 */
import { expect, test } from 'vitest'
import { instrucaoDeploy, instrucaoPromover } from './provedores'

// Each row holds a server, a domain and the expected text. The lines of a text start at the margin
// because an indent would become part of it. The five texts share their first field, the folder,
// and their closing rules; what differs is the opening and the part between. For Hostinger an
// empty domain swaps the line with the site for a request to list the sites and ask. Vercel and
// Netlify are told to stop at a preview, and the last row expects null.
test.each([
  [
    'hostinger',
    'padaria.example',
    `Publique o site pela ferramenta de deploy estático do MCP da Hostinger.

Pasta a publicar: deploy
Site de destino: padaria.example

Regras desta publicação:
- Publique EXATAMENTE o conteúdo da pasta indicada. Não gere build de novo,
  não altere arquivo nenhum, não "melhore" nada no caminho.
- Se faltar alguma informação (id de site, projeto ou conta), PERGUNTE em vez
  de adivinhar ou de criar recurso novo.
- Quando terminar, responda com a URL final em uma linha.`,
  ],
  [
    'hostinger',
    '',
    `Publique o site pela ferramenta de deploy estático do MCP da Hostinger.

Pasta a publicar: deploy
Liste os sites da conta e me diga em qual devo publicar antes de enviar.

Regras desta publicação:
- Publique EXATAMENTE o conteúdo da pasta indicada. Não gere build de novo,
  não altere arquivo nenhum, não "melhore" nada no caminho.
- Se faltar alguma informação (id de site, projeto ou conta), PERGUNTE em vez
  de adivinhar ou de criar recurso novo.
- Quando terminar, responda com a URL final em uma linha.`,
  ],
  [
    'vercel',
    'padaria',
    `Publique o site pelo MCP da Vercel.

Pasta a publicar: deploy
Faça PRIMEIRO um deploy de prévia (preview), não de produção.
Me devolva a URL da prévia e PARE. Só promova para produção quando eu
disser que está aprovado.

Regras desta publicação:
- Publique EXATAMENTE o conteúdo da pasta indicada. Não gere build de novo,
  não altere arquivo nenhum, não "melhore" nada no caminho.
- Se faltar alguma informação (id de site, projeto ou conta), PERGUNTE em vez
  de adivinhar ou de criar recurso novo.
- Quando terminar, responda com a URL final em uma linha.`,
  ],
  [
    'netlify',
    undefined,
    `Publique o site pelo MCP da Netlify.

Pasta a publicar: deploy
Use deploy de prévia (draft) primeiro. Me devolva a URL da prévia e PARE.
Só publique em produção quando eu aprovar.

Regras desta publicação:
- Publique EXATAMENTE o conteúdo da pasta indicada. Não gere build de novo,
  não altere arquivo nenhum, não "melhore" nada no caminho.
- Se faltar alguma informação (id de site, projeto ou conta), PERGUNTE em vez
  de adivinhar ou de criar recurso novo.
- Quando terminar, responda com a URL final em uma linha.`,
  ],
  [
    'github',
    undefined,
    `Publique o site em GitHub Pages pelo MCP do GitHub.

Pasta a publicar: deploy
Se o repositório ainda não existir, me pergunte o nome antes de criar.
Confira se o Pages está apontando para a branch e pasta certas.

Regras desta publicação:
- Publique EXATAMENTE o conteúdo da pasta indicada. Não gere build de novo,
  não altere arquivo nenhum, não "melhore" nada no caminho.
- Se faltar alguma informação (id de site, projeto ou conta), PERGUNTE em vez
  de adivinhar ou de criar recurso novo.
- Quando terminar, responda com a URL final em uma linha.`,
  ],
  ['cloudflare', 'padaria.example', null],
])('what the agent is told to publish through %s, for %j', (server, dominio, texto) => {
  // The target's name is the same for every row and appears in none of the expected texts:
  // "Padaria" with a capital is not the domain "padaria.example".
  expect(instrucaoDeploy({ server, pasta: 'deploy', nomeAlvo: 'Padaria', dominio })).toBe(texto)
})

// This is the second half of the preview flow: the approval names the target, and asks for the
// newest preview to be promoted without new content.
test('what was published for a look only is put on air by name', () => {
  expect(
    instrucaoPromover('vercel', 'Padaria da Lú'),
  ).toBe(`Aprovado. Promova para PRODUÇÃO o deploy de prévia mais recente de Padaria da Lú.
Não publique conteúdo novo — promova exatamente o que já foi para a prévia.
Responda com a URL de produção.`)
  // As with the instruction to publish, a server without a text of its own gives null, not an
  // empty string.
  expect(instrucaoPromover('cloudflare', 'Padaria da Lú')).toBeNull()
})
