// The library's tools as the true agent uses them.
import { mkdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { beforeEach, expect, onTestFinished, test } from 'vitest'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { umTurno } from '../../../test/apoio/turno'
import { Modelo } from '../../../test/dubles/modelo'
import { usarPastaDeDados } from '../../base/disco/dados'
import type { ProjectRecord } from '../../site/projetos/projeto'
import { servidorDaBiblioteca } from './ferramentasDoClaude'
import { kits, salvos } from './kitsEBlocos'

let realRoot: string
let modelo: Modelo
// Each test gets a folder, a page and a model of its own, so kits and blocks stored by one test
// are not there for the next.
beforeEach(async () => {
  const pasta = await pastaDoTeste()
  usarPastaDeDados(join(pasta, 'dados'))
  realRoot = join(pasta, 'site')
  await mkdir(join(realRoot, 'src'), { recursive: true })
  // The main element is where pieces go, and the linked sheet is where their CSS is expected.
  await writeFile(
    join(realRoot, 'index.html'),
    `<link rel="stylesheet" href="src/style.css"><main></main><footer id="contato"></footer>`,
  )
  await writeFile(join(realRoot, 'src/style.css'), '')
  modelo = await Modelo.subir()
  // Registered here, the model is closed after each test, also after one that fails.
  onTestFinished(modelo.fechar)
})

const ler = (rel: string) => readFile(join(realRoot, rel), 'utf8')

/** What the tools answer, each called in a round of its own. */
async function usar(...chamadas: [ferramenta: string, input: Record<string, unknown>][]): Promise<string[]> {
  // The agent knows a tool by its server's name and its own, so abas_x of the server mivo would be
  // mcp__mivo__abas_x.
  const ferramentas = chamadas.map(([nome, input]) => ({ name: `mcp__mivo__${nome}`, input }))
  // One tool to a round keeps the answers in the order of the calls. The last round has only text,
  // which ends the turn.
  modelo.roteiro.push(...ferramentas.map(uma => ({ ferramentas: [uma] })), { texto: 'fim' })
  const site = { realRoot, tipo: 'estatico' } as ProjectRecord
  // Stands in for the history: the change is simply made, and its description and name are
  // ignored.
  const mcpServers = { mivo: servidorDaBiblioteca(site, inserir => inserir()) }
  const respostas: string[] = []
  for (const m of await umTurno('monte a página', { modelo, realRoot, mcpServers })) {
    // Results of tools come back in messages of the type "user", as parts of a list. Content that
    // is plain text holds none.
    if (m.type !== 'user' || typeof m.message.content === 'string') continue
    // Object() turns a missing first part into an empty object, so the answer is then undefined
    // instead of an error.
    for (const parte of m.message.content)
      if (parte.type === 'tool_result') respostas.push(Object(parte.content?.[0]).text)
  }
  return respostas
}

test('finds pieces and puts them into the page, and has their names without a search for them', async () => {
  // The ids must match exactly: "Abas" finds nothing, although the last test inserts "abas". The
  // search tells "preço" from "preco" too.
  const [achados, posto, semNumero, inexistente, nada] = await usar(
    ['buscar_componente', { termo: 'preço' }],
    ['inserir_componente', { id: 'tabela-precos' }],
    ['inserir_componente', { id: 'whatsapp-flutuante' }],
    ['inserir_componente', { id: 'Abas' }],
    ['buscar_componente', { termo: 'preco' }],
  )
  expect(achados).toBe(
    'tabela-precos — tabela de preços (componente)\n  tags: preço, planos, venda, comparação\n  licença: do Mivo',
  )
  expect(posto).toBe('tabela de preços inserido na página')
  // A piece with something left to fill in is inserted all the same, and the answer names what is
  // missing.
  expect(semNumero).toContain('falta preencher: número do WhatsApp')
  expect(inexistente).toBe('não existe componente com id Abas')
  expect(nada).toBe('nada no acervo para esse termo')
  expect(await ler('index.html')).toContain('class="patamar"')
  expect(await ler('src/style.css')).toContain('.patamar {')
  // The first request to the model already has to offer all five tools, before any of them was
  // called or searched for.
  const oferecidas = modelo.pedidos[0]!.tools!.map(({ name }) => name)
  expect(oferecidas.filter(nome => nome.startsWith('mcp__mivo__'))).toHaveLength(5)
})

/**
 * The spaces around the tone must be gone in the answer, while the colours keep their spelling.
 */
const KIT = {
  id: 'padaria-sao-joao',
  cliente: 'Padaria São João',
  cores: ['#a4470f', '#FFF'],
  fonteTitulo: 'Young Serif',
  fonteTexto: 'Figtree',
  tom: ' caloroso ',
}

test('knows the identities and sections that the person has stored by now', async () => {
  expect(await usar(['brand_kit', { cliente: '' }], ['blocos_salvos', {}])).toEqual([
    'nenhum brand kit salvo ainda',
    'nenhum bloco salvo ainda',
  ])
  await kits.salvar(KIT)
  // A tone of nothing but a space counts as none, so this kit's answer has no line for it.
  await kits.salvar({ ...KIT, id: 'joao', cliente: 'Oficina do João', tom: ' ' })
  await salvos.salvar({
    id: 'mapa',
    nome: 'Mapa',
    origem: 'Padaria',
    html: '<div>rua</div>',
    css: '',
    criadoEm: '',
  })
  const identidade = (cliente: string) => `\
Identidade visual de ${cliente} — use exatamente estes valores:
  cores: #a4470f, #FFF
  fonte de título: Young Serif
  fonte de texto: Figtree`
  // A blank name lists the kits. "sao joao" is no id and is found within a client's name, without
  // accents. "JOAO" fits both names, but is the id of the second kit, and an id goes first.
  const respostas = await usar(
    ['brand_kit', { cliente: ' ' }],
    ['brand_kit', { cliente: 'sao joao' }],
    ['brand_kit', { cliente: 'JOAO' }],
    ['brand_kit', { cliente: ' Ana ' }],
    ['blocos_salvos', {}],
    ['inserir_bloco', { id: 'mapa' }],
    ['inserir_bloco', { id: 'rua' }],
  )
  expect(respostas).toEqual([
    'kits salvos: Padaria São João, Oficina do João',
    `${identidade('Padaria São João')}\n  tom de voz: caloroso`,
    identidade('Oficina do João'),
    'não achei kit de " Ana ". salvos: Padaria São João, Oficina do João',
    'mapa — Mapa (de Padaria)',
    'bloco Mapa inserido',
    'não existe bloco com id rua',
  ])
  // The block lands inside the main element, at its end.
  expect(await ler('index.html')).toContain('<main><div>rua</div>\n  </main>')
})

test('says why nothing was put into the page', async () => {
  // Without a main element there is no place for a piece, and the reason must reach the agent in
  // words.
  await writeFile(join(realRoot, 'index.html'), '<footer>fim</footer>')
  expect(await usar(['inserir_componente', { id: 'abas' }])).toEqual(['não deu: o arquivo não tem <main>'])
})
