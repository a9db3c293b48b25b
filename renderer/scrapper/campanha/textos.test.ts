/*
 * Checks the Portuguese sentences built from a campaign's numbers, including singular and plural
 * forms and the parts that disappear at zero.
 */
import { expect, test } from 'vitest'
import { notaDoPlano, semMensagem } from './textos'

// With room for 40 tomorrow, 7 left over go "amanhã", but 94 need "nos próximos dias".
test.each([
  [0, 0, 0, 'escolha os leads'],
  [5, 5, 420, '~7 min no total'],
  [6, 5, 480, 'a restante continua amanhã · ~8 min no total'],
  [12, 5, 990, 'as 7 restantes continuam amanhã · ~17 min no total'],
  [99, 5, 8_160, 'as 94 restantes continuam nos próximos dias · ~2h 16min no total'],
  [5, 0, 420, 'começa amanhã às 9h · ~7 min no total'],
])(
  'of a campaign for %i leads, of whom %i get it today, in %i seconds it says "%s"',
  (...[quantos, hoje, segundos, nota]) => {
    expect(notaDoPlano({ quantos, hoje, amanha: 40, segundos })).toBe(nota)
  },
)

test('only what has gone another way is told', () => {
  expect(semMensagem({ semWhatsapp: 0, jaEscritos: 0, naoConfirmados: 0, falharam: 0 })).toBe('')
  // The order is fixed by semMensagem, not by the keys passed in.
  expect(semMensagem({ semWhatsapp: 2, jaEscritos: 1, naoConfirmados: 1, falharam: 3 })).toBe(
    ' · 2 sem WhatsApp · 1 já tinha conversa · 1 não confirmado · 3 falharam',
  )
})
