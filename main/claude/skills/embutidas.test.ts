import { expect, test } from 'vitest'
import { PRATELEIRAS_DE_SKILLS, SKILLS } from './embutidas'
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
  const declarado = (token: string) => new RegExp(`(?<![\\w-])${token}\\s*:`).test(tudo)
  for (const texto of textos) {
    const usados = new Set(Array.from(texto.matchAll(/var\((--[\w-]+)/g), ([, token]) => token!))
    expect([...usados].filter(token => !declarado(token))).toEqual([])
  }
  expect(PRATELEIRAS_DE_SKILLS.flatMap(({ itens }) => itens).sort()).toEqual([...ids].sort())
})
