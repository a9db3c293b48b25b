// Limits and choices of the application settings, shared by the settings store, its payload schema and the page.

export const MAX_INSTRUCOES = 4_000
export const MAX_INSTRUCAO_CONTEXTO = 4_000
export const MAX_MODELO_PADRAO = 120

/** Zoom of the application window, in percent. */
export const ZOOM_MIN = 80
export const ZOOM_MAX = 160
export const ZOOM_PADRAO = 100

/** Browsers for outside links; the empty id is the system's default. */
export const NAVEGADORES = ['', 'chrome', 'edge', 'firefox', 'brave'] as const
export type Navegador = (typeof NAVEGADORES)[number]

/** What the person reads before a new site's first message, until they write something else there. */
export const INSTRUCAO_PADRAO = `A primeira mensagem deste projeto é de CONTEXTO, não de construção.

Conte o máximo que puder sobre o site: de quem é, o que o negócio faz, para quem fala, o tom que quer, o que já está decidido e o que evitar. Vale o que você souber — raso ajuda, detalhado ajuda muito mais.

O que você escrever aqui vira o CLAUDE.md deste site: a memória dele, lida antes de cada resposta e editável a qualquer momento.`
