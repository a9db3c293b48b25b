/*
 * Checks the helpers behind the hosting panel: ids for targets, folders that can be part of an
 * address, upload progress and a domain's badge.
 */
import { expect, test } from 'vitest'
import { TargetIdSchema } from '../../../shared/esquemas/base'
import type { ChecagemDeDominio } from '../../../shared/registros/hospedagem'
import { abreNumaPasta, idDoAlvo, linhaDoProgresso, seloDoDominio } from './textos'

const SITE = '82b0444e-6a0c-4f0e-9d58-0d8f2f6f7a11'

test('no new target takes the place of another, however much alike their names are', () => {
  const nomes = [
    'Hostgator do cliente',
    // The first one may have been renamed since.
    'Hostgator do cliente',
    'é',
    'à',
    'site da Associação dos Moradores — produção',
    'site da Associação dos Moradores — provisório',
  ]
  const alvos: { id: string }[] = []
  // Each id is made against those already taken, so the second "Hostgator do cliente" becomes
  // "hostgator-do-cliente-2-82b0444e".
  for (const nome of nomes) alvos.push({ id: idDoAlvo(nome, SITE, alvos) })
  expect(alvos[0]!.id).toBe('hostgator-do-cliente-82b0444e')
  // "é" leaves no letters, so its id is "82b0444e" alone and "à" gets "2-82b0444e". The last two
  // names agree in the first 31 characters, which is where the first try cuts them.
  expect(new Set(alvos.map(({ id }) => TargetIdSchema(id))).size).toBe(nomes.length)
})

test('only a folder inside the site’s own may be a part of its address', () => {
  const pastas = ['', '/', '/public_html/', '/www/cliente.com.br', '/loja', 'public_html/novo/']
  // The last segment decides: "novo" counts although it lies in "public_html".
  expect(pastas.filter(abreNumaPasta)).toEqual(['/loja', 'public_html/novo/'])
})

test('an upload of nothing has no count', () => {
  // Dividing by this total would make `pct` NaN.
  const vazio = linhaDoProgresso({ fase: 'concluido', detalhe: '0 arquivos', enviados: 0, total: 0 })
  expect(vazio).toEqual({ fase: 'concluído', contagem: '', detalhe: '0 arquivos', pct: 0 })
})

test('a domain that points right but warns its visitors is no success yet', () => {
  const https = { responde: true, certificadoValido: false, erro: '' } as const
  const checagem = { veredito: 'aponta-certo', https } as ChecagemDeDominio
  expect(seloDoDominio(checagem)).toEqual({ rotulo: 'no ar', tom: 'ambar' })
})
