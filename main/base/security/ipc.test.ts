/*
 * Tests the gate in ipc.ts without Electron: a mocked ipcMain keeps each listener by channel, and
 * `pedir` calls it with an invented event, as a page's message would. `pagina` builds the pages;
 * the gate's maps of senders and origins belong to its module, so registrations live on from test
 * to test. One handler, registered once for layout:set, serves most requests, and with the spied
 * console.error it shows what got through and what was logged.
 */
import type { WebContents } from 'electron'
import { beforeEach, expect, test, vi } from 'vitest'
import type { SenderKind } from '../../../shared/contrato'
import { IpcError } from '../../../shared/erros'
import { ESQUEMAS } from '../../../shared/esquemas/esquemas'
import { comPortao, defineHandler, definePreviewListener, registerSender, SO_APP } from './ipc'
import { secretValues } from './redact'

type Ouvinte = (event: unknown, payload: unknown) => unknown
/**
 * vi.mock is lifted above the imports, so the map that its factory closes over is lifted as well
 * and exists before a module can register anything.
 */
const { ouvintes } = vi.hoisted(() => ({ ouvintes: new Map<string, Ouvinte>() }))
vi.mock('electron', () => {
  const guardar = (canal: string, ouvinte: Ouvinte) => ouvintes.set(canal, ouvinte)
  // Requests and one-way messages share the map, so `pedir` reaches both.
  return { ipcMain: { handle: guardar, on: guardar } }
})

const erros = vi.spyOn(console, 'error').mockImplementation(() => {})
beforeEach(() => {
  erros.mockClear()
})

/**
 * A fresh id for each page: earlier ones stay registered, and a reused id would lend its kind to a
 * page meant to be unknown.
 */
let ultimoId = 0
/** A page as the gate sees it, registered unless `kind` is missing. */
function pagina(kind?: SenderKind, origin = 'file://') {
  const senderFrame = { origin, parent: null, isDestroyed: () => false }
  const wc = { id: ++ultimoId, once: vi.fn() }
  if (kind) registerSender(wc as unknown as WebContents, kind, origin)
  return { wc, event: { sender: wc, senderFrame } }
}
const pedir = (canal: string, event: object, payload: unknown) => ouvintes.get(canal)!(event, payload)

const handler = vi.fn(({ chatW }: { chatW: number }) => ({ chatW }))
defineHandler('LAYOUT_SET', ESQUEMAS.LAYOUT_SET, SO_APP, handler)

test('a request of the registered page gets its answer', async () => {
  const { event } = pagina('app')
  expect(await pedir('layout:set', event, { chatW: 500 })).toEqual({ ok: true, valor: { chatW: 500 } })
})

const comOrigem = (origin: string) => {
  const { event } = pagina('app')
  return { ...event, senderFrame: { ...event.senderFrame, origin } }
}
/**
 * Runs the listener that registerSender left for "destroyed", which deletes the id, so the gate no
 * longer finds a kind.
 */
const destruida = () => {
  const { wc, event } = pagina('app')
  const [, aoDestruir] = wc.once.mock.calls[0]!
  aoDestruir()
  return event
}
/**
 * The getter throws inside the schema; lerCarga turns that into a refusal, where the outer catch
 * would have logged E_INTERNAL.
 */
const ilegivel = Object.defineProperty({}, 'chatW', {
  enumerable: true,
  get() {
    throw new Error('lido')
  },
})
// Rows follow the gate's order: sender, frame, parent, origin, payload. Each passes the checks
// before the one that refuses it.
test.each<[string, () => object, unknown, string]>([
  ['a page that never registered', () => pagina().event, { chatW: 500 }, 'E_SENDER'],
  ['the preview, at the right origin', () => pagina('preview').event, { chatW: 500 }, 'E_SENDER'],
  ['a destroyed page', destruida, { chatW: 500 }, 'E_SENDER'],
  ['a frame that is gone', () => ({ ...pagina('app').event, senderFrame: null }), {}, 'E_FRAME_GONE'],
  [
    'a frame inside the page',
    () => ({ ...pagina('app').event, senderFrame: { ...pagina('app').event.senderFrame, parent: {} } }),
    { chatW: 500 },
    'E_SUBFRAME',
  ],
  ['another origin', () => comOrigem('https://exemplo.com'), { chatW: 500 }, 'E_ORIGIN'],
  ['an opaque origin', () => comOrigem('null'), { chatW: 500 }, 'E_ORIGIN'],
  ['one key too many', () => pagina('app').event, { chatW: 500, x: 1 }, 'E_SCHEMA'],
  ['a payload that breaks while it is read', () => pagina('app').event, ilegivel, 'E_SCHEMA'],
  ['no payload', () => pagina('app').event, undefined, 'E_SCHEMA'],
])('refuses %s, in silence', async (_caso, event, payload, codigo) => {
  // beforeEach clears only the console spy, and the handler was already called by an earlier test.
  handler.mockClear()
  expect(await pedir('layout:set', event(), payload)).toEqual({ ok: false, codigo })
  expect(handler).not.toHaveBeenCalled()
  expect(erros).not.toHaveBeenCalled()
})

