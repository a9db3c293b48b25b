/*
 * Feeds a table of keys and percentages to proximoZoom, and small hand-built data to escolherTela.
 * Both are plain functions, so no page is needed.
 */
import { expect, test } from 'vitest'
import type { CredentialStatus } from '../../shared/registros/conta'
import type { ProjectSummary } from '../../shared/registros/sites'
import { escolherTela } from './tela'
import { proximoZoom } from './zoom'

// The limits hold on both sides: "=" at 155 asks for 165 and is held at 160, "-" at 80 stays
// there. 125 goes to 115, not to a round ten.
test.each([
  ['=', 100, 110],
  ['+', 150, 160],
  ['=', 155, 160],
  ['=', 160, 160],
  ['-', 125, 115],
  ['-', 80, 80],
  ['0', 135, 100],
] as const)('"%s" at %i %% gives %i %%', (tecla, atual, novo) => {
  expect(proximoZoom(tecla, atual)).toBe(novo)
})

test('without Claude an open site waits behind the welcome screen', () => {
  const site = { id: 'padaria' } as ProjectSummary
  const com = (modoAtivo: CredentialStatus['modoAtivo']) => ({
    cred: { modoAtivo } as CredentialStatus,
    projetos: [site],
  })
  expect(escolherTela(com('chave'), null).nome).toBe('home')
  expect(escolherTela(com('assinatura'), site)).toEqual({ nome: 'workspace', ativo: site })
  expect(escolherTela(com('nenhum'), site).nome).toBe('boas-vindas')
})
