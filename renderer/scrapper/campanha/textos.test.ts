import { expect, test } from 'vitest'
import { notaDoPlano, semMensagem } from './textos'

test.each([
  [{ quantos: 0, hoje: 0, segundos: 0 }, 'escolha os leads'],
  [{ quantos: 5, hoje: 5, segundos: 420 }, '~7 min no total'],
  [{ quantos: 6, hoje: 5, segundos: 480 }, 'a restante continua amanhã · ~8 min no total'],
  [{ quantos: 12, hoje: 5, segundos: 990 }, 'as 7 restantes continuam amanhã · ~17 min no total'],
])('of a next campaign as in %o it says "%s"', (plano, nota) => {
  expect(notaDoPlano(plano)).toBe(nota)
})

test('only what has gone another way is told', () => {
  expect(semMensagem({ semWhatsapp: 0, jaEscritos: 0, falharam: 0 })).toBe('')
  expect(semMensagem({ semWhatsapp: 2, jaEscritos: 1, falharam: 3 })).toBe(
    ' · 2 sem WhatsApp · 1 já tinha conversa · 3 falharam',
  )
})
