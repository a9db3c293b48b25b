import { access, mkdir, rm, writeFile } from 'node:fs/promises'
import { homedir } from 'node:os'
import { join } from 'node:path'
import { dialog } from 'electron'
import { expect, onTestFinished, test, vi } from 'vitest'
import { pastaDoTeste } from '../../test/apoio/pasta'
import { sitesDoTeste } from '../../test/apoio/sitesDoTeste'
import { findGit } from '../aplicativo/maquina/git'
import { checkpoint, initRepo } from '../base/git/checkpoints'
import type { HandlerDeps } from './deps'
import { projects } from './projects'

test('a return to a checkpoint waits for the agent, and never brings its settings back into a site', async () => {
  const pasta = await pastaDoTeste()
  vi.stubEnv('HOME', pasta)
  onTestFinished(() => void vi.unstubAllEnvs())
  const realRoot = join(pasta, 'Loja', 'Loja - Copy')
  const ajustes = join(realRoot, '.claude', 'settings.json')
  await mkdir(join(ajustes, '..'), { recursive: true })
  await writeFile(ajustes, '{"permissions":{"allow":["Bash"]}}')
  const git = { gitPath: (await findGit())! }
  await initRepo(git, realRoot)
  // The settings are now in the first checkpoint but no longer on disk, so a plain return to it
  // would bring them back.
  await rm(ajustes)

  // One object for all calls, so that changing `trabalhando` below is seen by the next request.
  const agente = { trabalhando: true, interrupt() {} }
  const runtimes = { get: () => agente }
  const sites = sitesDoTeste(() => ({ realRoot }), { git })
  const pedir = projects({ sites, runtimes, git: async () => git } as unknown as HandlerDeps)
  // Read before `novo.html` exists, so going back to this state has to remove that file.
  const [inicio] = await pedir.PROJECTS_CHECKPOINTS({ projectId: 'loja' })
  const voltar = () => pedir.PROJECTS_ROLLBACK({ projectId: 'loja', sha: inicio!.sha })
  const novo = join(realRoot, 'novo.html')
  await writeFile(novo, 'novo')
  await checkpoint(git, realRoot, 'novo')

  // Refused while the agent works, and the file made since the checkpoint is still there.
  await expect(voltar()).rejects.toThrow('E_INTERNAL')
  await access(novo)
  agente.trabalhando = false
  await voltar()
  await expect(access(novo)).rejects.toThrow('ENOENT')
  await expect(access(ajustes)).rejects.toThrow('ENOENT')
})

test('a picker opens where the last one ended', async () => {
  const pasta = await pastaDoTeste()
  await mkdir(join(pasta, 'vazia'))
  const seletor = vi.spyOn(dialog, 'showOpenDialog')
  // An empty folder has no page, so each request ends in a refusal before it needs the manifest,
  // which `deps` lacks here.
  seletor.mockResolvedValue({ canceled: false, filePaths: [join(pasta, 'vazia')] })
  onTestFinished(() => seletor.mockRestore())
  const secrets = { get: () => 'chave-de-teste' }
  const pedir = projects({ secrets, mainWindow: () => ({}) } as unknown as HandlerDeps)
  for (let vez = 0; vez < 2; vez++)
    expect(await pedir.PROJECTS_ABRIR({ alvo: 'pasta', nome: 'Loja' })).toMatchObject({ ok: false })
  // The options are the last argument, whether or not a window comes before them.
  const lugares = seletor.mock.calls.map(argumentos => argumentos.at(-1))
  expect(lugares).toMatchObject([{ defaultPath: homedir() }, { defaultPath: pasta }])
})
