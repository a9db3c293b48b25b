/*
 * Runs `comCada` over sixty things while extra lines to the host are lost, come late or are
 * refused. `ligar` is replaced in both tests, so these lines connect to nothing. The first test
 * steers them by signals, not by time, which gives the same sequence in each run.
 */
import { setImmediate as depois } from 'node:timers/promises'
import { type Client, FTPError } from 'basic-ftp'
import { expect, test, vi } from 'vitest'
import { PastaNoHost } from './ftp'

/**
 * The executor runs at once, so `dar` is already the promise's own when it is returned.
 */
function sinal() {
  let dar = () => {}
  const dado = new Promise<void>(cumprir => {
    dar = cumprir
  })
  return { dado, dar }
}

test('what lost lines leave undone is done, and a line that comes late may finish its part', async () => {
  const host = new PastaNoHost({ id: 'a', nome: 'a', kind: 'ftp' }, '', 0)
  // Two lines are lost when all else is done; the third comes while the first one does what they had in hand.
  const [resto, atrasada, ocupada] = [sinal(), sinal(), sinal()]
  const extras: Client[] = []
  vi.spyOn(host, 'ligar').mockImplementation(async linha => {
    if (extras.push(linha!) === 3) await atrasada.dado
  })

  const coisas = [...Array(60).keys()]
  const feitas: number[] = []
  const perdidas: number[] = []
  await host.comCada(coisas, async (coisa, linha) => {
    const extra = extras.indexOf(linha)
    if (extra === 0 || extra === 1) {
      perdidas.push(coisa)
      // Both lost lines hold one thing each until the last of the other 58 is in hand, when 57 are
      // done.
      await resto.dado
      throw new Error('linha perdida')
    }
    if (extra === 2) {
      ocupada.dar()
      await depois()
      if (linha.closed) throw new Error('linha fechada')
    } else if (perdidas.includes(coisa)) {
      atrasada.dar()
      // Stays busy until the third line has taken the other lost thing, so that line is still at
      // work when this one finishes.
      await ocupada.dado
    } else if (feitas.length === coisas.length - 3) resto.dar()
    feitas.push(coisa)
  })
  expect(new Set(feitas)).toEqual(new Set(coisas))
})

test('a host that wants no more lines isn’t asked for them again', async () => {
  const host = new PastaNoHost({ id: 'a', nome: 'a', kind: 'ftp' }, '', 0)
  const ligar = vi.spyOn(host, 'ligar').mockImplementation(async linha => {
    linha!.close()
    throw new FTPError({ code: 421, message: '421 Too many connections' })
  })
  for (let vez = 0; vez < 2; vez++) await host.comCada([...Array(60).keys()], async () => {})
  // Counts both rounds: asking again in the second would take it past three.
  expect(ligar).toHaveBeenCalledTimes(3)
})
