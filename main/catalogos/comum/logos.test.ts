import sharp from 'sharp'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { desviar } from '../../../test/apoio/desviar'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { type Hosts, servirHosts } from '../../../test/dubles/hosts'
import { usarPastaDeDados } from '../../base/disco/dados'
import { capaDe, logoDe } from './logos'

let hosts: Hosts
let pedidos = 0
beforeAll(async () => {
  const foto = await sharp({ create: { width: 1_440, height: 2_000, channels: 3, background: '#c63' } })
    .jpeg()
    .toBuffer()
  const atender = { 'media.sketchfab.com': foto, 'padaria.example': foto, 'cdn.polyhaven.com': 'nenhuma' }
  hosts = await servirHosts({
    // Mivo asks this host whether there is a network.
    'codeload.github.com': (_pedido, resposta) => void resposta.end(),
    ...Object.fromEntries(
      Object.entries(atender).map(([host, corpo]) => [
        host,
        (_pedido, resposta) => {
          pedidos += 1
          resposta.end(corpo)
        },
      ]),
    ),
  })
  await desviar(hosts.arquivo)
})
afterAll(() => hosts.fechar())

const medidas = async (dataUrl: string | null) => {
  const { width, height } = await sharp(Buffer.from(dataUrl!.split(',')[1]!, 'base64')).metadata()
  return [width, height]
}

test('a cover keeps its shape, beside the logo of the same address', async () => {
  usarPastaDeDados(await pastaDoTeste())
  const url = 'https://media.sketchfab.com/models/a/thumb.jpeg'
  // From 1440 × 2000, the cover is halved, and the logo is brought to a height of 96, which makes
  // it 1440 · 96 / 2000 ≈ 69 wide.
  expect(await medidas(await capaDe(url))).toEqual([720, 1_000])
  expect(await medidas(await logoDe(url, null))).toEqual([69, 96])
  await capaDe(url)
  // One request for the cover and one for the logo; the second `capaDe` makes none.
  expect(pedidos).toBe(2)
})

test('a cover also comes from the host of whom it shows, and what is no picture isn’t asked for again', async () => {
  usarPastaDeDados(await pastaDoTeste())
  const propria = 'https://padaria.example/capa.jpg'
  // This host gives a cover only when it is named as the second argument, where capitals make no
  // difference.
  expect([await capaDe(propria), await capaDe(propria, 'outra.example')]).toEqual([null, null])
  expect(await medidas(await capaDe(propria, 'Padaria.example'))).toEqual([720, 1_000])
  const antes = pedidos
  const nenhuma = 'https://cdn.polyhaven.com/a.png'
  expect([await capaDe(nenhuma), await capaDe(nenhuma)]).toEqual([null, null])
  expect(pedidos).toBe(antes + 1)
})
