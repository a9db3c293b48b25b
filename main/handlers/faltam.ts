/**
 * The requests that nobody answers yet: they fail with "E_INTERNAL". Whoever builds a handler takes its request off
 * this list; the compiler wants each request either here or built, and never both.
 */
export type Falta =
  | 'TRESD_PRATELEIRAS'
  | 'TRESD_BUSCAR'
  | 'TRESD_ABRIR'
  | 'TRESD_VER_ABERTO'
  | 'TRESD_BAIXAR'
  | 'TRESD_BAIXAR_ABERTO'
  | 'TRESD_BAIXADOS'
