/*
 * Checks that steps on a site's files run in order, by recording what each step reads or does.
 * `sitesDoTeste` supplies the sites, with `naVez`, `mudar` and `comPonto` competing for a turn
 * while `olhar` takes none. Calls are left unawaited on purpose, so that they overlap.
 */
import { readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { pastaDoTeste } from '../../test/apoio/pasta'
import { sitesDoTeste } from '../../test/apoio/sitesDoTeste'
import { aoEncerrarSite } from './projetos/encerrar'

/**
 * Ends in a later turn of the event loop, after promise callbacks that were already waiting.
 */
const momento = () => new Promise(setImmediate)

test('who copies a site gets all that was changed by hand, and no change by half', async () => {
  const realRoot = await pastaDoTeste()
  const sites = sitesDoTeste(() => ({ realRoot }))
  const [um, dois] = ['um.html', 'dois.html'].map(nome => join(realRoot, nome)) as [string, string]
  // The pause between the two writes leaves a moment in which the files differ; a copy made then
  // would hold two different texts.
  const trocar = async (texto: string) => {
    await writeFile(um, texto)
    await momento()
    await writeFile(dois, texto)
    return { resposta: texto, mudou: true }
  }
  const copiar = () => sites.naVez('loja', () => Promise.all([um, dois].map(nome => readFile(nome, 'utf8'))))

  const editada = sites.comPonto('loja', 'texto alterado', () => trocar('da pessoa'))
  await momento()
  const copia = copiar()
  // Asked for before the copy is awaited, so the copy must come out between the two changes.
  const voltou = sites.mudar('loja', () => trocar('de antes'))
  expect(await copia).toEqual(['da pessoa', 'da pessoa'])
  await Promise.all([editada, voltou])
  expect(await copiar()).toEqual(['de antes', 'de antes'])
})

test('looking at a site waits for nobody', async () => {
  const sites = sitesDoTeste(() => ({ realRoot: '/loja' }))
  let acabar = () => {}
  // Holds its turn until `acabar` is called, so a look that queued would never return.
  const longa = sites.mudar('loja', () => new Promise<void>(pronto => (acabar = pronto)))
  await momento()
  expect(await sites.olhar('loja', ({ id }) => id)).toBe('loja')
  acabar()
  await longa
})

test('a site that is removed ends all that runs for it, after what was changed by hand', async () => {
  const sites = sitesDoTeste(() => ({ realRoot: '/loja' }))
  const feito: string[] = []
  aoEncerrarSite(async id => {
    await momento()
    feito.push(`servidor de ${id}`)
  })
  void sites.comPonto('loja', 'texto alterado', async () => {
    await momento()
    return { resposta: feito.push('mudança'), mudou: true }
  })
  await momento()
  expect(await sites.remover('loja')).toBe(true)
  expect(feito).toEqual(['mudança', 'servidor de loja'])
})
