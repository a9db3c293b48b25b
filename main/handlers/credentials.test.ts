import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { pastaDoTeste } from '../../test/apoio/pasta'
import { exigeCredencial } from '../aplicativo/conta/credencial'
import { SecretStore } from '../base/security/secrets'
import { credentials } from './credentials'
import type { HandlerDeps } from './deps'

test('a stored key wins over a subscription, which names its account', async () => {
  const pasta = await pastaDoTeste()
  vi.stubEnv('CLAUDE_CONFIG_DIR', pasta)
  onTestFinished(() => void vi.unstubAllEnvs())
  const secrets = new SecretStore(join(pasta, 'cofre'))
  const invalidar = vi.fn()
  const pedir = credentials({ secrets, sonda: { invalidar } } as unknown as HandlerDeps)
  const status = () => pedir.CREDENTIALS_STATUS()

  const nada = { assinaturaDetectada: false, chaveConfigurada: false, modoAtivo: 'nenhum', conta: null }
  expect(await status()).toEqual(nada)
  await expect(exigeCredencial(secrets)).rejects.toThrow('E_SEM_CLAUDE')

  await secrets.set('anthropic.apiKey', 'sk-ant-inventada-1234')
  expect(await status()).toEqual({ ...nada, chaveConfigurada: true, modoAtivo: 'chave', hint: '••••1234' })
  await exigeCredencial(secrets)

  await writeFile(join(pasta, '.credentials.json'), '{}')
  await writeFile(join(pasta, '.claude.json'), '{"oauthAccount":{"displayName":"Ana"}}')
  expect(await status()).toMatchObject({ assinaturaDetectada: true, modoAtivo: 'chave', conta: null })
  const comAssinatura = { ...nada, assinaturaDetectada: true, modoAtivo: 'assinatura' }
  const conta = { nome: 'Ana', email: '', organizacao: null, plano: null }
  expect(await pedir.CREDENTIALS_USE_SUBSCRIPTION()).toEqual({ ...comAssinatura, conta })
  expect(secrets.get('anthropic.apiKey')).toBeNull()
  expect(invalidar).toHaveBeenCalled() // How much of the plan is used up may have been read before the login.
  await exigeCredencial(secrets)
})
