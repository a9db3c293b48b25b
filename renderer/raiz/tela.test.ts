/*
 * Runs escolherTela on hand-built data, once with no open site and twice with one.
 */
import { expect, test } from 'vitest'
import type { CredentialStatus } from '../../shared/registros/conta'
import type { ProjectSummary } from '../../shared/registros/sites'
import { escolherTela } from './tela'

test('without Claude an open site waits behind the welcome screen', () => {
  // The cast lets a site be made of its id alone; toEqual then looks for that same content in the
  // result.
  const site = { id: 'padaria' } as ProjectSummary
  const com = (modoAtivo: CredentialStatus['modoAtivo']) => ({
    cred: { modoAtivo } as CredentialStatus,
    projetos: [site],
  })
  expect(escolherTela(com('chave'), null).nome).toBe('home')
  expect(escolherTela(com('assinatura'), site)).toEqual({ nome: 'workspace', ativo: site })
  expect(escolherTela(com('nenhum'), site).nome).toBe('boas-vindas')
})
