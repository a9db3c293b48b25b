/*
 * Switches two features off and on again in a running application and compares what the same four
 * requests answer before, during and after. The answers from before serve as the yardstick for the
 * end, so nothing here fixes what a request comes to while its feature is on.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Aplicacao, abrir, conectar } from './aplicacao'

let app: Aplicacao
beforeAll(async () => {
  app = await abrir()
  await conectar(app)
})
afterAll(() => app.fechar())

/** What two requests of each feature, and one that any of them allows, come to. */
const pedir = () =>
  app.pagina.evaluate(async () => {
    const projeto = crypto.randomUUID()
    const respostas = [
      mivo.estudio.gerar(projeto, 'uma home', 2),
      mivo.scrapper.projeto('lead'),
      mivo.scrapper.testar(),
      mivo.estudio.modelos(),
    ]
    // A rejection becomes its message, so a refused request neither fails the other three nor
    // throws out of the page.
    return Promise.all(respostas.map(resposta => resposta.catch((erro: Error) => erro.message)))
  })

test('a feature that is switched off refuses its requests from then on, until it is on again', async () => {
  const ligadas = await pedir()
  await app.pagina.evaluate(() => mivo.ajustes.set({ features: { estudio: false, scrapper: false } }))
  const [gerar, projeto, testar, modelos] = await pedir()
  expect([gerar, projeto]).toEqual([
    { ok: false, motivo: 'o Estudio esta desligado' },
    { ok: false, motivo: 'o Scrapper está desligado nas Configurações' },
  ])
  expect(testar).toBe('E_FEATURE')
  expect(modelos).toEqual(ligadas[3])
  await app.pagina.evaluate(() => mivo.ajustes.set({ features: { estudio: true, scrapper: true } }))
  expect(await pedir()).toEqual(ligadas)
})
