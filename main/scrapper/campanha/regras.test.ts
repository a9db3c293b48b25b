import { expect, test } from 'vitest'
import {
  type AlvoDaCampanha,
  anotar,
  devolver,
  faixaSegura,
  novaCampanha,
  proximoIntervalo,
  resumir,
  tetoDeHoje,
} from './regras'

test.each([
  [
    { min: 10_000, max: 30_000 },
    { min: 45_000, max: 45_000 },
  ],
  [
    { min: 700_000, max: 900_000 },
    { min: 600_000, max: 600_000 },
  ],
  [
    { min: 90_000, max: 60_000 },
    { min: 90_000, max: 90_000 },
  ],
])('an interval of %j becomes %j', (pedido, seguro) => {
  expect(faixaSegura(pedido)).toEqual(seguro)
  expect(proximoIntervalo(0.999_999, seguro)).toBeLessThanOrEqual(seguro.max)
})

test('an account may write to more people with each day of use, up to a limit', () => {
  expect([0, 1, 9, 30].map(tetoDeHoje)).toEqual([20, 40, 200, 200])
})

test('whom no message has reached goes back into the queue when the person says so, and comes last', () => {
  const agora = new Date(2027, 0, 4, 12)
  const fins: AlvoDaCampanha['estado'][] = ['sem-whatsapp', 'enviado', 'talvez', 'ja-escrito', 'espera']
  const alvos = fins.map(estado => ({ leadId: estado, numero: estado, mensagem: 'Oi' }))
  const nova = (anterior: ReturnType<typeof novaCampanha> | null) =>
    novaCampanha('', alvos, agora, anterior, undefined)
  const feita = fins.reduce((campanha, estado) => anotar(campanha, estado, estado, agora), nova(null))

  // Those of earlier campaigns come back as well as those of the last one.
  for (const campanha of [feita, nova(feita)]) {
    expect(nova(campanha).alvos.map(({ leadId }) => leadId)).toEqual(['espera'])
    const devolvida = alvos.reduce(devolver, campanha)
    const resumo = resumir({ ...devolvida, situacao: 'parada' }, agora, { agora: '', emMs: 0, espera: '' })
    expect(resumo.faltam).toEqual(['espera', 'sem-whatsapp', 'talvez'])
    expect(resumo.feitos.map(({ id }) => id)).toEqual(['enviado', 'ja-escrito'])
    // They come last until it has been their turn.
    for (const outra of [nova(devolvida), nova(nova(devolvida))])
      expect(outra.alvos.map(({ leadId }) => leadId)).toEqual(['espera', 'sem-whatsapp', 'talvez'])
  }
})
