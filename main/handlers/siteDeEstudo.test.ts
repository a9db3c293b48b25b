/*
 * Runs siteDeEstudo on real files in a test folder, with the system's picker mocked and only the
 * dependencies it needs. The failing attempt comes first and the good one uses the same chosen
 * folder, so the check for leftovers sees the folder before any site is made there.
 */
import { mkdir, readdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { dialog } from 'electron'
import { expect, onTestFinished, test, vi } from 'vitest'
import { pastaDoTeste } from '../../test/apoio/pasta'
import { emDados, usarPastaDeDados } from '../base/disco/dados'
import { terminarGravacoes } from '../base/disco/disco'
import { pastaDeEstudos } from '../claude/estudio/estudos'
import { ProjectManifest } from '../site/projetos/listaDeSites'
import type { HandlerDeps } from './deps'
import { siteDeEstudo } from './siteDeEstudo'

test('a study becomes a site, and leaves nothing in the chosen folder when it can’t', async () => {
  const pasta = await pastaDoTeste()
  onTestFinished(terminarGravacoes)
  usarPastaDeDados(join(pasta, 'dados'))
  const loja = join(pasta, 'Loja')
  await mkdir(pastaDeEstudos(loja), { recursive: true })
  await writeFile(join(pastaDeEstudos(loja), '1.html'), '<h1>Pão</h1>')
  const escolhida = join(pasta, 'clientes')
  await mkdir(escolhida)
  // Being a file, it can't hold the registry path that is put under it below, which makes
  // registering fail. It also shows that the person's own things survive.
  await writeFile(join(escolhida, 'contrato.pdf'), '')
  const seletor = vi.spyOn(dialog, 'showOpenDialog')
  seletor.mockResolvedValue({ canceled: false, filePaths: [escolhida] })
  onTestFinished(() => seletor.mockRestore())

  // realRoot is a folder inside loja because siteDeEstudo looks for studies from its parent. With
  // git null, no repository is started.
  const virarSite = (registro: string) => {
    const manifest = new ProjectManifest(registro, pasta)
    const deps = {
      manifest: Object.assign(manifest, { resolve: () => ({ name: 'Loja' }) }),
      sites: { olhar: (_: string, passo: (site: object) => unknown) => passo({ realRoot: join(loja, 'a') }) },
      git: async () => null,
      mainWindow: () => ({}),
    }
    const pedido = { projectId: 'loja', id: '1.html', nome: 'Mesa' }
    return { manifest, virando: siteDeEstudo(deps as unknown as HandlerDeps, pedido) }
  }

  // A registry that can't be written.
  await expect(virarSite(join(escolhida, 'contrato.pdf', 'sites')).virando).rejects.toThrow()
  expect(await readdir(escolhida)).toEqual(['contrato.pdf'])

  const { manifest, virando } = virarSite(emDados('sites'))
  expect(await virando).toMatchObject({ ok: true, projeto: { name: 'Mesa' } })
  // Read through the registry, which proves that the registered site holds the study.
  expect(await readFile(join(manifest.registros()[0]!.root, 'index.html'), 'utf8')).toBe('<h1>Pão</h1>')
})
