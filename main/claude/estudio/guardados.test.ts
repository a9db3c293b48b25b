/*
 * Takes kept studies through their whole life in one test: saved under a given or derived name,
 * listed, read and removed. Each step builds on the files that the earlier ones left, so their
 * order matters.
 */
import { join } from 'node:path'
import { beforeEach, expect, test } from 'vitest'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { usarPastaDeDados } from '../../base/disco/dados'
import { guardar, ler, listar, remover } from './guardados'

beforeEach(async () => usarPastaDeDados(join(await pastaDoTeste(), 'dados')))

test('a kept study is called what the person says, or else what its page does, and replaces no other', async () => {
  expect(await listar()).toEqual([])
  const clinica = '<title>Clínica, manhã clara</title>'
  // Two studies that are kept at once want the same name.
  const juntos = await Promise.all([
    guardar(clinica, 'Clínica — home'),
    guardar(clinica, 'clinica home.HTML'),
  ])
  // Either call may win the plain name, hence the sort; "-" comes before ".", which puts the
  // numbered one first.
  expect(juntos.map(feito => feito.ok && feito.id).sort()).toEqual([
    'clinica-home-2.html',
    'clinica-home.html',
  ])
  const nomes = { '': 'clinica-manha-clara.html', ['a'.repeat(80)]: `${'a'.repeat(60)}.html` }
  for (const [nome, id] of Object.entries(nomes))
    expect(await guardar(clinica, nome)).toEqual({ ok: true, id })
  expect(await guardar('<p>', '')).toEqual({ ok: true, id: 'modelo.html' })
  expect(await guardar('<p>', '???')).toEqual({ ok: false, motivo: 'esse nome não vira arquivo' })

  expect((await listar()).map(({ id, titulo }) => [id, titulo])).toContainEqual(['modelo.html', 'modelo'])
  expect(await ler('../clinica-home.html')).toBe(clinica)
  // The first call removes the file, so the second finds none; x.txt is refused for its ending.
  expect([await remover('../modelo.html'), await remover('modelo.html'), await remover('x.txt')]).toEqual([
    ...[true, false, false],
  ])
})
