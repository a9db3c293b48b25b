// Where the person left the window and the divider of the chat column.
import { CHAT_MAX, CHAT_MIN, CHAT_PADRAO } from '../../../shared/larguraDoChat'
import { Arquivo, json } from '../../base/disco/disco'
import { Lembrado } from '../../base/disco/lembrado'

export interface Janela {
  largura: number
  altura: number
  /** Null lets the system place the window; negative on screens left of or above the primary one. */
  x: number | null
  y: number | null
  maximizada: boolean
}

export const JANELA_PADRAO = { largura: 1_440, altura: 900 }
export const JANELA_MIN = { largura: 1_024, altura: 680 }
export const JANELA_INICIAL: Janela = { ...JANELA_PADRAO, x: null, y: null, maximizada: false }

export const limitarChat = (v: unknown) =>
  Number.isFinite(v) ? Math.round(Math.min(Math.max(Number(v), CHAT_MIN), CHAT_MAX)) : CHAT_PADRAO

const inteiro = (v: unknown) => (Number.isFinite(v) ? Math.round(Number(v)) : null)

export function limparJanela(v: unknown): Janela {
  const { largura, altura, x, y, maximizada } = Object(v)
  return {
    largura: Math.max(inteiro(largura) ?? JANELA_PADRAO.largura, JANELA_MIN.largura),
    altura: Math.max(inteiro(altura) ?? JANELA_PADRAO.altura, JANELA_MIN.altura),
    x: inteiro(x),
    y: inteiro(y),
    maximizada: maximizada === true,
  }
}

interface Guardado {
  chatW: number
  janela: Janela
}

function limpar(lido: unknown): Guardado {
  const { chatW, janela } = Object(lido)
  return { chatW: limitarChat(chatW), janela: limparJanela(janela) }
}

export class LayoutStore {
  private readonly guardado: Lembrado<Guardado>

  constructor(file: string) {
    this.guardado = new Lembrado(limpar(null), new Arquivo(file, json(limpar), { privado: true }))
  }

  get chatW(): number {
    return this.guardado.atual.chatW
  }

  get janela(): Janela {
    return this.guardado.atual.janela
  }

  async load(): Promise<void> {
    await this.guardado.ler()
  }

  async set(chatW: number): Promise<number> {
    await this.guardado.mudar(atual => ({ ...atual, chatW: limitarChat(chatW) }))
    return this.chatW
  }

  /**
   * A window on the move reports dozens of rectangles a second, so they are stored without haste. If that fails nobody has
   * to know.
   */
  async setJanela(parte: Partial<Janela>): Promise<void> {
    await this.guardado
      .mudarSemPressa(atual => ({ ...atual, janela: limparJanela({ ...atual.janela, ...parte }) }))
      .catch(() => {})
  }
}
