/** How much the preview's script reports at most. It cuts what is longer; the main process refuses it. */
export const LIMITES = {
  tag: 64,
  id: 128,
  classe: 64,
  classes: 32,
  cssPath: 512,
  html: 8_192,
  /** Letters of a text that is written in the preview itself. */
  texto: 4_000,
  /** Steps from a section down to an element. */
  passos: 12,
  indice: 500,
} as const

/** For a text over that limit. All of it stays where it was typed. */
export const TEXTO_LONGO =
  'este texto passa de 4.000 letras e não foi salvo. encurte, divida em dois parágrafos ou peça a mudança no chat'

/** The largest file that the person can send into a site, in bytes. */
export const MAX_ENVIO = 14_000_000

/** What a single picture of a site may weigh, in bytes. */
export const LIMITE_DA_IMAGEM = 400 * 1_024

/** How many of the collected references go along with one request: the first ones by name. */
export const MAX_REFERENCIAS = 12

/**
 * The template of messages to leads: letters of its name, number of variations, letters of each variation.
 */
export const MOLDE = { nome: 120, variacoes: 5, texto: 700 } as const

/** The longest message that a chat with a lead can be opened with. */
export const MAX_MENSAGEM = 1_000

/** How many leads one campaign writes to, and for how many Claude writes messages in one go. */
export const MAX_CAMPANHA = 200

/** Messages that campaigns send on the first day, how many more on each later one, and the most in a day. */
export const TETO_DO_DIA = { inicial: 20, passo: 20, maximo: 200 } as const

/** Seconds between two messages of a campaign, at least. */
export const MENOR_INTERVALO = 45

/** The hours in which a campaign writes to people, without the last. */
export const HORARIO = { inicio: 9, fim: 19 } as const

/** How many of the public skills that are found one page shows. */
export const SKILLS_POR_PAGINA = 30
