/*
 * Follows the helpers' files through their life in a site: written when missing, renewed when they
 * are an earlier text of ours, and left alone once the person changed or removed them. The tests
 * work on real files in a folder of their own, and `marcaDe` with `VERSOES` decides whose text a
 * file holds. The last one runs a whole turn of the agent against a scripted model, to see which
 * tools a helper is offered.
 */
import { readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { createSdkMcpServer, tool } from '@anthropic-ai/claude-agent-sdk'
import { beforeEach, expect, onTestFinished, test } from 'vitest'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { umTurno } from '../../../test/apoio/turno'
import { Modelo } from '../../../test/dubles/modelo'
import { instalarAgentes, marcaDe, renovarAgentes, VERSOES } from './subagentes'

let realRoot: string
beforeEach(async () => {
  // Only the parent exists; `instalarAgentes` makes this folder along with ".claude/agents".
  realRoot = join(await pastaDoTeste(), 'Loja - Copy')
})

test('writes only what is missing, in the form in which the agent finds it', async () => {
  const pasta = join(realRoot, '.claude', 'agents')
  expect(await instalarAgentes(realRoot)).toBe(3)
  const arquivos = await readdir(pasta)
  for (const arquivo of arquivos) {
    // The description may hold no colon, which could break the YAML header. A file that doesn't
    // fit the pattern leaves `nome` undefined, and "undefined.md" then fails the comparison.
    const [, nome] =
      /^---\nname: (.+)\ndescription: [^:\n]+\ntools: \w+(?:, \w+)*\n---\n\n# /.exec(
        await readFile(join(pasta, arquivo), 'utf8'),
      ) ?? []
    expect(`${nome}.md`).toBe(arquivo)
  }

  await writeFile(join(pasta, 'auditor.md'), 'meu')
  await rm(join(pasta, 'seo-build.md'))
  expect(await instalarAgentes(realRoot)).toBe(1)
  expect(await readdir(pasta)).toEqual(arquivos)
  expect(await readFile(join(pasta, 'auditor.md'), 'utf8')).toBe('meu')
})

test('a copy from another version is brought up to date, one that the person changed or threw away is not', async () => {
  await instalarAgentes(realRoot)
  const arquivo = (id: string) => join(realRoot, '.claude', 'agents', `${id}.md`)
  const atual = await readFile(arquivo('revisor-visual'), 'utf8')
  // The present text with other line ends stands for an older one: both are known by their mark alone.
  await writeFile(arquivo('revisor-visual'), atual.replaceAll('\n', '\r\n'))
  await writeFile(arquivo('auditor'), 'meu')
  // When the file can't be read, `renovarAgentes` takes the present text in its place, sees no
  // difference and writes nothing, so a helper thrown away doesn't come back.
  await rm(arquivo('seo-build'))
  await renovarAgentes(realRoot)
  // The text with "\r\n" differs from ours but has the same mark, so it is replaced; "meu" has a
  // mark that is not in the list and stays.
  expect(await readFile(arquivo('revisor-visual'), 'utf8')).toBe(atual)
  expect(await readFile(arquivo('auditor'), 'utf8')).toBe('meu')
  expect(await readdir(join(realRoot, '.claude', 'agents'))).toEqual(['auditor.md', 'revisor-visual.md'])
})

test('every text that a site is given can be recognised once it is replaced', async () => {
  await instalarAgentes(realRoot)
  const pasta = join(realRoot, '.claude', 'agents')
  for (const nome of await readdir(pasta)) {
    // A text whose mark is not listed would look like the person's own work, and `renovarAgentes`
    // would leave it in their sites for good.
    const marca = marcaDe(await readFile(join(pasta, nome), 'utf8'))
    expect(VERSOES, `${nome} has changed: add its mark to VERSOES and leave the old one there`).toContain(
      marca,
    )
  }
})

test('the visual reviewer gets the tools of the browser that the person has connected', async () => {
  const modelo = await Modelo.subir()
  onTestFinished(modelo.fechar)
  await instalarAgentes(realRoot)
  // `subagent_type` is the name in the helper's header, and "TAREFA" is the word by which its
  // request is found below.
  const pedido = { description: 'olhar', prompt: 'TAREFA', subagent_type: 'revisor-visual' }
  modelo.roteiro.push(
    { ferramentas: [{ name: 'Agent', input: pedido }] },
    { texto: 'visto' },
    { texto: 'fim' },
  )
  const foto = tool('browser_take_screenshot', 'mostra a página', {}, async () => ({ content: [] }))
  // The key gives the middle part of the tool's full name,
  // `mcp__playwright__browser_take_screenshot`.
  const mcpServers = { playwright: createSdkMcpServer({ name: 'playwright', tools: [foto] }) }
  await umTurno('confira no celular', { modelo, realRoot, mcpServers, forca: 'workflow' })
  // Looks in the first message alone: the helper's conversation opens with its prompt, while the
  // main one opens with the person's words and holds "TAREFA" only later.
  const doRevisor = modelo.pedidos.find(({ messages }) => JSON.stringify(messages[0]).includes('TAREFA'))
  expect(doRevisor?.tools?.map(({ name }) => name)).toContain('mcp__playwright__browser_take_screenshot')
})
