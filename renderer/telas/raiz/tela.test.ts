/*
 * Checks the order in which `escolherTela` decides: signing in comes before the open site, and the
 * site before the home screen.
 */
import { expect, test } from 'vitest'
import type { CredentialStatus } from '../../../shared/registros/conta'
import type { ProjectSummary } from '../../../shared/registros/sites'
import { escolherTela } from './tela'

test('without Claude an open site waits behind the welcome screen', () => {
  const site = { id: 'padaria' } as ProjectSummary
  const com = (entrou: boolean) => ({ cred: {} as CredentialStatus, projetos: [site], entrou })
  expect(escolherTela(com(true), null).nome).toBe('home')
  // The whole object is compared, so `cred` and `projetos` must stay out of it.
  expect(escolherTela(com(true), site)).toEqual({ nome: 'workspace', ativo: site })
  expect(escolherTela(com(false), site).nome).toBe('boas-vindas')
})
