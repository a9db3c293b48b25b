/*
 * Raw registry records go through indexarMcp and then cartaoDaConexao, so these tests cover the
 * two steps joined. Each record has an address and no package, so the cards differ only by name
 * and by what is known of the repository. Titles made from names are also tried alone.
 */
import { expect, test } from 'vitest'
import { cartaoDaConexao } from './cartaoDaConexao'
import { indexarMcp } from './indexar'
import { titulizar } from './titulo'

const ver = (name: string, ...repo: [Parameters<typeof cartaoDaConexao>[1]?]) => {
  const remotes = [{ url: 'https://agenda.example/mcp' }]
  return cartaoDaConexao(indexarMcp({ server: { name, description: 'Its own words.', remotes } })!, ...repo)
}

// "com.notfigma" reads as notfigma.com, which ends like the service's domain as text only. Its
// entry is still found, but the server keeps its own title and description.
test.each([
  ['com.figma.mcp/mcp', 'Figma', true],
  ['io.github.ana/figma-tokens', 'Figma Tokens', false],
  ['com.notfigma/mcp', 'Notfigma', false],
])('only a service’s maker goes by its name and our words: %s', (nome, titulo, daCasa) => {
  const visto = ver(nome)
  expect(visto).toMatchObject({ titulo, verbete: { titulo: 'Figma' } })
  expect(visto.descricao === 'Its own words.').toBe(!daCasa)
})

test('where a server is published from says who has done it, unless it names nobody', () => {
  expect(ver('io.github.ana/figma')).toMatchObject({ certificado: false, publicador: 'ana' })
  expect(ver('br.com.padaria/agenda')).toMatchObject({ certificado: true, publicador: 'padaria.com.br' })
  // A namespace of one part gives neither a domain nor a name on GitHub.
  expect(ver('padaria/agenda')).toMatchObject({ certificado: false, publicador: null })
  expect(ver('io.github.github/agenda').verbete).toBeNull()
})

test('an organisation’s picture stands for its servers, a person’s doesn’t', () => {
  const avatar = 'https://avatars.githubusercontent.com/ana'
  const logo = (organizacao: boolean) =>
    ver('io.github.ana/agenda', { estrelas: 1_000, organizacao, avatar }).logoUrl
  expect([logo(true), logo(false), ver('io.github.ana/agenda').logoUrl]).toEqual([avatar, null, null])
})

// "constructor" is also a key that plain objects inherit; it must still come out as an ordinary
// word.
test.each([
  ['io.github.ana-silva/mcp-server', 'Ana Silva'],
  ['io.github.ana/mcpServer', 'Ana'],
  ['io.github.ana/postgres-mcp', 'PostgreSQL'],
  ['io.github.ana/seo-tools', 'SEO'],
  ['com.padaria/headless_cms.constructor', 'Headless CMS Constructor'],
  ['io.github/api', 'API'],
])('%s is called "%s"', (nome, titulo) => {
  expect(titulizar(nome)).toBe(titulo)
})
