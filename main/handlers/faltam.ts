/**
 * The requests that nobody answers yet: they fail with "E_INTERNAL". Whoever builds a handler takes its request off
 * this list; the compiler wants each request either here or built, and never both.
 */
export type Falta =
  | 'SCRAPPER_HERO'
  | 'SCRAPPER_SCAN'
  | 'SCRAPPER_SCAN_LOTE'
  | 'SCRAPPER_SCAN_PARAR'
  | 'SCRAPPER_PROJETO'
  | 'SCRAPPER_ABORDAGEM'
  | 'SCRAPPER_ABORDAGEM_LOTE'
  | 'SCRAPPER_ABORDAGEM_PARAR'
  | 'SCRAPPER_ZAP_ESTADO'
  | 'SCRAPPER_ZAP_ABRIR'
  | 'SCRAPPER_ZAP_FECHAR'
  | 'SCRAPPER_ZAP_SAIR'
  | 'SCRAPPER_ZAP_ENVIAR_UM'
  | 'SCRAPPER_ZAP_INICIAR'
  | 'SCRAPPER_ZAP_PARAR'
  | 'SCRAPPER_MOLDE_LER'
  | 'SCRAPPER_MOLDE_GRAVAR'
  | 'TRESD_PRATELEIRAS'
  | 'TRESD_BUSCAR'
  | 'TRESD_ABRIR'
  | 'TRESD_BAIXAR'
  | 'TRESD_BAIXAR_ABERTO'
  | 'TRESD_BAIXADOS'
