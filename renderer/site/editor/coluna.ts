// What the editor's column knows: the open page as its file has it, and what the person has chosen there. After each change,
// whoever made it, the page is read again and the chosen element found again.
import { reencontrar } from '../../../shared/reencontrar'
import type { EnderecoDoNo, NoComEstilo, NoDoArquivo, SecaoDaArvore } from '../../../shared/registros/editor'
import type { Resultado } from '../../../shared/registros/resultado'
import { avisar, SITE_MUDOU } from '../../base/avisos/avisos'
import { Observavel } from '../../base/observavel'

/** What the person has chosen; an empty path means the section itself. */
export interface Alvo extends EnderecoDoNo {
  /** The tag that was clicked in the site, to compare with the file's. Missing when it was chosen in the column. */
  tagVista?: string
}

type Arvore = readonly SecaoDaArvore[]

/** Some places are known only once the page has been read again. */
type Destino = EnderecoDoNo | ((depois: Arvore) => EnderecoDoNo | undefined)

/** A change of what stands at an address. It may tell what is chosen afterwards in its place. */
export type Pedido = (onde: EnderecoDoNo) => Promise<Resultado<{ para?: Destino }>>

interface Estado {
  /** Null until it has been read. */
  readonly arvore: Arvore | null
  readonly alvo: Alvo | null
  /** Grows with each choice of another element. One that only moved is still the same. */
  readonly escolha: number
  /** What only the main process knows of the chosen element; undefined until it has answered. */
  readonly detalhe: NoComEstilo | null | undefined
  /** What the chosen element says in the site while the person types there, until its file says so too. */
  readonly digitado: string | null
}

const NADA: Estado = { arvore: null, alvo: null, escolha: 0, detalhe: undefined, digitado: null }

/** Two rows with the same key are the same element. */
export const chaveDe = ({ secao, caminho }: EnderecoDoNo): string => `${secao}:${caminho.join('.')}`

const SUMIU = { ok: false, motivo: 'este elemento não está mais na página' } as const

/** Why a change wasn't made that the main process gave no reason for. */
const FALHAS = new Map([
  ['E_SCHEMA', 'não coube: o texto é longo demais. encurte e tente de novo'],
  ['E_NO_PROJECT', SITE_MUDOU],
])

const iguais = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b)

export class Coluna {
  readonly estado = new Observavel(NADA)
  readonly #projectId: string
  /** Answers may overtake each other: each counts its requests, and an older answer no longer says anything. */
  #leituras = 0
  #lida = 0
  #pergunta: Promise<NoComEstilo | null> | null = null
  /** Changes of the site leave one at a time, in the order in which the person made them. */
  #ultima: Promise<unknown> = Promise.resolve()
  /** All readings of the page that is open. */
  #desta = new WeakSet<Arvore>()
  /** Something was typed in the site since the page was read. */
  #porLer = false

  constructor(projectId: string) {
    this.#projectId = projectId
  }

  /** What follows a change gives the choice `desde` which it began: what the person has chosen since stays. */
  readonly escolher = (alvo: Alvo | null, desde = this.estado.valor.escolha): void => {
    const { alvo: antes, escolha } = this.estado.valor
    if (desde !== escolha) return
    const outro = !antes || !alvo || chaveDe(antes) !== chaveDe(alvo)
    this.#por(outro ? { alvo, escolha: escolha + 1, detalhe: undefined, digitado: null } : { alvo })
    void this.#perguntar()
  }

  /** To be called with each letter that is typed in the site; `onde` is null when no field here has the same text. */
  digitar(onde: EnderecoDoNo | null, digitado: string): void {
    const { alvo } = this.estado.valor
    this.#porLer = true
    if (onde && alvo && chaveDe(onde) === chaveDe(alvo)) this.#por({ digitado })
  }

  /** What was typed in the site isn't in its file. */
  recusarDigitado(): void {
    this.#por({ digitado: null })
  }

