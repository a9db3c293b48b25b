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
