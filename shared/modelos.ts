export type ModeloId = 'claude-sonnet-5' | 'claude-opus-5' | 'claude-fable-5' | 'claude-haiku-4-5-20251001'

export interface Modelo {
  id: ModeloId
  nome: string
  nota: string
  /** Draws on an allowance that only Max plans have. */
  soMax?: true
}

/** The Claude models that a site can use, in the order in which they are offered. */
export const MODELOS: readonly Modelo[] = [
  { id: 'claude-sonnet-5', nome: 'Sonnet 5', nota: 'padrão. equilíbrio entre custo e capacidade' },
  { id: 'claude-opus-5', nome: 'Opus 5', nota: 'tarefa longa ou refatoração ampla. mais caro' },
  { id: 'claude-fable-5', nome: 'Fable 5', nota: 'escrita e narrativa. só em conta Max', soMax: true },
  { id: 'claude-haiku-4-5-20251001', nome: 'Haiku 4.5', nota: 'rápido e barato. mudança pequena' },
]

export const MODELO_PADRAO: ModeloId = 'claude-sonnet-5'

/** The context window, in tokens, of a model that doesn't tell its own. */
export const LIMITE_DE_CONTEXTO = 200_000

export const modeloValido = (id: unknown): id is ModeloId => MODELOS.some(modelo => modelo.id === id)

/** The model of every site without a choice of its own, from what the application settings say. */
export const modeloDaMaquina = (id: string): ModeloId => (modeloValido(id) ? id : MODELO_PADRAO)
