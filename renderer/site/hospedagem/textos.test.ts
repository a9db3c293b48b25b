import { expect, test } from 'vitest'
import { TargetIdSchema } from '../../../shared/esquemas/base'
import type { ChecagemDeDominio } from '../../../shared/registros/hospedagem'
import { idDoAlvo, linhaDoProgresso, seloDoDominio } from './textos'

const SITE = '82b0444e-6a0c-4f0e-9d58-0d8f2f6f7a11'

test('only the same name takes the place of a target, however much alike the ids would be', () => {
  const nomes = [
    'Hostgator do cliente',
    'hostgator do cliente',
    'é',
    'à',
    'site da Associação dos Moradores — produção',
    'site da Associação dos Moradores — provisório',
    'à',
  ]
  const alvos = new Map<string, string>()
  for (const nome of nomes) {
    const existentes = [...alvos].map(([id, nome]) => ({ id, nome }))
    alvos.set(idDoAlvo(nome, SITE, existentes), nome)
  }
  expect([...alvos.values()]).toEqual([nomes[1], 'é', 'à', nomes[4], nomes[5]])
  expect([...alvos.keys()][0]).toBe('hostgator-do-cliente-82b0444e')
  for (const id of alvos.keys()) expect(TargetIdSchema(id)).toBe(id)
})

test('an upload of nothing has no count', () => {
  const vazio = linhaDoProgresso({ fase: 'concluido', detalhe: '0 arquivos', enviados: 0, total: 0 })
  expect(vazio).toEqual({ fase: 'concluído', contagem: '', detalhe: '0 arquivos', pct: 0 })
})

test('a domain that points right but warns its visitors is no success yet', () => {
  const https = { responde: true, certificadoValido: false, erro: '' } as const
  const checagem = { veredito: 'aponta-certo', https } as ChecagemDeDominio
  expect(seloDoDominio(checagem)).toEqual({ rotulo: 'no ar', tom: 'ambar' })
})