const chamado = (name: string) => Object.assign(new Error('/home/ana/site'), { name })
// The last column counts log lines: only what ends as E_INTERNAL is logged. The path in the
// message must not reach the page, which comparing the whole answer ensures.
test.each([
  [new IpcError('E_SEM_CLAUDE'), 'E_SEM_CLAUDE', 0],
  [chamado('UnknownProjectError'), 'E_NO_PROJECT', 0],
  [chamado('ProjectMovedError'), 'E_NO_PROJECT', 0],
  [chamado('CopiaAusenteError'), 'E_INTERNAL', 1],
  ['só um texto', 'E_INTERNAL', 1],
  [undefined, 'E_INTERNAL', 1],
])('a handler that throws %s', async (erro, codigo, linhas) => {
  handler.mockImplementationOnce(() => {
    throw erro
  })
  expect(await pedir('layout:set', pagina('app').event, { chatW: 500 })).toEqual({ ok: false, codigo })
  expect(erros).toHaveBeenCalledTimes(linhas)
})

test('the log line is masked first and cut then, so that no half of a secret stays', async () => {
  const segredo = 'senha-do-servidor-de-ana'
  secretValues.add(segredo)
  const inicio = '[ipc] layout:set falhou: '
  handler.mockImplementationOnce(() => {
    // The secret's 24 characters start at 1,490 and cross the cut at 1,500. Cutting first would
    // leave "senha-do-s"; masked first, 1,490 plus the 10 of "[redigido]" fill the limit exactly,
    // and the tail is dropped.
    throw Object.assign(new Error(), { stack: `${'x'.repeat(1_490)}${segredo}${'y'.repeat(99)}` })
  })
  await pedir('layout:set', pagina('app').event, { chatW: 500 })
  expect(erros.mock.calls).toEqual([[`${inicio}${'x'.repeat(1_490)}[redigido]`]])
})

test('a gated request follows its switch from one call to the next', async () => {
  let ligado = false
  const registrar = comPortao(async () => ligado, 'E_FEATURE')
  const abrir = vi.fn(() => ({ chatW: 420 }))
  registrar('LAYOUT_GET', ESQUEMAS.LAYOUT_GET, SO_APP, abrir)
  const { event } = pagina('app')

  expect(await pedir('layout:get', event, {})).toEqual({ ok: false, codigo: 'E_FEATURE' })
  expect(abrir).not.toHaveBeenCalled()
  // Flipped without registering again: a switch read only at registration would still refuse.
  ligado = true
  expect(await pedir('layout:get', event, {})).toEqual({ ok: true, valor: { chatW: 420 } })
  expect(erros).not.toHaveBeenCalled()
})

test('a message counts only from the preview of the moment, and well formed', () => {
  const atual = pagina('preview').event
  const ouvir = vi.fn()
  definePreviewListener('SELECAO', ESQUEMAS.LAYOUT_SET, id => id === atual.sender.id, ouvir)

  // Each of these two fails one condition: a good payload from another preview, then a bad one
  // from the current preview.
  pedir('overlay:selecao', pagina('preview').event, { chatW: 500 })
  pedir('overlay:selecao', atual, { chatW: 'largo' })
  expect(ouvir).not.toHaveBeenCalled()
  pedir('overlay:selecao', atual, { chatW: 500 })
  expect(ouvir.mock.calls).toEqual([[{ chatW: 500 }]])
})

test('views may register at every page they load without piling up listeners', () => {
  const { wc } = pagina('preview')
  registerSender(wc as unknown as WebContents, 'preview', 'http://127.0.0.1:5173')
  // `pagina` had registered the same object already, so the second call only updates kind and
  // origin.
  expect(wc.once).toHaveBeenCalledTimes(1)
})
