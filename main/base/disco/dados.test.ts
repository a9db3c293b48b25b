/*
 * Uses the data folder's path before anything has set it, while it holds a null byte that file
 * calls refuse.
 */
import { expect, test } from 'vitest'
import { emDados } from './dados'
import { Arquivo, json } from './disco'

test('until start-up has named the data folder, nothing is found in it and nothing stored anywhere', async () => {
  const arquivo = new Arquivo(
    emDados('uso'),
    json(lido => lido),
  )
  expect(await arquivo.ler()).toBeNull()
  await expect(arquivo.mudar(() => 'algo')).rejects.toThrow('null bytes')
  expect(await arquivo.ler()).toBeNull()
})
