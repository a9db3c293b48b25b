/** How much the preview's script reports at most. It cuts what is longer; the main process refuses it. */
export const LIMITES = {
  tag: 64,
  id: 128,
  classe: 64,
  classes: 32,
  cssPath: 512,
  html: 8_192,
  /** Of a text that is written in the preview itself. */
  texto: 4_000,
  /** From a section down to an element. */
  passos: 12,
  indice: 500,
} as const

/** Of a file that the person sends into a site, in bytes. */
export const MAX_ENVIO = 14_000_000

/** Of the references that a person has collected, those that go along with one request: the first ones by name. */
export const MAX_REFERENCIAS = 12

/** Of the messages that leads are written: the template's name, how many variations it has, and the letters of each text. */
export const MOLDE = { nome: 120, variacoes: 5, texto: 700 } as const

/** Of the leads that one campaign writes to, and of those that Claude writes messages for in one go. */
export const MAX_CAMPANHA = 200

/** Messages on the first day that there is a campaign, how many more on each later one, and the most of all. */
export const TETO_DO_DIA = { inicial: 20, passo: 20, maximo: 200 } as const

/** Seconds between two messages of a campaign, at least. */
export const MENOR_INTERVALO = 45

/** The hours in which a campaign writes to people, without the last. */
export const HORARIO = { inicio: 9, fim: 19 } as const

/** Of the public skills that are found, those that one page shows. */
export const SKILLS_POR_PAGINA = 30
