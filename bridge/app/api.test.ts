/*
 * Tests the bridge as the page sees it, with electron mocked. Importing ./index runs the bridge
 * once, and the object it exposes is taken from the mock, so calls pass through the real api and
 * operacoes down to a fake invoke. The tests look at the payloads that arrive there, at how
 * answers, refusals and failures come back, at subscriptions and types, and at the full set of
 * channels.
 */
import { beforeEach, expect, expectTypeOf, test, vi } from 'vitest'
import { EMIT, INVOKE } from '../../shared/canais'
import type { Envelope } from '../../shared/registros/envelope'
import type { Mivo } from './api'
import './index'
import { operacoes } from './operacoes'

// What the main process is to the bridge: a place to ask, and a source of events.
const { main, exposeInMainWorld } = await vi.hoisted(async () => {
  // Hoisted code runs before the static imports of this file, so EventEmitter has to be imported
  // dynamically here.
  const { EventEmitter } = await import('node:events')
  const invoke = vi.fn<(canal: string, dados: unknown) => Promise<Envelope<unknown>>>()
  return { main: Object.assign(new EventEmitter(), { invoke }), exposeInMainWorld: vi.fn() }
})
vi.mock('electron', () => ({ ipcRenderer: main, contextBridge: { exposeInMainWorld } }))

/**
 * The import of ./index has already made this call. It is read once, since the bridge exposes its
 * object when it loads and not again for each test.
 */
const [[nomeGlobal, exposto]] = exposeInMainWorld.mock.calls as [[string, unknown]]
const mivo = exposto as Mivo
const { invoke } = main
beforeEach(() => {
  // The reset also empties the record of calls, so the last test counts only its own channels. The
  // answer has an html field for estudio.html to unwrap.
  invoke.mockReset().mockResolvedValue({ ok: true, valor: { html: '<p>' } })
})

const id = 'f3f0c5b2-2f0e-4d43-9d9b-0c5f6f0a7a11'
const extra = { de: 'outra coisa' }
const servidor = {
  nome: 'io.exemplo/x',
  titulo: 'X',
  descricao: 'd',
  onde: 'remoto' as const,
  pacote: null,
  envKeys: ['X_KEY'],
  precisaConfigurar: 0,
  logoUrl: null,
}
/**
 * Carries a field, de, that must not reach the payload, and the address as enderecoRemoto, which
 * the payloads name url. The cast to never lets it pass as the parameter's type.
 */
const doRegistro = { ...servidor, enderecoRemoto: 'https://x.exemplo', ...extra } as never
const { descricao: _d, logoUrl: _l, ...deUmSite } = servidor
const peca = {
  id: 'uv-botao',
  nome: 'botão',
  tipo: 'botao',
  tags: [],
  autor: 'a',
  markup: '<b>',
  css: 'b{}',
  licenca: 'mit',
  fonte: 'f',
}
const skill = {
  nome: 's',
  descricao: 'd',
  repo: 'a/b',
  caminho: 'c',
  ramo: 'main',
  autor: 'a',
  licenca: 'MIT',
  livre: true,
}

test.each<[string, () => unknown, object]>([
  ['no arguments', () => mivo.theme.get(), {}],
  ['an argument that is not given', () => mivo.projects.pickFolder('Padaria'), { nome: 'Padaria' }],
  ['null, which is a value', () => mivo.dev.start(id, null), { projectId: id, port: null }],
  [
    'a site and a record',
    () => mivo.settings.set(id, { budgetUsd: null }),
    { projectId: id, budgetUsd: null },
  ],
  [
    'an empty list',
    () => mivo.estudio.gerar(id, 'azul', 2, []),
    { projectId: id, pedido: 'azul', quantas: 2 },
  ],
  ['an empty name', () => mivo.estudio.virarSite(id, '1.html', ''), { projectId: id, id: '1.html' }],
  ['an empty text', () => mivo.scrapper.abrir('gm_1', 'whatsapp', ''), { id: 'gm_1', alvo: 'whatsapp' }],
  [
    'a pace in fractions',
    () => mivo.scrapper.zapIniciar(['gm_1'], { min: 44.6, max: 120.4 }),
    { ids: ['gm_1'], intervaloMin: 45, intervaloMax: 120 },
  ],
  ['no pace', () => mivo.scrapper.zapIniciar(['gm_1']), { ids: ['gm_1'] }],
  ['the phone screenshot', () => mivo.scrapper.heroCelular('gm_1'), { id: 'gm_1', celular: true }],
  [
    'a new section',
    () => mivo.editor.inserir(id, 'hero', null),
    { projectId: id, op: 'inserir', blocoId: 'hero', indice: null },
  ],
  [
    'no way to move',
    () => mivo.editor.opNo(id, 0, [1], 'remover'),
    { projectId: id, secao: 0, caminho: [1], op: 'remover', delta: 0 },
  ],
  ['a piece that holds more', () => mivo.biblioteca.baixarPeca({ ...peca, ...extra }), peca],
  ['a skill that holds more', () => mivo.bibliotecaSkills.baixar({ ...skill, ...extra }), skill],
  [
    'a server that holds more',
    () => mivo.catalogo.conectar(id, doRegistro, true),
    { ...deUmSite, projectId: id, url: 'https://x.exemplo', consentiuRemoto: true },
  ],
  [
    'the same to download',
    () => mivo.catalogo.baixarMcp(doRegistro),
    { ...servidor, url: 'https://x.exemplo' },
  ],
])('payload of %s', async (_caso, chamar, dados) => {
  await chamar()
  // toStrictEqual tells an undefined field from a missing one: pickFolder('Padaria') builds logo
  // and onde as undefined, and both must be gone by the time the payload reaches invoke.
  expect(invoke.mock.lastCall?.[1]).toStrictEqual(dados)
})

