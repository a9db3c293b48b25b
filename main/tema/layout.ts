// Where the person left the window and the divider of the chat column.
import { CHAT_MAX, CHAT_MIN, CHAT_PADRAO } from '../../shared/larguraDoChat'
import { Arquivo, json } from '../disco/disco'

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
  private readonly arquivo: Arquivo<Guardado>
  private atual = limpar(null)

  constructor(file: string) {
    this.arquivo = new Arquivo(file, json(limpar), { privado: true })
  }

  get chatW(): number {
    return this.atual.chatW
  }

  get janela(): Janela {
    return this.atual.janela
  }

  async load(): Promise<void> {
    this.atual = await this.arquivo.ler()
  }

  async set(chatW: number): Promise<number> {
    this.atual = { ...this.atual, chatW: limitarChat(chatW) }
    await this.arquivo.gravar(this.atual)
    return this.atual.chatW
  }

  /** A window on the move reports dozens of rectangles a second. Where it ends is no reason to bother anybody. */
  async setJanela(parte: Partial<Janela>): Promise<void> {
    this.atual = { ...this.atual, janela: limparJanela({ ...this.atual.janela, ...parte }) }
    await this.arquivo.gravarSemPressa(this.atual).catch(() => {})
  }
}