  /** To be called whenever the page's file may have changed. */
  async ler(): Promise<void> {
    const leitura = ++this.#leituras
    this.#porLer = false
    const arvore = await mivo.editor.arvore(this.#projectId).catch(() => [])
    if (leitura < this.#lida) return
    this.#lida = leitura
    const { arvore: antes, alvo } = this.estado.valor
    if (!iguais(arvore, antes)) {
      this.#desta.add(arvore)
      this.#por({ arvore, alvo: alvo && antes ? reencontrar(alvo, antes, arvore) : alvo })
    }
    await this.#perguntar()
  }

  /** The person has gone to another page. */
  esquecer(): void {
    this.#desta = new WeakSet()
    this.#lida = ++this.#leituras
    this.#pergunta = null
    this.#por({ ...NADA, escolha: this.estado.valor.escolha + 1 })
  }

  /**
   * Takes a step once all earlier changes are made: another change, or what would keep them from being made, such as
   * leaving the page.
   */
  naVez<T>(passo: () => Promise<T>): Promise<T> {
    const feito = this.#ultima.then(passo)
    this.#ultima = feito.catch(() => undefined)
    return feito
  }

  /**
   * Changes what stands at `onde` in the page as the person saw it, `vista`, and tells them when it wasn't changed. Answers
   * whether it was, once the page has been read again.
   */
  async aplicar(vista: Arvore, onde: EnderecoDoNo, pedido: Pedido): Promise<boolean> {
    const { escolha } = this.estado.valor
    const feito = await this.naVez(() => this.#mudar(vista, onde, pedido, escolha)).catch((erro: Error) => ({
      ok: false as const,
      motivo: FALHAS.get(erro.message),
    }))
    if (!feito.ok) avisar(feito.motivo || 'não deu', 'erro')
    return feito.ok
  }

  /**
   * Whatever stood at `onde` may have moved by now, with an earlier change or by the agent, and `pedido` gets its new place.
   * What is gone isn't changed, nor what stands there instead.
   */
  async #mudar(vista: Arvore, onde: EnderecoDoNo, pedido: Pedido, escolha: number) {
    if (this.#porLer) await this.ler()
    const { arvore } = this.estado.valor
    if (!arvore || !this.#desta.has(vista)) return SUMIU
    const agora = vista === arvore ? onde : reencontrar(onde, vista, arvore)
    if (!agora) return SUMIU
    // Also after a refusal: it may come from a page that has changed meanwhile.
    const feito = await pedido(agora).finally(() => this.ler())
    // What changed places with one just like it isn't found by reading the page.
    const { arvore: depois, alvo, escolha: atual } = this.estado.valor
    const destino = feito.ok ? feito.para : undefined
    const para = typeof destino === 'function' ? destino(depois ?? []) : destino
    if (para && alvo && atual === escolha && chaveDe(alvo) === chaveDe(agora)) {
      this.#por({ alvo: para })
      await this.#perguntar()
    }
    return feito
  }

  /**
   * Asks for what only the main process knows of the chosen element, which is also how the preview learns what to mark.
   * Ends when the latest question has been answered.
   */
  async #perguntar(): Promise<void> {
    const { secao, caminho } = this.estado.valor.alvo ?? { secao: null, caminho: [] }
    this.#pergunta = mivo.editor.no(this.#projectId, secao, caminho).catch(() => null)
    let pergunta: Promise<NoComEstilo | null> | null
    let detalhe: NoComEstilo | null
    do detalhe = await (pergunta = this.#pergunta)
    while (pergunta !== this.#pergunta)
    if (pergunta !== null && !iguais(detalhe, this.estado.valor.detalhe)) this.#por({ detalhe })
  }

  #por(novo: Partial<Estado>): void {
    const antes = this.estado.valor
    const agora = { ...antes, ...novo }
    const mudou = noEscolhido(antes)?.texto !== noEscolhido(agora)?.texto
    this.estado.mudar(mudou ? { ...agora, digitado: null } : agora)
  }
}

/** The chosen element, as its file has it. Only the main process knows what lies very deep in a page. */
export const noEscolhido = ({ arvore, alvo, detalhe }: Estado): NoDoArquivo | undefined =>
  (arvore && alvo && noDaArvore(arvore, alvo)) ?? detalhe?.no

export function noDaArvore(arvore: readonly SecaoDaArvore[], onde: EnderecoDoNo): NoDoArquivo | undefined {
  const passos = onde.caminho.join()
  return arvore[onde.secao]?.nos.find(({ caminho }) => caminho.join() === passos)
}