test('an answer arrives as it is, or cut to what the operation promises', async () => {
  expect(await mivo.estudio.servir(id)).toEqual({ html: '<p>' })
  expect(await mivo.estudio.html(id, '1.html')).toBe('<p>')
  expect(await mivo.projects.reveal(id)).toBeUndefined()
})

test('a refusal is the bare public code, and no failure names a channel', async () => {
  // A refusal is a resolved answer with ok false, not a rejected promise. The anchors in the
  // patterns make the test fail if anything surrounds the code.
  invoke.mockResolvedValue({ ok: false, codigo: 'E_SEM_CLAUDE' })
  await expect(mivo.projects.abrir('pasta', 'Padaria')).rejects.toThrow(/^E_SEM_CLAUDE$/)
  await expect(mivo.projects.reveal(id)).rejects.toThrow(/^E_SEM_CLAUDE$/)
  invoke.mockRejectedValue(new Error("Error invoking remote method 'theme:get': reply was never sent"))
  await expect(mivo.theme.get()).rejects.toThrow(/^E_INTERNAL$/)
})

test('each subscription is its own and hears the payload alone', () => {
  const ouvir = vi.fn()
  // The same function is subscribed twice and the first subscription is ended twice. The second
  // parar must not take the other subscription away, so exactly one call is left.
  const parar = mivo.dev.onLog(ouvir)
  mivo.dev.onLog(ouvir)
  parar()
  parar()
  main.emit(EMIT.DEV_LOG, { sender: 'event' }, 'pronto')
  expect(ouvir.mock.calls).toEqual([['pronto']])
})

test('an operation that does not fit its request does not compile', () => {
  // These calls do run, against the mock, but the type check is what counts: ts-expect-error is
  // itself an error when the line under it compiles.
  const { envia } = operacoes({ invoke, on: () => () => {} })
  // @ts-expect-error a forgotten field
  envia('PROJECTS_ROLLBACK', { projectId: id })
  // @ts-expect-error a field that the request doesn't have
  envia('PROJECTS_ROLLBACK', { projectId: id, sha: '0a1b2c3', motivo: '' })
  // @ts-expect-error an argument of the wrong type
  envia('DEV_START', { projectId: id, port: '5173' })
  expectTypeOf(mivo.projects.pickFolder).parameters.toEqualTypeOf<[string, string?, ('nova' | 'escolher')?]>()
})

test('the page can change nothing of it', () => {
  expect(nomeGlobal).toBe('mivo')
  expect([mivo, ...Object.values(mivo)].every(Object.isFrozen)).toBe(true)
})

test('every request and event is reached, from the groups that the page knows', async () => {
  const subscribe = vi.spyOn(main, 'on')
  const grupos = Object.entries(mivo)
  const operacoes = grupos.flatMap(([, grupo]) => Object.values(grupo))
  // Six is the largest number of parameters, reached by editor.atributoNo. Empty objects do for
  // strings and lists alike, as the methods just read fields of them or pass them on.
  const qualquer = Array.from({ length: 6 }, () => ({}))
  await Promise.all(operacoes.map(operacao => operacao(...qualquer)))

  // Compared as sets because methods may share a channel, as the editor's mover, duplicar, remover
  // and inserir do.
  expect(new Set(invoke.mock.calls.map(([canal]) => canal))).toEqual(new Set(Object.values(INVOKE)))
  // Sorted lists, not sets, so an event reached twice fails as well.
  expect(subscribe.mock.calls.map(([canal]) => canal).sort()).toEqual(Object.values(EMIT).sort())
  expect(Object.fromEntries(grupos.map(([nome, grupo]) => [nome, Object.keys(grupo).length]))).toEqual({
    theme: 3,
    secrets: 4,
    credentials: 4,
    acervo: 4,
    layout: 2,
    projects: 11,
    agent: 7,
    approvals: 3,
    dev: 5,
    preview: 8,
    atualizacao: 5,
    settings: 3,
    skills: 3,
    biblioteca: 17,
    editor: 21,
    scrapper: 39,
    mercado: 16,
    tresd: 11,
    catalogo: 11,
    bibliotecaSkills: 4,
    paginas: 3,
    memoria: 3,
    ajustes: 4,
    uso: 2,
    diagnostico: 4,
    estudio: 15,
    ferramentas: 4,
    publicar: 3,
    deploy: 12,
    mcp: 6,
    upload: 1,
    midia: 3,
    terminal: 1,
    revisao: 5,
  })
})
