/*
 * Stores two skills by hand and checks which of the ids in the state file reach the set after a
 * refresh.
 */
import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { emDados, usarPastaDeDados } from '../../base/disco/dados'
import { atualizarSkillsDoMivo, skillsDoMivo } from './ativas'

test('a skill counts as switched on only while the store has it', async () => {
  usarPastaDeDados(await pastaDoTeste())
  const raiz = emDados('skills')
  await atualizarSkillsDoMivo()
  expect(skillsDoMivo()).toEqual(new Set())

  for (const id of ['ligada', 'desligada']) {
    await mkdir(join(raiz, id), { recursive: true })
    for (const nome of ['origem.json', 'SKILL.md']) await writeFile(join(raiz, id, nome), '{}')
  }
  // Of these four entries one counts: "apagada" has no folder, and neither the path nor the number
  // is the name of one.
  await writeFile(join(raiz, 'estado.json'), '{"ativas":["ligada","apagada","../skills/ligada",7]}')
  await atualizarSkillsDoMivo()
  expect(skillsDoMivo()).toEqual(new Set(['ligada']))
})
