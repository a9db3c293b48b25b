/*
 * Runs `umAUm` over four leads, of which one fails and one asks to wait, and checks the order of
 * the calls, each notice and the final progress.
 */
import { expect, test } from 'vitest'
import type { ProgressoDoLote } from '../../shared/registros/scrapper'
import { leadDeTeste } from '../../test/apoio/lead'
import { umAUm } from './lote'

test('a lead that has to wait comes after all the others, and is counted once', async () => {
  const leads = ['a', 'b', 'c', 'd'].map(id => leadDeTeste(id))
  const vistos: string[] = []
  const avisos: ProgressoDoLote[] = []
  const lote = { continua: () => true, avisar: (aviso: ProgressoDoLote) => avisos.push(aviso) }
  const fim = await umAUm(leads, lote, async lead => {
    vistos.push(lead.id)
    if (lead.id === 'c') throw new Error('falhou')
    // `vistos` already holds the lead at hand: on its first turn 'b' finds 2 entries and is put
    // off, on its second 5 and is done.
    return lead.id === 'b' && vistos.length < 4 ? 'depois' : lead
  })
  expect(vistos.join('')).toBe('abcdb')
  expect(avisos.map(({ feitos, atual, pronto }) => `${feitos}${atual}${pronto?.id ?? ''}`)).toEqual([
    '0a',
    '1ba',
    '1c',
    '2d',
    '3bd',
  ])
  expect(fim).toMatchObject({ feitos: 4, total: 4, pronto: leads[1] })
})
