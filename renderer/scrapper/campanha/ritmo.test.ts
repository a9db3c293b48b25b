/*
 * Pins down the arithmetic of a campaign's pace: the time a queue takes, how much of it fits into
 * today, and the risk level. Each table feeds one pure function, and the clock is passed in, so
 * results don't depend on when the tests run.
 */
import { expect, test } from 'vitest'
import { duracao } from '../../../shared/formatos'
import { cabeHoje, nivelDeRisco, RITMOS, segundosDaFila } from './ritmo'

/**
 * Taken by position, so the first two entries of RITMOS have to keep their order.
 */
const [SEGURO, NORMAL] = RITMOS as [(typeof RITMOS)[0], (typeof RITMOS)[0]]

test.each([
  [10, NORMAL, '14 min'],
  [50, NORMAL, '1h 9min'],
  [100, SEGURO, '3h 45min'],
  [80, SEGURO, '3h'],
])('%i messages at %o take %s', (quantas, ritmo, texto) => {
  expect(duracao(segundosDaFila(quantas, ritmo))).toBe(texto)
})

// At 18:55, 300 seconds remain: three average gaps fit, plus the first message, which needs no
// wait, hence 4.
test.each([
  ['what is left of the day', 12, { tetoDeHoje: 20, enviadosHoje: 15 }, '12:00', 5],
  ['nothing when it is used up', 12, { tetoDeHoje: 20, enviadosHoje: 22 }, '12:00', 0],
  ['no more than there is', 3, { tetoDeHoje: 40, enviadosHoje: 0 }, '08:00', 3],
  ['few on the first day', 130, null, '12:00', 20],
  ['what the last minutes are enough for', 12, null, '18:55', 4],
  ['nothing at night', 12, null, '19:00', 0],
])('today there is room for %s', (_, quantos, campanha, hora, hoje) => {
  // Without a zone the string is read as local time, matching the getHours in cabeHoje.
  expect(cabeHoje(quantos, campanha, NORMAL, new Date(`2027-01-04T${hora}`))).toBe(hoje)
})

// Points add up: 1 for the interval and 1 for 20 equal texts stay "moderado", while 2 + 3 reach
// "alto". Exactly 60 messages and 15 equal texts score nothing.
test.each([
  [
    { hoje: 20, intervalo: NORMAL, doMolde: 20, variacoes: 1 },
    'moderado',
    ['intervalo no mínimo permitido', '20 pessoas recebendo o mesmo texto'],
  ],
  [{ hoje: 20, intervalo: NORMAL, doMolde: 20, variacoes: 2 }, 'moderado', ['intervalo no mínimo permitido']],
  [
    { hoje: 130, intervalo: SEGURO, doMolde: 130, variacoes: 3 },
    'alto',
    ['mais de 120 mensagens num dia só', '44 pessoas recebendo o mesmo texto'],
  ],
  [{ hoje: 61, intervalo: SEGURO, doMolde: 0, variacoes: 0 }, 'moderado', ['volume alto para um dia']],
  [{ hoje: 60, intervalo: SEGURO, doMolde: 15, variacoes: 1 }, 'baixo', []],
])('the risk of %o is %s', (plano, nivel, motivos) => {
  expect(nivelDeRisco(plano)).toEqual({ nivel, motivos })
})
