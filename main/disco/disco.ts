// The one way in which the application stores files. A store names its file and says how its content is read; order,
// whole writes and files that can't be read are taken care of here:
//
//   const nomes = new Arquivo(join(pasta, 'paginas.json'), json(lerNomes))
//   await nomes.ler()
//   await nomes.mudar(atuais => ({ ...atuais, [rel]: nome }))
import { resolve } from 'node:path'
import { gravacaoNaFila, naFila } from './fila'
import { lerInteiro, type Opcoes, porDeLado, substituir } from './substituir'

export { naFila, terminarGravacoes } from './fila'
export { insistir, lerInteiro, substituir } from './substituir'

export interface Formato<T> {
  /** Gets null when there is nothing to read, and then answers the defaults. Throws when the bytes make no sense. */
  ler(bytes: Uint8Array | null): T
  escrever(valor: T): string | Uint8Array
}

/** JSON whose parsed value, null when there is none, passes through `limpar`: files may hold anything. */
export const json = <T>(limpar: (lido: unknown) => T, { recuo = 2, fim = '' } = {}): Formato<T> => ({
  ler: bytes => limpar(bytes && JSON.parse(new TextDecoder().decode(bytes))),
  escrever: valor => JSON.stringify(valor, null, recuo) + fim,
})

/** Whether the last look at a file could make sense of it. What couldn't be read may still be all the person has. */
const legiveis = new Map<string, boolean>()

/** How long a write that is in no hurry waits for newer ones. */
const SEM_PRESSA_MS = 500

export class Arquivo<T> {
  readonly caminho: string

  constructor(
    caminho: string,
    private readonly formato: Formato<T>,
    private readonly opcoes: Opcoes = {},
  ) {
    this.caminho = resolve(caminho)
  }

  /** The content, or the defaults when the file is missing or makes no sense. Never fails. */
  ler(): Promise<T> {
    return naFila(this.caminho, () => this.examinar())
  }

  /** Replaces the content by the value as it is now. */
  async gravar(valor: T): Promise<void> {
    await this.enfileirar(valor, 0)
  }

  /** As `gravar`, for what changes many times a second: only the latest value of each half second is written. */
  async gravarSemPressa(valor: T): Promise<void> {
    await this.enfileirar(valor, SEM_PRESSA_MS)
  }

  /** Reads, changes and writes as one step, and answers the new content. */
  mudar(muda: (atual: T) => T): Promise<T> {
    return naFila(this.caminho, async () => {
      const novo = muda(await this.examinar())
      await this.escrever(this.formato.escrever(novo))
      return novo
    })
  }

  private enfileirar(valor: T, atraso: number): Promise<void> {
    const conteudo = this.formato.escrever(valor)
    return gravacaoNaFila(this.caminho, () => this.escrever(conteudo), atraso)
  }

  private async examinar(): Promise<T> {
    try {
      const valor = this.formato.ler(await lerInteiro(this.caminho))
      legiveis.set(this.caminho, true)
      return valor
    } catch {
      legiveis.set(this.caminho, false)
      return this.formato.ler(null)
    }
  }

  private async escrever(conteudo: string | Uint8Array): Promise<void> {
    if (!legiveis.has(this.caminho)) await this.examinar()
    if (!legiveis.get(this.caminho)) await porDeLado(this.caminho)
    legiveis.set(this.caminho, true)
    await substituir(this.caminho, conteudo, this.opcoes)
  }
}
