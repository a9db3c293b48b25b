/*
 * Checks the wording of the requests that the agent gets for sending a site and for promoting a
 * preview, as these texts alone tell it when to stop and ask.
 */
import { expect, test } from 'vitest'
import { instrucaoDeEnvio, instrucaoPromover } from './provedores'

test('the agent is told what to send, where, and by which rules', () => {
  expect(
    instrucaoDeEnvio({ server: 'hostinger', pasta: 'deploy', dominio: 'padaria.example' }),
  ).toBe(`Publique o site pela ferramenta de deploy estático do MCP da Hostinger.

Pasta a publicar: deploy
Site de destino: padaria.example

Regras desta publicação:
- Publique EXATAMENTE o conteúdo da pasta indicada. Não gere build de novo,
  não altere arquivo nenhum, não "melhore" nada no caminho.
- Se faltar alguma informação (id de site, projeto ou conta), PERGUNTE em vez
  de adivinhar ou de criar recurso novo.
- Quando terminar, responda com a URL final em uma linha.`)
})

// Vercel's steps are joined by line breaks, so its pattern needs the `s` flag for `.*` to reach
// from the preview to "PARE".
test.each([
  ['hostinger', /me diga em qual devo publicar antes de enviar/],
  ['vercel', /PRIMEIRO um deploy de prévia.*PARE/s],
  ['netlify', /prévia \(draft\) primeiro.*PARE/s],
  ['github', /me pergunte o nome antes de criar/],
])('%s puts nothing on air for good that the person hasn’t settled', (server, pergunta) => {
  // An empty `dominio` counts as none named: for Hostinger, that swaps the "Site de destino" line
  // for the question.
  expect(instrucaoDeEnvio({ server, pasta: 'deploy', dominio: '' })).toMatch(pergunta)
  expect(instrucaoPromover(server, 'Padaria da Lú')).toContain('mais recente de Padaria da Lú.')
})

test('a server that hosts no sites is asked for nothing', () => {
  expect(instrucaoDeEnvio({ server: 'cloudflare', pasta: 'deploy', dominio: '' })).toBeNull()
  expect(instrucaoPromover('cloudflare', 'Padaria')).toBeNull()
})
