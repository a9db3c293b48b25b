/*
 * Holds the built-in skills' texts against the table and shelves that list them, then against real
 * use. The first two tests only read the texts; the last one stores them, copies them into a site
 * and has the agent open those that are on by default, with a scripted model in charge.
 */
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { umTurno } from '../../../test/apoio/turno'
import { Modelo } from '../../../test/dubles/modelo'
import { usarPastaDeDados } from '../../base/disco/dados'
import { semear } from './biblioteca'
import { PRATELEIRAS_DE_SKILLS, SKILLS } from './embutidas'
import { espelharNoProjeto } from './espelharNoSite'
import { textoDe } from './textos'

test.each(SKILLS.map(({ id }) => id))('the agent can read what %s is for and when to open it', id => {
  // Without quotes a colon and a blank would begin another field.
  expect(textoDe(id)).toMatch(
    new RegExp(`^---\\nname: ${id}\\ndescription: Use (?:(?!: ).){46,467}\\n---\\n\\n# `),
  )
})

test('a skill speaks only of skills, classes and tokens that there are', async () => {
  const ids = SKILLS.map(({ id }) => id)
  const estilo = (await import('../../site/scaffold/site/src/style.css?raw')).default
  const textos = ids.map(textoDe)
  const tudo = [estilo, ...textos].join('\n')
  // A token counts as declared where a colon follows it, in the scaffold's stylesheet or in one of
  // the skills; "var(--x)" alone declares nothing.
  const declarado = (token: string) => new RegExp(`(?<![\\w-])${token}\\s*:`).test(tudo)
  for (const texto of textos) {
    const usados = new Set(Array.from(texto.matchAll(/var\((--[\w-]+)/g), ([, token]) => token!))
    expect([...usados].filter(token => !declarado(token))).toEqual([])
  }
  // Sorted lists keep duplicates, so a skill on two shelves fails here just as one on none does.
  expect(PRATELEIRAS_DE_SKILLS.flatMap(({ itens }) => itens).sort()).toEqual([...ids].sort())
})

test('who opens them is sent to no file: an "@" after a blank would name one', async () => {
  const pasta = await pastaDoTeste()
  usarPastaDeDados(join(pasta, 'dados'))
  const realRoot = join(pasta, 'Loja', 'Loja - Copy')
  await semear()
  const ligadas = await espelharNoProjeto(realRoot)
  const modelo = await Modelo.subir()
  onTestFinished(modelo.fechar)
  const padrao = SKILLS.filter(skill => skill.padrao)
  const abrir = padrao.map(({ id }) => ({ name: 'Skill', input: { skill: id } }))
  modelo.roteiro.push({ ferramentas: abrir }, { texto: 'fim' })
  await umTurno('faça o site', { modelo, realRoot, mcpServers: {} })
  const lido = JSON.stringify(modelo.pedidos.at(-1)?.messages)
  // The phrase comes once for each skill opened, so a default skill that the mirroring didn't
  // bring along makes the count fall short.
  expect(lido.match(/Base directory for this skill/g)).toHaveLength(ligadas)
  expect(lido).not.toContain('@-mentioned')
})
