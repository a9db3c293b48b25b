/*
 * Exercises both listeners by collecting the ledger lines they emit and comparing the whole list,
 * so an extra or repeated warning fails as surely as a lost one. The sandbox warnings are
 * remembered per site for the whole module, so a site name used in one test stays warned in later
 * ones.
 */
import { expect, test, vi } from 'vitest'
import { conferirServidores, ouvirStderr } from './queixas'

test('a missing sandbox is told to the person once in each site, before the first command', () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const linhas: string[] = []
  /** An agent that has complained so. What it answers is called before each of its commands. */
  const agente = (site: string, ...queixas: string[]) => {
    const { ouvir, antesDoComando } = ouvirStderr(site, ({ target }) => linhas.push(`${site}: ${target}`))
    for (const queixa of queixas) ouvir(queixa)
    return antesDoComando
  }
  // Blank or unrelated output must not use up the site's single warning.
  agente('padaria', '\n', 'Loading')()
  const primeiro = agente('padaria', 'Sandbox disabled', 'no sandbox: bwrap')
  expect(linhas).toEqual([])
  const [seguinte, vizinho] = ['padaria', 'oficina'].map(site => agente(site, 'Sandbox disabled'))
  // Four calls give two lines: the repeat and the second padaria agent find the site already
  // warned.
  for (const antesDoComando of [primeiro, primeiro, seguinte!, vizinho!]) antesDoComando()
  expect(linhas).toEqual([
    expect.stringMatching(/^padaria: .*não está ativo/),
    expect.stringMatching(/^oficina: .*não está ativo/),
  ])
})

test('a connector that isn’t there is told once, with what can be done about it', () => {
  const linhas: string[] = []
  const conferir = conferirServidores(({ target }) => linhas.push(target), new Set(['netlify']))
  const servidor = (nome: string, status: string, erro: string | null = null) => ({
    ...{ nome, status, ferramentas: 0, erro },
  })
  const falta = servidor('netlify', 'failed', 'Connection closed')
  conferir([falta, servidor('mivo', 'failed'), servidor('sanity', 'connected')])
  // The repeated netlify complaint has the same text, so it is dropped; vercel has no error of its
  // own and falls back to its status.
  conferir([falta, servidor('vercel', 'failed'), servidor('agenda', 'needs-auth')])
  conferir([servidor('tavily', 'failed', 'fetch failed')])
  expect(linhas).toEqual([
    'conexão Netlify: falta a chave. cole em Conexões',
    'conexão Vercel: o servidor não respondeu',
    expect.stringMatching(/^conexão agenda: o serviço pede que você entre pelo navegador/),
    'conexão Tavily: fetch failed',
  ])
})
