import { expect, test } from 'vitest'
import { procurarAba } from './abas'

test.each([
  ['', 'geral conta features uso avancado'],
  [' ZOOM ', 'geral'],
  ['instruções', 'geral'],
  ['avancado', 'avancado'],
  ['modelo', 'geral uso'],
  ['token', 'conta uso'],
  ['xyz', ''],
])('"%s" finds "%s"', (busca, ids) => {
  const achadas = procurarAba(busca).map(({ id }) => id)
  expect(achadas.join(' ')).toBe(ids)
})
