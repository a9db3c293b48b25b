/** What the messenger's page shows. */
export interface Conversa {
  /**
   * "carregando": the page is at work on the conversation. "fechada": it isn't, and none with the message in its
   * box is there.
   */
  estado: 'restrita' | 'sem-sessao' | 'numero-invalido' | 'sem-rede' | 'pronto' | 'carregando' | 'fechada'
  /** Shown to the person when the conversation gets no further than this. */
  detalhe: string
  /** Whether the person's account is connected; missing while nothing tells. */
  conectado?: boolean
  /**
   * Messages that the person has written in the open conversation; those that are the asked one; and those of
   * these that have left.
   */
  escritas: number
  iguais: number
  enviadas: number
  /** Whether the asked message, and nothing else, is in its box. */
  naCaixa: boolean
  temBotao: boolean
  /** Whether there is anything in a message box, whoever has written it. */
  temRascunho: boolean
}
