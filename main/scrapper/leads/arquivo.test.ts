/*
 * Checks how a changed list of leads gets into its file. The first test speaks to the thread
 * directly: it reads the version, sends the edits between two lists together with that version,
 * and looks at the file. The second goes through `ArquivoDeLeads` and makes the call to the thread
 * fail once.
 */
import { readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { leadDeTeste } from '../../../test/apoio/lead'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { programa } from '../../base/processos/raiz'
import { Trabalhador } from '../../base/processos/trabalhador'
import { ArquivoDeLeads } from './arquivo'
import type { ArquivoNoFio } from './arquivoNoFio'
import { emendas } from './emendas'

const [a, b, c, d] = [leadDeTeste('a'), leadDeTeste('b'), leadDeTeste('c'), leadDeTeste('d')]
const antes = [a, b, c, d]
/**
 * Its name has characters that take several bytes in UTF-8, and they must come back whole from the
 * file.
 */
const novo = leadDeTeste('novo', { nome: 'Açaí — 100%' })
/** Something that only a newer Mivo knows. */
const pasta = { tipo: 'pasta' }

const fio = new Trabalhador<ArquivoNoFio>(programa('leads.js'), null)

// The folder isn't a lead, so no list in memory shows it, yet it must survive each change. It
// stays right behind a, the lead before it: when a moves to fourth place the folder follows, and
// when a is deleted it comes first.
test.each([
  ['the first goes', [b, c, d], [pasta, b, c, d]],
  ['the last goes', [a, b, c], [a, pasta, b, c]],
  ['all go', [], [pasta]],
  ['one changes', [a, { ...b, abordagem: 'Oi!' }, c, d], [a, pasta, { ...b, abordagem: 'Oi!' }, c, d]],
  ['one comes, and others change places', [d, novo, b, a, c], [d, novo, b, a, pasta, c]],
])('the thread changes the file as the list was changed: %s', async (_, depois, guardados) => {
  const arquivo = join(await pastaDoTeste(), 'leads.json')
  await writeFile(arquivo, JSON.stringify([a, pasta, b, c, d], null, 2))
  const { versao } = await fio.chamar('ler', [arquivo])
  // Null would mean that the version no longer fits and that nothing was written.
  expect(await fio.chamar('mudar', [arquivo, versao, emendas(antes, depois)])).not.toBeNull()
  const noArquivo = async () => JSON.parse(await readFile(arquivo, 'utf8'))
  expect(await noArquivo()).toEqual(guardados)
  // What follows from the file as it was before would undo this.
  expect(await fio.chamar('mudar', [arquivo, versao, emendas(antes, [a])])).toBeNull()
  expect(await noArquivo()).toEqual(guardados)
})

test('on a full disk nobody waits for the main process to try in vain, too', async () => {
  const cheio = Object.assign(new Error('cheio'), { code: 'ENOSPC' })
  // Only the first call fails; the next one goes to the real thread.
  vi.spyOn(Trabalhador.prototype, 'chamar').mockRejectedValueOnce(cheio)
  const arquivo = new ArquivoDeLeads(join(await pastaDoTeste(), 'leads.json'))
  // The very same error comes out, which shows that the change wasn't tried again in the main
  // process.
  await expect(arquivo.trocar(() => [a])).rejects.toBe(cheio)
  expect(await arquivo.trocar(() => [a])).toEqual([a])
})
