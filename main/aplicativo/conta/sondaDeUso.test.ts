import { readdir } from 'node:fs/promises'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { ambienteDoAgente, Modelo } from '../../../test/dubles/modelo'
import { usarPastaDeDados } from '../../base/disco/dados'
import { allEnded, killAll } from '../../base/processos/encerrar'
import { SondaDeUso } from './sondaDeUso'

let pasta: string
let modelo: Modelo
beforeEach(async () => {
  pasta = await pastaDoTeste()
  usarPastaDeDados(pasta)
  modelo = await Modelo.subir()
  for (const [nome, valor] of Object.entries(ambienteDoAgente(modelo, pasta))) vi.stubEnv(nome, valor)
})
afterEach(async () => {
  vi.useRealTimers()
  vi.unstubAllEnvs()
  modelo.fechar()
  killAll()
  await allEnded()
})

test('a reading serves everybody for five minutes, asks no model and leaves no conversation', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: 0 })
  const sonda = new SondaDeUso(() => 'sk-ant-inventada')
  const primeira = sonda.ler()
  expect(await primeira).toMatchObject({ conhecido: true, aplicavel: false, tokens: null })
  vi.setSystemTime(299_999)
  expect(sonda.ler()).toBe(primeira)
  vi.setSystemTime(300_000)
  const segunda = sonda.ler()
  expect(segunda).not.toBe(primeira)
  await segunda
  sonda.invalidar()
  expect(sonda.ler()).not.toBe(segunda)
  await sonda.ler()
  expect(modelo.pedidos).toEqual([])
  const guardado = await readdir(`${pasta}/claude/projects`, { recursive: true }).catch(() => [])
  expect(guardado.join()).not.toContain('.jsonl')
})

test('what was learnt with one key is never told of another', async () => {
  let chave: string | null = 'sk-ant-inventada'
  const sonda = new SondaDeUso(() => chave)
  await sonda.ler()
  expect(sonda.conta()).toMatchObject({ provedor: 'firstParty', origemDaChave: 'ANTHROPIC_API_KEY' })
  sonda.invalidar()
  const antiga = sonda.ler()
  chave = null
  expect(sonda.conta()).toBeNull()
  await antiga
  expect(sonda.conta()).toBeNull()
  await sonda.ler()
  expect(sonda.conta()).toMatchObject({ provedor: 'firstParty', origemDaChave: '' })
})
