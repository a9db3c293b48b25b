/** What the messenger's page shows. */
export interface Conversa {
  estado: 'sem-sessao' | 'numero-invalido' | 'sem-rede' | 'pronto' | 'carregando'
  /** Shown to the person when the conversation gets no further than this. */
  detalhe: string
  /** Whether the person's account is connected; missing while nothing tells. */
  conectado?: boolean
  /** Messages that the person has written in the open conversation, and those of them that are the asked one and have left. */
  escritas: number
  enviadas: number
  /** Whether the asked message, and nothing else, is in its box. */
  naCaixa: boolean
  temBotao: boolean
  /** Whether there is anything in a message box, whoever has written it. */
  temRascunho: boolean
}
