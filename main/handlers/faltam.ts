/**
 * The requests that nobody answers yet: they fail with "E_INTERNAL". Whoever builds a handler takes its request off
 * this list; the compiler wants each request either here or built, and never both.
 */
export type Falta =
  | 'SCRAPPER_ZAP_ESTADO'
  | 'SCRAPPER_ZAP_ABRIR'
  | 'SCRAPPER_ZAP_FECHAR'
  | 'SCRAPPER_ZAP_SAIR'
  | 'SCRAPPER_ZAP_ENVIAR_UM'
  | 'SCRAPPER_ZAP_INICIAR'
  | 'SCRAPPER_ZAP_PARAR'
  | 'TRESD_PRATELEIRAS'
  | 'TRESD_BUSCAR'
  | 'TRESD_ABRIR'
  | 'TRESD_BAIXAR'
  | 'TRESD_BAIXAR_ABERTO'
  | 'TRESD_BAIXADOS'
