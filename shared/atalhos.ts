/** The application's keys, with Ctrl or Cmd held. */
const ATALHOS = ['n', ',', '=', '+', '-', '0'] as const

export const atalhoDe = (tecla: string) => ATALHOS.find(atalho => atalho === tecla.toLowerCase())
