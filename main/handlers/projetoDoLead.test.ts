import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { beforeEach, expect, test, vi } from 'vitest'
import { recusa } from '../../shared/registros/resultado'
import { leadDeTeste } from '../../test/apoio/lead'
import { pastaDoTeste } from '../../test/apoio/pasta'
import { gravar } from '../aplicativo/ajustes/ajustes'
import { emDados, usarPastaDeDados } from '../base/disco/dados'
import { terminarGravacoes } from '../base/disco/disco'
import { esquecerAcervo } from '../claude/acervo/sincronizar'
import { juntar } from '../scrapper/leads/leads'
import { ler } from '../site/memoria/memoria'
import { ProjectManifest } from '../site/projetos/listaDeSites'
import type { HandlerDeps } from './deps'
import { projetoDoLead } from './projetoDoLead'

let manifest: ProjectManifest
/**
 * Read anew at each request, so a test can take the credential away midway.
 */
let chave: string
let pedir: (id: string) => ReturnType<typeof projetoDoLead>
beforeEach(async () => {
  const pasta = await pastaDoTeste()
  // Set before the manifest is made, so that what looks for a home finds the test's folder.
  for (const nome of ['HOME', 'USERPROFILE', 'CLAUDE_CONFIG_DIR']) vi.stubEnv(nome, pasta)
  usarPastaDeDados(pasta)
  manifest = new ProjectManifest(emDados('sites'), pasta)
  chave = 'chave'
  const deps = { manifest, secrets: { get: () => chave }, git: async () => null }
  pedir = id => projetoDoLead(deps as unknown as HandlerDeps, { id })
  // Vitest runs the returned function after each test. Work still going on has to end before the
  // variables are given back, or it would go on with the real home.
  return async () => {
    await esquecerAcervo() // Waits for the rebuild that a new memory has set off.
    await terminarGravacoes()
    vi.unstubAllEnvs()
  }
})

test('each time, a lead becomes a new site that knows whom it is for', async () => {
  await juntar([leadDeTeste('a', { nome: 'Pão & Cia' })])
  await gravar({ memoriaCompartilhada: true })
  // One after the other: the second has to find the first one's folder taken.
  const feitos = [await pedir('a'), await pedir('a')]
  expect(feitos).toMatchObject([1, 2].map(() => ({ ok: true, projeto: { name: 'Pão & Cia', tipo: 'vite' } })))
  const [um, outro] = manifest.registros()
  // The same name twice gives the folders `Pão & Cia` and `Pão & Cia 2`, while both sites show the
  // same name.
  expect([um!.pasta, outro!.pasta]).toEqual(
    ['Pão & Cia', 'Pão & Cia 2'].map(nome => join(emDados('projetos'), nome)),
  )
  expect(await readdir(um!.realRoot)).toContain('index.html')
  // The second site's memory is read, as its folder differs from the lead's name and the text must
  // still have the name without the 2.
  const memoria = await ler(outro!.pasta!)
  expect(memoria).toContain('\n> Pão & Cia — Padaria.\n')
  expect(memoria).toContain('\n- **Pão & Cia** — Pão & Cia — Padaria.\n')
})

test('nothing comes of it without a lead or without Claude', async () => {
  expect(await pedir('a')).toEqual(recusa('este lead não existe mais'))
  // The lead exists from here on, so the error can come from the credential alone.
  chave = ''
  await juntar([leadDeTeste('a')])
  await expect(pedir('a')).rejects.toMatchObject({ code: 'E_SEM_CLAUDE' })
  // Neither failure has left a site behind.
  expect(manifest.registros()).toEqual([])
})
