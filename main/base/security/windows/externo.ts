// What leaves a page for the outside: addresses that open in the person's browser, and reports of what was refused.
import { shell } from 'electron'
import { isSafeExternalUrl } from './enderecos'

export interface BlockEvent {
  kind: 'blocked-window-open' | 'blocked-navigation' | 'blocked-external' | 'cert-error'
  detail: string
}

type BlockReporter = (evento: BlockEvent) => void

let reporter: BlockReporter = () => {}

export function setBlockReporter(novo: BlockReporter): void {
  reporter = novo
}

export const report: BlockReporter = evento => reporter(evento)

type Abridor = (url: string) => void

/** The system's own handler; a system without one is no fault of the page that asked. */
const ABRIDOR_PADRAO: Abridor = url => void shell.openExternal(url).catch(() => {})

let abridor = ABRIDOR_PADRAO

/** Opens outside addresses through `fn` from now on; without it, through the system's default handler. */
export function setExternalOpener(fn?: Abridor | null): void {
  abridor = fn ?? ABRIDOR_PADRAO
}

export function openExternalIfSafe(raw: string): boolean {
  if (isSafeExternalUrl(raw)) {
    abridor(raw)
    return true
  }
  const [, esquema] = /^([^:]+):/.exec(raw) ?? []
  report({ kind: 'blocked-external', detail: esquema ?? 'desconhecido' })
  return false
}
