import { expect, test, vi } from 'vitest'
import type { RecadoDoDisco } from '../../shared/registros/aplicacao'
import { avisos } from '../base/avisos/avisos'
import { acompanharDisco } from './disco'

test('files that are damaged together are one notice, which says what was in them and where they are now', () => {
  vi.useFakeTimers()
  const onDisco = vi.fn<(ouvir: (recado: RecadoDoDisco) => void) => void>()
  vi.stubGlobal('mivo', { ajustes: { onDisco } })
  acompanharDisco()
  const [[contar] = []] = onDisco.mock.calls
  for (const [lugar, copia] of [
    ['C:\\Mivo\\skills\\mcp-baixados.json', true],
    ['C:\\Mivo\\skills\\estado.json', false],
  ] as const)
    contar!({ tipo: 'ilegivel', guardado: `${lugar}.ilegivel-2027-01-03T10-00-00.000Z`, copia })
  vi.advanceTimersByTime(1_000)
  expect(avisos.valor.map(({ texto }) => texto)).toEqual([
    'não deu para ler as conexões do registro público e as skills ligadas. nem tudo tinha uma cópia: confira se falta algo. o que estava danificado ficou em C:\\Mivo\\skills, com "ilegivel" no nome',
  ])
  vi.runAllTimers()
  vi.useRealTimers()
})
