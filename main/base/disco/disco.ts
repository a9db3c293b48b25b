// The one way in which the application stores files. A store names its file and says how its content is read; order,
// whole writes, other runs of the application and files that can't be read are taken care of here:
//
//   const nomes = new Arquivo(join(pasta, 'paginas.json'), json(lerNomes))
//   await nomes.ler()
//   await nomes.mudar(atuais => ({ ...atuais, [rel]: nome }))
//
// What is asked for all the time is kept in memory as well: `Lembrado`.
import { resolve } from 'node:path'
import { lerInteiro, type Opcoes, porDeLado, substituir } from './arquivoInteiro'
import { naFila } from './fila'
import { estaPreso } from './insistir'
import { trancado } from './tranca'

export { criarArquivo, lerInteiro, substituir } from './arquivoInteiro'
export { naFila, terminarGravacoes } from './fila'
export { apagarTudo, insistir, mover, poucaPaciencia } from './insistir'

export interface Formato<T> {
  /** Gets null when there is nothing to read, and then answers the defaults. Throws when the bytes make no sense. */
  ler(bytes: Uint8Array | null): T
  escrever(valor: T): string | Uint8Array
}

/** JSON whose parsed value, null when there is none, passes through `limpar`: files may hold anything. */
export const json = <T>(
  limpar: (lido: unknown) => T,
  { recuo = 2, fim = '', embrulhar = (valor: T): unknown => valor } = {},
): Formato<T> => ({
  ler: bytes => limpar(bytes && JSON.parse(new TextDecoder().decode(bytes))),
  escrever: valor => JSON.stringify(embrulhar(valor), null, recuo) + fim,
})

/**
 * As `naFila`, and no other run of the application is at the same file meanwhile: for a step that reads it
 * and writes what follows from that.
 */
export const naFilaDeTodos = <T>(arquivo: string, passo: () => Promise<T>): Promise<T> =>
  naFila(arquivo, () => trancado(arquivo, passo))

/**
 * Takes what is stored and answers what shall be. It may be asked more than once, so it changes nothing itself. When it
 * answers the very same value, nothing is written.
 */
export type Mudanca<T> = (atual: T) => T

export class Arquivo<T> {
  readonly caminho: string

  constructor(
    caminho: string,
    private readonly formato: Formato<T>,
    private readonly opcoes: Opcoes = {},
  ) {
    this.caminho = resolve(caminho)
  }

  /** The content. Never fails: `senao`, or else the defaults, stand in for a file that is missing, held or makes no sense. */
  ler(senao?: T): Promise<T> {
    return naFila(this.caminho, () =>
      this.examinar(senao).then(
        ({ valor }) => valor,
        () => this.nada(senao),
      ),
    )
  }

  /** Reads, changes and writes as one step, and answers the new content. */
  mudar(muda: Mudanca<T>): Promise<T> {
    return naFila(this.caminho, () => this.trocar(muda))
  }

  /** `mudar` for a caller that is already in the file's queue. */
  trocar(muda: Mudanca<T>, senao?: T): Promise<T> {
    return trancado(this.caminho, async () => {
      const { valor, legivel } = await this.examinar(senao)
      const novo = muda(valor)
      if (novo === valor) return novo
      const conteudo = this.formato.escrever(novo)
      // A file that makes no sense to us may still be all the person has.
      if (!legivel) await porDeLado(this.caminho)
      await substituir(this.caminho, conteudo, this.opcoes)
      return novo
    })
  }

  /** Fails while another program holds the file: that says nothing of what is in it. */
  private async examinar(senao?: T): Promise<{ valor: T; legivel: boolean }> {
    try {
      const bytes = await lerInteiro(this.caminho)
      return { valor: bytes ? this.formato.ler(bytes) : this.nada(senao), legivel: true }
    } catch (erro) {
      if (estaPreso(erro)) throw erro
      return { valor: this.nada(senao), legivel: false }
    }
  }

  private nada = (senao?: T): T => senao ?? this.formato.ler(null)
}
