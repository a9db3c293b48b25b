/*
 * Checks what each kind of child process gets to see of the environment. Most cases hand a builder
 * an invented source and compare the result, while the one about npm and the last one start real
 * programs and look at what these find. Some change what the whole process shares, such as its
 * resources path or whether the application counts as packaged, and put that back for the tests
 * that follow. The last test stands outside the group, so it isn't skipped on Windows.
 */
import { mkdir, symlink, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { query } from '@anthropic-ai/claude-agent-sdk'
import { app } from 'electron'
import { describe, expect, onTestFinished, test, vi } from 'vitest'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { comoNo } from '../../../test/apoio/sistema'
import { ambienteDoAgente, Modelo } from '../../../test/dubles/modelo'
import { emDados, usarPastaDeDados } from '../disco/dados'
import { agentEnv, desktopEnv, mcpEnv, minimalBase, scrub, siteEnv } from './env'
import { runSafe } from './processos'

describe.skipIf(process.platform === 'win32')('environments of child processes', () => {
  // Mixes what may pass with an empty value, what only a program with a window needs, and secrets.
  // Where a result is compared in full, a variable too many fails the test as well.
  const fonte = {
    PATH: '/bin',
    HOME: '/home/ana',
    LANG: '',
    DISPLAY: ':0',
    XDG_RUNTIME_DIR: '/run/user/1000',
    NODE_OPTIONS: '--require ./x.js',
    CLAUDE_CODE_OAUTH_TOKEN: 'token-da-conta',
    AWS_SECRET_ACCESS_KEY: 'outro',
  }

  test('only what is on the list passes, and only when it has a value', () => {
    expect(minimalBase(fonte)).toEqual({ PATH: '/bin', HOME: '/home/ana' })
  })

  test('on macOS a program learns what a terminal would tell it, also when Mivo was opened from the desktop', () => {
    comoNo('darwin')
    // The two folders are put before the "/bin" of the source. A path that already has them keeps
    // its own order, as the second case shows.
    const PATH = '/opt/homebrew/bin:/usr/local/bin:/bin'
    expect(minimalBase(fonte)).toMatchObject({ LANG: 'en_US.UTF-8', PATH })
    const doTerminal = { LANG: 'pt_BR.UTF-8', PATH: '/usr/local/bin:/bin:/opt/homebrew/bin' }
    expect(minimalBase(doTerminal)).toEqual(doTerminal)
  })

  test('a program with a window is told where the screen is, and still no secret', () => {
    expect(desktopEnv(fonte)).toEqual({
      PATH: '/bin',
      HOME: '/home/ana',
      DISPLAY: ':0',
      XDG_RUNTIME_DIR: '/run/user/1000',
    })
  })

  test('the agent is told of the network and its own folder, and of another model only before packaging', () => {
    const daRede = { CLAUDE_CONFIG_DIR: '/c', https_proxy: 'http://proxy', NODE_EXTRA_CA_CERTS: '/ca.pem' }
    const deEnsaio = { ANTHROPIC_BASE_URL: 'http://127.0.0.1:1' }
    // These two are left out of the full comparison; the path has a test of its own below.
    const { CLAUDE_ENV_FILE, PATH, ...env } = agentEnv(null, { ...fonte, ...daRede, ...deEnsaio })
    // Programs differ in which spelling they read, so both must keep local addresses away from the
    // proxy.
    const [NO_PROXY, no_proxy] = Array(2).fill(expect.stringContaining('127.0.0.1'))
    const doNode = { NODE_USE_SYSTEM_CA: '1', NODE_USE_ENV_PROXY: '1' }
    expect(env).toEqual({ HOME: '/home/ana', ...daRede, ...deEnsaio, ...doNode, NO_PROXY, no_proxy })
    // Set between two calls, so the builder has to ask on each call whether the application is
    // packaged.
    vi.spyOn(app, 'isPackaged', 'get').mockReturnValue(true)
    expect(agentEnv(null, deEnsaio)).not.toHaveProperty('ANTHROPIC_BASE_URL')
    vi.restoreAllMocks()
  })

  test('the agent’s commands find the node of the application, without a change to a path that has it', () => {
    const nosso = dirname(process.execPath)
    expect(agentEnv(null, fonte).PATH).toBe(`${nosso}:/bin`)
    expect(agentEnv(null, { PATH: `/bin:${nosso}` }).PATH).toBe(`/bin:${nosso}`)
  })

  test('on Windows the agent finds the Bash that Mivo carries, unless the person names another', async () => {
    const pasta = await pastaDoTeste()
    const bash = join(pasta, 'git/bin/bash.exe')
    await mkdir(dirname(bash), { recursive: true })
    // An empty file will do, as the search for carried programs only asks whether a file is there.
    await writeFile(bash, '')
    Object.assign(process, { resourcesPath: pasta })
    // Runs also when an expectation fails; otherwise later tests would search this folder for
    // carried programs.
    onTestFinished(() => void Object.assign(process, { resourcesPath: undefined }))
    const daPessoa = { CLAUDE_CODE_GIT_BASH_PATH: 'D:\\Git\\bin\\bash.exe' }
    comoNo('win32')
    expect(agentEnv(null, {})).toMatchObject({ CLAUDE_CODE_GIT_BASH_PATH: bash })
    expect(agentEnv(null, daPessoa)).toMatchObject(daPessoa)
  })

  test('what npm installs for all sites lands among the person’s data, never beside Mivo’s node, and is found', async () => {
    const pasta = await pastaDoTeste()
    usarPastaDeDados(join(pasta, 'dados'))
    await mkdir(join(pasta, 'mivo/node/bin'), { recursive: true })
    // Stands where a packaged build has its node. By default npm derives the folder for global
    // installs from where node lies, which here would be inside the application.
    await symlink(process.execPath, join(pasta, 'mivo/node/bin/node'))
    Object.assign(process, { resourcesPath: join(pasta, 'mivo') })
    onTestFinished(() => void Object.assign(process, { resourcesPath: undefined }))
    // With "bin" as a plain text, the command gets the package's name, so "saudar" runs oi.js.
    await writeFile(join(pasta, 'package.json'), '{"name":"saudar","version":"1.0.0","bin":"oi.js"}')
    await writeFile(join(pasta, 'oi.js'), '#!/usr/bin/env node\nconsole.log("oi")')

    // The default environment is built anew on each call, after the folders above were set. HOME
    // points into the test's folder, so npm leaves the person's own settings and cache alone.
    const rodar = async (comando: string, env = agentEnv(null)) =>
      (
        await runSafe({ command: '/bin/sh', args: ['-c', comando], cwd: pasta, env: { ...env, HOME: pasta } })
      ).stdout.trim()
    expect(await rodar('npm prefix -g')).toBe(emDados('programasDoNpm'))
    await rodar('npm install -g . --no-audit --no-fund')
    expect([await rodar('saudar'), await rodar('saudar', siteEnv())]).toEqual(['oi', 'oi'])
  })

  test('a connector gets what it declares, even a name that is otherwise held back', () => {
    const declaradas = ['NODE_OPTIONS', 'API_TOKEN', 'VAZIA']
    const recebidas = { NODE_OPTIONS: '--no-warnings', API_TOKEN: 'x' }
    // VAZIA is declared but empty, and ALHEIA has a value but isn't declared; neither gets
    // through.
    const env = mcpEnv(declaradas, { ...recebidas, VAZIA: '', ALHEIA: 'y' })
    expect(env).toEqual({ ...minimalBase(), ...recebidas })
    // The name is held back in any mix of capitals, while the declared token stays.
    expect(scrub({ ...env, Node_Options: 'x' })).toEqual({ ...minimalBase(), API_TOKEN: 'x' })
  })
})

test('the agent works with its key, and the commands that it runs don’t see it', async () => {
  const pasta = await pastaDoTeste()
  const modelo = await Modelo.subir()
  onTestFinished(modelo.fechar)
  // The model's first answer has the agent run "env", the second ends the conversation.
  modelo.roteiro.push({ ferramentas: [{ name: 'Bash', input: { command: 'env' } }] }, { texto: 'fim' })
  const env = agentEnv('chave-muito-secreta', ambienteDoAgente(modelo, pasta))
  const options = { cwd: pasta, env, settingSources: [], tools: ['Bash'], allowedTools: ['Bash'] }
  for await (const mensagem of query({ prompt: 'oi', options }))
    if (mensagem.type === 'system' && mensagem.subtype === 'init')
      expect(mensagem.apiKeySource).toBe('ANTHROPIC_API_KEY')
  // The second request carries the output of the command back to the model.
  const lido = JSON.stringify(modelo.pedidos[1]!.messages)
  // Proves that the output did arrive; without it, the missing key would prove nothing.
  expect(lido).toContain('CLAUDECODE=1')
  expect(lido).not.toContain('chave-muito-secreta')
})
