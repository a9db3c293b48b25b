// What the editor's column knows: the open page as its file has it, and what the person has chosen there. After each change,
// whoever made it, the page is read again and the chosen element found again.
import type { EnderecoDoNo, NoComEstilo, NoDoArquivo, SecaoDaArvore } from '../../shared/registros/editor'
import type { Resultado } from '../../shared/registros/resultado'
import { Observavel } from '../observavel'
import { mudar } from './fila'
import { reencontrar } from './reencontrar'
import type { Alvo } from './tipos'

interface Estado {
  /** Null until it has been read. */
  readonly arvore: readonly SecaoDaArvore[] | null
  readonly alvo: Alvo | null
  /** Grows with each choice of another element. One that only moved is still the same. */
  readonly escolha: number
  /** What only the main process knows of the chosen element; undefined until it has answered. */
  readonly detalhe: NoComEstilo | null | undefined
}

const NADA: Estado = { arvore: null, alvo: null, escolha: 0, detalhe: undefined }

/** Two rows with the same key are the same element. */
export const chaveDe = ({ secao, caminho }: EnderecoDoNo): string => `${secao}:${caminho.join('.')}`

const iguais = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b)

export class Coluna {
  readonly estado = new Observavel(NADA)
  readonly #projectId: string
  /** Answers may overtake each other: each counts its requests, and an older answer no longer says anything. */
  #leituras = 0
  #lida = 0
  #perguntas = 0

  constructor(projectId: string) {
    this.#projectId = projectId
  }

  /** `vez` is for what follows a change: by then the person may have chosen something else, which stays. */
  readonly escolher = (alvo: Alvo | null, vez = this.estado.valor.escolha): void => {
    const { alvo: antes, escolha } = this.estado.valor
    if (vez !== escolha) return
    const outro = !antes || !alvo || chaveDe(antes) !== chaveDe(alvo)
    this.#por(outro ? { alvo, escolha: escolha + 1, detalhe: undefined } : { alvo })
    void this.#perguntar()
  }

  /** To be called whenever the page's file may have changed. */
  async ler(): Promise<void> {
    const leitura = ++this.#leituras
    const arvore = await mivo.editor.arvore(this.#projectId).catch(() => [])
    if (leitura < this.#lida) return
    this.#lida = leitura
    const { arvore: antes, alvo } = this.estado.valor
    if (!iguais(arvore, antes))
      this.#por({ arvore, alvo: alvo && antes ? reencontrar(alvo, antes, arvore) : alvo })
    await this.#perguntar()
  }

  /** The person has gone to another page, or away. */
  esquecer(): void {
    this.#lida = ++this.#leituras
    this.#perguntas++
    this.#por({ ...NADA, escolha: this.estado.valor.escolha + 1 })
  }

  /** A refusal may come from a page that has changed meanwhile, so the page is read again after that, too. */
  readonly aplicar = async (pedido: () => Promise<Resultado>): Promise<boolean> => {
    const feito = await mudar(pedido)
    await this.ler()
    return feito
  }

  /** It's also how the preview learns what to mark. */
  async #perguntar(): Promise<void> {
    const pergunta = ++this.#perguntas
    const { alvo } = this.estado.valor
    if (!alvo) return
    const detalhe = await mivo.editor.no(this.#projectId, alvo.secao, alvo.caminho).catch(() => null)
    const { detalhe: antes } = this.estado.valor
    if (pergunta !== this.#perguntas || iguais(detalhe, antes)) return
    // Styles that are still the same stay the same record, or the fields would begin anew.
    const estilo = iguais(detalhe?.estilo, antes?.estilo) ? antes?.estilo : detalhe?.estilo
    this.#por({ detalhe: detalhe && { ...detalhe, estilo: estilo ?? {} } })
  }

  #por(novo: Partial<Estado>): void {
    this.estado.mudar({ ...this.estado.valor, ...novo })
  }
}

export function noDaArvore(arvore: readonly SecaoDaArvore[], onde: EnderecoDoNo): NoDoArquivo | undefined {
  const passos = onde.caminho.join()
  return arvore[onde.secao]?.nos.find(({ caminho }) => caminho.join() === passos)
}
