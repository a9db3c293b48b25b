// The one way in which the application stores files. A store names its file and says how its content is read; order,
// whole writes, other runs of the application and files that can't be read are taken care of here:
//
//   const nomes = new Arquivo(join(pasta, 'paginas.json'), json(lerNomes))
//   await nomes.ler()
//   await nomes.mudar(atuais => ({ ...atuais, [rel]: nome }))
//
// What is asked for all the time is kept in memory as well: `Lembrado`.
import { resolve } from 'node:path'
import { copiaDe, lerInteiro, type Opcoes, porDeLado, substituir } from './arquivoInteiro'
import { naFila } from './fila'
import { estaPreso } from './insistir'
import { mesclar } from './mesclar'
import { contarIlegivel } from './recados'
import { trancado } from './tranca'

export { criarArquivo, lerInteiro, substituir } from './arquivoInteiro'
export { naFila, terminarGravacoes } from './fila'
export { apagarTudo, insistir, mover, poucaPaciencia } from './insistir'

/** What a file holds, and how it is written with something else in that one's place. */
export interface Lido<T> {
  valor: T
  escrever(novo: T): string | Uint8Array
}

export interface Formato<T> {
  /** Gets null when there is nothing to read, and then answers the defaults. Throws when the bytes make no sense. */
  ler(bytes: Uint8Array | null): Lido<T>
}

const tipoDe = (valor: unknown) => (Array.isArray(valor) ? 'lista' : typeof valor)

/**
 * JSON whose parsed value, null when there is none, passes through `limpar`: files may hold anything. What `limpar` leaves out
 * stays in the file, so it has to read the same value the same way at any time. Entries of lists are known by their field `chave`.
 */
export const json = <T>(
  limpar: (lido: unknown) => T,
  { recuo = 2, fim = '', chave = 'id', embrulhar = (valor: T): unknown => valor } = {},
): Formato<T> => ({
  ler: bytes => {
    const cru: unknown = bytes && JSON.parse(new TextDecoder().decode(bytes))
    const valor = limpar(cru)
    // A list where a record should be is none that could be changed.
    if (cru !== null && tipoDe(cru) !== tipoDe(embrulhar(valor))) throw new Error('devia ser outra coisa')
    return {
      valor,
      escrever: novo =>
        JSON.stringify(mesclar(cru, embrulhar(valor), embrulhar(novo), chave), null, recuo) + fim,
    }
  },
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

interface Exame<T> extends Lido<T> {
  /** There is no file, or it makes sense. */
  legivel: boolean
  /** Its copy stands in for it. */
  copia: boolean
}

export class Arquivo<T> {
  readonly caminho: string
  /** Whether the latest look has found a file that makes sense, or one that another program held. */
  achado = true

  constructor(
    caminho: string,
    private readonly formato: Formato<T>,
    private readonly opcoes: Opcoes = {},
  ) {
    this.caminho = resolve(caminho)
  }

  /**
   * The content. Never fails: for a file that is missing, held or makes no sense `senao` stands in, or else its copy, or
   * else the defaults.
   */
  ler(senao?: T): Promise<T> {
    const passo = async () => {
      const { valor, legivel } = await this.examinar(senao)
      if (legivel || this.opcoes.copiaAnterior === undefined) return valor
      // Another run may be about to write a whole one.
      return trancado(this.caminho, async () => {
        const exame = await this.examinar(senao)
        if (!exame.legivel) await this.repor(exame, senao).catch(() => {})
        return exame.valor
      })
    }
    return naFila(this.caminho, () => passo().catch(() => senao ?? this.formato.ler(null).valor))
  }

  /** Reads, changes and writes as one step, and answers the new content. */
  mudar(muda: Mudanca<T>): Promise<T> {
    return naFila(this.caminho, () => this.trocar(muda))
  }

  /** `mudar` for a caller that is already in the file's queue. */
  trocar(muda: Mudanca<T>, senao?: T): Promise<T> {
    return trancado(this.caminho, async () => {
      const exame = await this.examinar(senao)
      const novo = muda(exame.valor)
      if (novo === exame.valor) return novo
      const conteudo = exame.escrever(novo)
      if (!exame.legivel) await this.afastar(exame, senao)
      await substituir(this.caminho, conteudo, this.opcoes)
      return novo
    })
  }

  /** Fails while another program holds the file: that says nothing of what is in it. */
  private async examinar(senao?: T): Promise<Exame<T>> {
    this.achado = true
    try {
      const bytes = await lerInteiro(this.caminho)
      const lido = this.formato.ler(bytes)
      this.achado = bytes !== null
      return { ...lido, valor: bytes ? lido.valor : (senao ?? lido.valor), legivel: true, copia: false }
    } catch (erro) {
      if (estaPreso(erro)) throw erro
      this.achado = false
    }
    const copia = this.opcoes.copiaAnterior ? await this.lerCopia() : null
    const { valor, escrever } = copia ?? this.formato.ler(null)
    return { valor: senao ?? valor, escrever, legivel: false, copia: copia !== null }
  }

  private async lerCopia(): Promise<Lido<T> | null> {
    try {
      const bytes = await lerInteiro(copiaDe(this.caminho))
      return bytes && this.formato.ler(bytes)
    } catch {
      return null
    }
  }

  private async repor(exame: Exame<T>, senao?: T): Promise<void> {
    await this.afastar(exame, senao)
    if (senao !== undefined) await substituir(this.caminho, exame.escrever(senao), this.opcoes)
  }

  /** A file that makes no sense to us may still be all the person has, so it stays, and its copy takes its place. */
  private async afastar({ copia }: Exame<T>, senao?: T): Promise<void> {
    const guardado = await porDeLado(this.caminho, copia)
    // With what is in memory nothing is lost, and what has no copy can be made again.
    if (guardado && senao === undefined && this.opcoes.copiaAnterior !== undefined)
      contarIlegivel(guardado, copia)
  }
}
