/*
 * Checks the ledger's masking, numbering, limit and checkpoints, by its entries and by what it
 * passes to the `emit` callback.
 */
import { afterEach, describe, expect, test, vi } from 'vitest'
import type { LedgerEntry } from '../../../shared/registros/agente'
import { secretValues } from '../../base/security/redact'
import { Ledger, type NovaLinha } from './ledger'

describe('Ledger', () => {
  // The secret values are shared by the whole module, so one left behind would mask text in later
  // tests.
  afterEach(() => secretValues.delete('uma-chave-de-teste'))

  const linha = (target: string): NovaLinha => ({
    verb: 'rodou',
    target,
    severity: 'normal',
    flags: [],
    downstreamOfExternal: false,
  })

  test('masks a line, numbers it and sends it on', () => {
    secretValues.add('uma-chave-de-teste')
    const emit = vi.fn<(entry: LedgerEntry) => void>()
    const ledger = new Ledger('/home/ana', '/home/ana/sites/loja', emit)
    const entry = ledger.append(linha('cp /home/ana/SITES/loja/a /home/ana/b uma-chave-de-teste'))
    // The project's folder is found despite its different case, and it wins over the home folder
    // that contains it.
    expect(entry).toMatchObject({ id: 1, target: 'cp <projeto>/a ~/b [redigido]' })
    expect(new Date(entry.at).toISOString()).toBe(entry.at)
    expect(emit).toHaveBeenCalledExactlyOnceWith(entry)
  })

  test('keeps the latest 5,000 lines and never uses a number twice', () => {
    const ledger = new Ledger('', '', () => {})
    for (let i = 1; i <= 5_001; i++) ledger.append(linha('x'))
    expect([ledger.entries().length, ledger.entries()[0]?.id]).toEqual([5_000, 2])
    ledger.clear()
    // With no lines left there is nothing to mark, and the call does nothing.
    ledger.attachCheckpoint('abc')
    expect(ledger.entries()).toEqual([])
    // Clearing keeps the counter, so the next id follows 5,001.
    expect(ledger.append(linha('x')).id).toBe(5_002)
  })

  test('a checkpoint marks the last line of its turn, which is sent once more', () => {
    const enviadas: LedgerEntry[] = []
    const ledger = new Ledger('', '', linha => enviadas.push(linha))
    const [, segunda] = [ledger.append(linha('a')), ledger.append(linha('b'))]
    ledger.append(linha('revisão'))
    // The third line has an id above that of `segunda`, so it stays unmarked though it is the
    // latest.
    ledger.attachCheckpoint('abc', segunda.id)
    expect(ledger.entries().map(({ checkpoint }) => checkpoint)).toEqual([undefined, 'abc', undefined])
    // The marked line is a copy, and `segunda` itself gets no checkpoint.
    expect(enviadas.at(-1)).toEqual({ ...segunda, checkpoint: 'abc' })
  })
})
