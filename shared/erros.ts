import type { CodigoPublico } from './registros/envelope'

/** The codes by name; the compiler keeps the table complete. */
export const IPC_ERROR: { readonly [C in CodigoPublico]: C } = {
  E_SENDER: 'E_SENDER',
  E_FRAME_GONE: 'E_FRAME_GONE',
  E_SUBFRAME: 'E_SUBFRAME',
  E_ORIGIN: 'E_ORIGIN',
  E_SCHEMA: 'E_SCHEMA',
  E_NO_PROJECT: 'E_NO_PROJECT',
  E_CONTAINMENT: 'E_CONTAINMENT',
  E_SEM_CLAUDE: 'E_SEM_CLAUDE',
  E_PROGRAMAS: 'E_PROGRAMAS',
  E_FEATURE: 'E_FEATURE',
  E_INTERNAL: 'E_INTERNAL',
}

/** The only error that crosses to the page: its message is the code and nothing else. */
export class IpcError extends Error {
  override readonly name = 'IpcError'
  readonly code: CodigoPublico

  constructor(code: CodigoPublico) {
    super(code)
    this.code = code
  }
}
