// The gate between pages and the main process. A request runs only when it comes from the live main frame of a
// registered page, at its registered origin, with a payload that its schema accepts; and whatever goes wrong
// behind the gate, the page learns one public code.
import { type IpcMainInvokeEvent, ipcMain, type WebContents } from 'electron'
import { INVOKE, type Pedido, PREVIEW_SEND } from '../../../shared/canais'
import type { Atendente, Envio, Resposta, SenderKind } from '../../../shared/contrato'
import { IPC_ERROR, IpcError } from '../../../shared/erros'
import type { Leitor } from '../../../shared/leitores'
import type { CodigoPublico, Envelope } from '../../../shared/registros/envelope'
import { contarSeCheio } from '../disco/recados'
import { redact } from './redact'

export const SO_APP: readonly SenderKind[] = ['app']

const MAX_LOG = 1_500

const senders = new Map<number, SenderKind>()
/** The origin at which the pages of each kind are expected: the latest page of the kind says it. */
const origens = new Map<SenderKind, string>()
const observados = new WeakSet<WebContents>()

export function registerSender(wc: WebContents, kind: SenderKind, origin: string): void {
  const { id } = wc
  senders.set(id, kind)
  origens.set(kind, origin)
  // Views register again at every page they load; one listener each is enough.
  if (observados.has(wc)) return
  observados.add(wc)
  wc.once('destroyed', () => senders.delete(id))
}

export interface SenderContext {
  senders: ReadonlyMap<number, SenderKind>
  origemDe: (kind: SenderKind) => string | null
}

const contexto: SenderContext = { senders, origemDe: kind => origens.get(kind) ?? null }

type Recusa = { ok: false; codigo: CodigoPublico }
const recusa = (codigo: CodigoPublico): Recusa => ({ ok: false, codigo })

export function guardSender(
  { sender, senderFrame }: Pick<IpcMainInvokeEvent, 'sender' | 'senderFrame'>,
  allowedFrom: readonly SenderKind[],
  { senders, origemDe }: SenderContext,
): { ok: true; kind: SenderKind } | Recusa {
  const kind = senders.get(sender.id)
  if (!kind || !allowedFrom.includes(kind)) return recusa(IPC_ERROR.E_SENDER)
  if (!senderFrame || senderFrame.isDestroyed()) return recusa(IPC_ERROR.E_FRAME_GONE)
  if (senderFrame.parent) return recusa(IPC_ERROR.E_SUBFRAME)
  const { origin } = senderFrame
  if (origin === 'null' || origin !== origemDe(kind)) return recusa(IPC_ERROR.E_ORIGIN)
  return { ok: true, kind }
}

/** Nothing when the schema refuses the payload, or it can't even be read. */
function lerCarga<T>(schema: Leitor<T>, raw: unknown): T | undefined {
  try {
    return schema(raw)
  } catch {
    return undefined
  }
}

/** By name, not by class: the gate needn't know the project registry to answer for it. */
const SEM_PROJETO = ['UnknownProjectError', 'ProjectMovedError']

export function toPublicCode(err: unknown): CodigoPublico {
  if (err instanceof IpcError) return err.code
  return err instanceof Error && SEM_PROJETO.includes(err.name)
    ? IPC_ERROR.E_NO_PROJECT
    : IPC_ERROR.E_INTERNAL
}

/** Payload and answer follow from the request's key, so a handler that doesn't fit its request doesn't compile. */
export function defineHandler<P extends Pedido>(
  pedido: P,
  schema: Leitor<Envio<P>>,
  allowedFrom: readonly SenderKind[],
  handler: Atendente<P>,
): void {
  const canal = INVOKE[pedido]
  ipcMain.handle(canal, async (event, raw: unknown): Promise<Envelope<Resposta<P>>> => {
    try {
      const remetente = guardSender(event, allowedFrom, contexto)
      if (!remetente.ok) return remetente
      const dados = lerCarga(schema, raw)
      if (!dados) return recusa(IPC_ERROR.E_SCHEMA)
      return { ok: true, valor: await handler(dados, remetente.kind) }
    } catch (err) {
      contarSeCheio(err)
      const codigo = toPublicCode(err)
      if (codigo === IPC_ERROR.E_INTERNAL) {
        const texto = redact(err instanceof Error ? (err.stack ?? err.message) : err)
        // Cut only what is already masked: a cut through a secret would leave a half that no mask matches.
        console.error(`[ipc] ${canal} falhou: ${texto.slice(0, MAX_LOG)}`)
      }
      return recusa(codigo)
    }
  })
}

/** Registers requests that fail with `codigo` whenever `portao` says no; it is asked on every call. */
export const comPortao =
  (portao: () => boolean | Promise<boolean>, codigo: CodigoPublico): typeof defineHandler =>
  (pedido, schema, allowedFrom, handler) =>
    defineHandler(pedido, schema, allowedFrom, async (dados, kind) => {
      if (!(await portao())) throw new IpcError(codigo)
      return handler(dados, kind)
    })

/**
 * Listens to one message of the site preview. The page there is known by its id and not by its origin, which it
 * may share with the application page while developing.
 */
export function definePreviewListener<T extends object>(
  mensagem: keyof typeof PREVIEW_SEND,
  schema: Leitor<T>,
  isCurrentPreview: (senderId: number) => boolean,
  handler: (data: T) => void,
): void {
  ipcMain.on(PREVIEW_SEND[mensagem], (event, raw: unknown) => {
    if (!isCurrentPreview(event.sender.id)) return
    const dados = lerCarga(schema, raw)
    if (dados) handler(dados)
  })
}
