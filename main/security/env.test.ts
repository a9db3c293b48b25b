import { describe, expect, test } from 'vitest'
import { agentEnv, desktopEnv, mcpEnv, minimalBase, scrub } from './env'

describe.skipIf(process.platform === 'win32')('environments of child processes', () => {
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

  test('a program with a window is told where the screen is, and still no secret', () => {
    expect(desktopEnv(fonte)).toEqual({
      PATH: '/bin',
      HOME: '/home/ana',
      DISPLAY: ':0',
      XDG_RUNTIME_DIR: '/run/user/1000',
    })
  })

  test('the agent gets a key only when there is one', () => {
    expect(agentEnv('sk-ant-1').ANTHROPIC_API_KEY).toBe('sk-ant-1')
    for (const vazia of [null, '']) expect(agentEnv(vazia)).toEqual(minimalBase())
  })

  test('a connector gets what it declares, even a name that is otherwise held back', () => {
    const declaradas = ['NODE_OPTIONS', 'API_TOKEN', 'VAZIA']
    const env = mcpEnv(declaradas, { NODE_OPTIONS: '--no-warnings', API_TOKEN: 'x', VAZIA: '', ALHEIA: 'y' })
    expect(scrub(env, declaradas)).toEqual({
      ...minimalBase(),
      NODE_OPTIONS: '--no-warnings',
      API_TOKEN: 'x',
    })
    expect(scrub({ ...env, Node_Options: 'x' })).toEqual({ ...minimalBase(), API_TOKEN: 'x' })
  })
})
