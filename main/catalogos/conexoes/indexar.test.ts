/*
 * Raw records are put into a page and read by lerPagina, as an answer of the registry would be.
 * The base package and address are both acceptable, and most cases change one part of them to show
 * what that part decides: whether a server is offered, where it runs and which details survive. A
 * record that is turned down simply drops out of the page.
 */
import { expect, test } from 'vitest'
import { lerPagina, type McpIndexado } from './indexar'

const npm = { registryType: 'npm', identifier: '@ana/agenda', version: '1.0.0', transport: { type: 'stdio' } }
const remoto = { type: 'streamable-http', url: 'https://agenda.example/mcp' }
const OFICIAL = 'io.modelcontextprotocol.registry/official'

/**
 * A case may replace the default name, since its own fields are spread last. A record that was
 * turned down leaves an empty list, so the result is undefined.
 */
const ler = (server: object, _meta?: object) =>
  lerPagina({ servers: [{ server: { name: 'io.github.ana/agenda', ...server }, _meta }] })![0]

test('a record becomes a clean one, with the package that this machine can run', () => {
  // "a b" can't be the name of a variable and null is no record, so only TOKEN and region remain.
  const variaveis = [{ name: 'TOKEN', isRequired: true }, { name: 'a b' }, null, { name: 'region' }]
  const servidor = ler({
    description: 'Bookings\u0000 for\n small  shops.',
    version: '1.0.0',
    repository: { url: 'https://www.github.com/Ana/agenda.git', source: 'github' },
    websiteUrl: `https://agenda.example/${'x'.repeat(300)}`,
    packages: [
      { ...npm, registryType: 'pypi' },
      { ...npm, environmentVariables: variaveis },
    ],
    remotes: [{ type: 'sse', url: 'https://agenda.example/sse' }, remoto],
  })
  // The site has 23 + 300 = 323 characters, over its limit of 300, and becomes null because a
  // shortened address would lead elsewhere. The npm package wins over the pypi one listed first,
  // and the current address over the older one before it.
  expect(servidor).toEqual({
    nome: 'io.github.ana/agenda',
    titulo: 'agenda',
    descricao: 'Bookings for small shops.',
    versao: '1.0.0',
    onde: 'local',
    pacote: '@ana/agenda@1.0.0',
    variaveis: [
      { nome: 'TOKEN', obrigatoria: true },
      { nome: 'region', obrigatoria: false },
    ],
    enderecoRemoto: 'https://agenda.example/mcp',
    repo: 'Ana/agenda',
    site: null,
    logo: null,
  })
})

// None of these has a package that can be run here, so the address decides. A package that can't
// be run may still be named in the result, but the variables are then the single TOKEN, required
// only if a header says so.
test.each<[string, object, Partial<McpIndexado>]>([
  ['only an address', { remotes: [remoto] }, { onde: 'remoto', pacote: null }],
  ['a package that speaks HTTP', { packages: [{ ...npm, transport: remoto }], remotes: [remoto] }, {}],
  ['a package of no exact version', { packages: [{ ...npm, version: 'latest' }], remotes: [remoto] }, {}],
  [
    'an address that wants a token',
    { remotes: [{ ...remoto, headers: [{ name: 'Authorization', isRequired: true }] }] },
    { variaveis: [{ nome: 'TOKEN', obrigatoria: true }] },
  ],
  ['only an older address', { remotes: [{ type: 'sse', url: remoto.url }] }, {}],
])('a server with %s runs elsewhere', (_qual, server, esperado) => {
  expect(ler(server)).toMatchObject({ onde: 'remoto', enderecoRemoto: remoto.url, ...esperado })
})

// Each record lacks a usable package and a usable address, or fails by its name or status before
// those count. The long identifier has 201 characters where 200 are allowed; it comes out empty
// instead of naming some other package.
test.each<[string, object, object?]>([
  ['nothing to run', {}],
  ['a package of another kind', { packages: [{ ...npm, registryType: 'oci' }] }],
  ['a package whose name is cut off', { packages: [{ ...npm, identifier: 'a'.repeat(201) }] }],
  ['a package that would be an option', { packages: [{ ...npm, identifier: '--prefix=/' }] }],
  ['an open address', { remotes: [{ url: 'http://agenda.example' }] }],
  ['an address on this machine', { remotes: [{ type: 'sse', url: 'https://127.0.0.1:8443/mcp' }] }],
  ['an address to fill in', { remotes: [{ url: 'https://agenda.example/{loja}/mcp' }] }],
  ['lists that are none', { packages: 'npm', remotes: { url: remoto.url } }],
  ['a name without a publisher', { name: 'agenda', packages: [npm] }],
  ['no name', { name: 7, packages: [npm] }],
  ['been taken back', { packages: [npm] }, { [OFICIAL]: { status: 'deleted' } }],
])('a server that has %s isn’t offered', (_qual, server, meta) => {
  expect(ler(server, meta)).toBeUndefined()
})

test('one bad record doesn’t spoil a page, and what isn’t one is told from an empty one', () => {
  const bom = { server: { name: 'a/b', packages: [npm] } }
  expect(lerPagina({ servers: [null, 'x', { server: [] }, bom] })).toHaveLength(1)
  expect(lerPagina({ servers: null })).toEqual([])
  // Undefined, unlike an empty list, lets the caller report a failed search instead of one that
  // found nothing.
  for (const nenhuma of [null, [], { error: 'gone' }]) expect(lerPagina(nenhuma)).toBeUndefined()
})

test('a logo comes from the publisher’s own domain or from its project', () => {
  const logoDe = (name: string, ...icones: unknown[]) =>
    ler({ name, remotes: [remoto], icons: icones.map(src => ({ src })) })?.logo
  // The publisher's domain stands at the start of this host, not at its end, so it belongs to
  // someone else.
  const alheia = 'https://padaria.example.evil.example/a.png'
  const aberta = 'http://padaria.example/a.png'
  const propria = 'https://cdn.padaria.example/a.png'
  const bruta = 'https://raw.githubusercontent.com/ana/agenda/main/a.png'
  // The first acceptable icon in the list wins: a subdomain counts as the publisher's own, and the
  // raw GitHub file, also allowed, comes later.
  expect(logoDe('example.padaria/agenda', null, alheia, aberta, propria, bruta)).toBe(propria)
  // A name under io.github has no domain of its own, so the first icon is passed over.
  expect(logoDe('io.github.ana/agenda', propria, bruta)).toBe(bruta)
  expect(logoDe('io.github.ana/agenda', propria, 'https://avatars.githubusercontent.com/ana')).toBeNull()
})
