// A folder at a host that is reached over FTP. What has to happen in order goes over one line. Where thousands of files are
// concerned there are a few more: for each file the host is asked several things in turn, and hosts may be far away.
import { mkdir, stat } from 'node:fs/promises'
import { isIP } from 'node:net'
import { dirname } from 'node:path'
import { Readable } from 'node:stream'
import { setTimeout as pausa } from 'node:timers/promises'
import { Client, type FileInfo, FTPError } from 'basic-ftp'
import { PASTA_PADRAO } from '../../../shared/hospedagem'
import type { AlvoDeEnvio } from '../../../shared/registros/hospedagem'

/** Connections at once: many hosts refuse a person more than a handful. */
const MAX_LINHAS = 4
/** Another connection is worth its login only for so many files: it takes some twenty answers, and a file up to five. */
const TAREFAS_POR_LINHA = 8

const SINAL_MS = 30_000

/** An endless list would otherwise fill the memory. This is one of some 60,000 names. */
const OPCOES = { maxListingBytes: 8 * 1_024 * 1_024 }

const PAUSAS_MS = [0, 2_000, 5_000, 10_000, 20_000]

/** Whether the host has said no, and goes on listening. With 421 it hangs up. */
const ehRecusa = (erro: unknown): erro is FTPError => erro instanceof FTPError && erro.code !== 421

/** Why the host doesn't move something: for its own sake, or for the place where it should go. */
type Recusa = FTPError & { naOrigem?: boolean }

/** For what the host may refuse: answers its refusal, or null when it was done. */
export const recusaDe = (pedido: Promise<unknown>): Promise<FTPError | null> =>
  pedido.then(
    () => null,
    erro => {
      if (ehRecusa(erro)) return erro
      throw erro
    },
  )

/**
 * What an empty file holds. When it ends as soon as a TLS connection has begun, Node closes that without a goodbye, and the
 * host takes it for one that was cut.
 */
const vazio = () =>
  new Readable({
    read() {
      setTimeout(() => this.push(null), 50)
    },
  })

/** The host's name alone: some hosts show it as "ftp://host/" for people to copy. */
export const nomeDoHost = ({ host = '' }: AlvoDeEnvio): string => host.trim().replace(/^\w+:\/\/|\/.*/g, '')

export const pastaDoAlvo = ({ remoteDir }: AlvoDeEnvio): string => remoteDir?.trim() || PASTA_PADRAO

interface Extra {
  linha: Client
  ligada: Promise<void>
  /** Whether the host has said no to it. Who goes on asking may be shut out altogether. */
  demais: boolean
}

export class PastaNoHost {
  readonly linha: Client
  /** Absolute as soon as it has been entered, so that no line needs to stay in any folder. */
  private pasta: string
  /** The same folder by its own path, where a link leads to it. */
  private semLinks = ''
  private comMlst = true
  private comMdtm = true
  private readonly extras: Extra[] = []
  /** Moves that the host was asked for, and hasn't answered yet. */
  private readonly semResposta = new Set<string>()

  constructor(
    private readonly alvo: AlvoDeEnvio,
    private readonly senha: string,
    private readonly esperaMs: number,
  ) {
    this.linha = new Client(esperaMs, OPCOES)
    this.pasta = pastaDoAlvo(alvo)
  }

  em(rel: string): string {
    return rel ? `${this.pasta.replace(/\/$/, '')}/${rel}` : this.pasta
  }

  async ligar(linha = this.linha): Promise<void> {
    const { port, user = '', kind } = this.alvo
    const nome = nomeDoHost(this.alvo)
    // Without a name, the client would connect to this machine.
    if (!nome) throw new Error('este destino não tem host')
    const secure = kind === 'ftps'
    try {
      await linha.access({
        host: nome,
        port: port ?? 21,
        user,
        password: this.senha,
        secure,
        // A server that many sites share shows the certificate of the one it is asked for.
        secureOptions: isIP(nome) ? {} : { servername: nome },
      })
      // Routers forget a line on which nothing is said while a large film goes up beside it.
      linha.ftp.socket.setKeepAlive(true, SINAL_MS)
    } catch (erro) {
      if (!secure || linha.ftp.hasTLS || !ehRecusa(erro)) throw erro
      throw new Error(
        `este host não aceita FTPS. para usar FTP simples, desligue FTPS em “mudar”, no destino (${erro.message})`,
      )
    }
  }

  /** False when there is no such folder yet. */
  async entrar(): Promise<boolean> {
    if (await recusaDe(this.linha.cd(this.pasta))) return false
    await this.lembrar()
    return true
  }

  /** The folder in which the login begins, which may be above the site's, and what lies in it. */
  async conta(): Promise<{ pasta: string; la: FileInfo[] }> {
    return { pasta: await this.linha.pwd(), la: await this.linha.list() }
  }

  async criar(): Promise<void> {
    await this.linha.ensureDir(this.pasta)
    await this.lembrar()
  }

  private async lembrar(): Promise<void> {
    this.pasta = await this.linha.pwd()
    this.semLinks = await this.aqui(this.linha)
  }

  /** The folder that a line has entered, whatever links led there. Some servers tell that only with MLST. */
  private async aqui(linha: Client): Promise<string> {
    if (this.comMlst) {
      const { message } = await linha.sendIgnoringError('MLST')
      const [, pasta] = /^ \S+ (\/.*)$/m.exec(message) ?? []
      if (pasta) return pasta
      this.comMlst = false
    }
    return linha.pwd()
  }

  /** Lists a folder by entering it: in a folder's name, some servers take "[" or a blank for something else. */
  async listar(rel = '', linha = this.linha): Promise<FileInfo[]> {
    await linha.cd(this.em(rel))
    return linha.list()
  }

  /** Null where there is no such folder, or a link to one elsewhere. */
  async listarPropria(rel: string, linha: Client): Promise<FileInfo[] | null> {
    if (await recusaDe(linha.cd(this.em(rel)))) return null
    const semLinks = `${this.semLinks.replace(/\/$/, '')}/${rel}`
    if (rel && (await this.aqui(linha)).toLowerCase() !== semLinks.toLowerCase()) return null
    const lista = linha.list()
    return (await recusaDe(lista)) ? [] : lista
  }

  /** The links in the folder that a line has entered: only this kind of list tells them from folders, if any does. */
  async linksAqui(linha: Client): Promise<string[]> {
    const { availableListCommands } = linha
    linha.availableListCommands = ['LIST']
    const lista = await linha.list().catch(erro => {
      if (linha.closed) throw erro
      return []
    })
    linha.availableListCommands = availableListCommands
    return lista.filter(um => um.isSymbolicLink).map(({ name }) => name)
  }

  /** Whether "Foto.jpg" is "foto.jpg" to this host, which has the folder `pasta`. */
  async ignoraCaixa(pasta: string): Promise<boolean> {
    return !(await recusaDe(this.linha.cd(this.em(pasta.toUpperCase()))))
  }

  /** Nothing where there is no such folder, or the host doesn't show what it holds. */
  async listarSePuder(rel: string, linha?: Client): Promise<FileInfo[]> {
    const lista = this.listar(rel, linha)
    return (await recusaDe(lista)) ? [] : lista
  }

  async nomes(rel?: string): Promise<Set<string>> {
    return new Set((await this.listar(rel)).map(({ name }) => name))
  }

  async enviar(arquivo: string, rel: string, linha: Client): Promise<void> {
    const { size } = await stat(arquivo)
    await linha.uploadFrom(size || !linha.ftp.hasTLS ? arquivo : vazio(), this.em(rel))
  }

  async buscar(rel: string, arquivo: string, linha: Client): Promise<void> {
    await mkdir(dirname(arquivo), { recursive: true })
    await linha.downloadTo(arquivo, this.em(rel))
  }

  /** A file's size, also when the host doesn't list it; undefined when there is none. */
  tamanho(rel: string, linha: Client): Promise<number | undefined> {
    return linha.size(this.em(rel)).catch(erro => {
      if (ehRecusa(erro)) return undefined
      throw erro
    })
  }

  /** When a file was changed last, by the host's clock; undefined where it doesn't tell. */
  async hora(rel: string, linha: Client): Promise<number | undefined> {
    if (!this.comMdtm) return undefined
    try {
      return (await linha.lastMod(this.em(rel))).getTime() || undefined
    } catch (erro) {
      if (!ehRecusa(erro)) throw erro
      // With 550 it may know nothing of this file alone.
      this.comMdtm = erro.code === 550
    }
  }

  /**
   * Answers null, or why the host refuses. When the line is cut meanwhile, whoever asks again over another one is told
   * whether it was done; without a line of its own, this does so itself.
   */
  async mover(de: string, para: string, linha?: Client): Promise<Recusa | null> {
    if (!linha) return this.ateOFim(() => this.mover(de, para, this.linha))
    const mudanca = `${de}\n${para}`
    const falta = await recusaDe(linha.send(`RNFR ${this.em(de)}`))
    // What isn't there any more was moved, and only the answer got lost.
    if (falta) return this.semResposta.delete(mudanca) ? null : Object.assign(falta, { naOrigem: true })
    this.semResposta.add(mudanca)
    const recusa = await recusaDe(linha.send(`RNTO ${this.em(para)}`))
    this.semResposta.delete(mudanca)
    return recusa
  }

  /** Whether the host has deleted it. */
  async tentar(comando: 'DELE' | 'RMD', rel: string, linha = this.linha): Promise<boolean> {
    return !(await recusaDe(linha.send(`${comando} ${this.em(rel)}`)))
  }

  /** One of the lines beside the first. It stays for what comes next, and is replaced once it is lost. */
  private extra(qual: number): Extra {
    const atual = this.extras[qual]
    if (atual && (atual.demais || !atual.linha.closed)) return atual
    const linha = new Client(this.esperaMs, OPCOES)
    const nova: Extra = { linha, ligada: this.ligar(linha), demais: false }
    nova.ligada.catch(erro => {
      nova.demais = erro instanceof FTPError
    })
    this.extras[qual] = nova
    return nova
  }

  /**
   * Takes the step for each thing, in no certain order, over several lines. What was being done over a lost line, another
   * one does again. Fails when the first line is lost, or the host refuses something; all lines are closed then.
   */
  async comCada<T>(
    coisas: readonly T[],
    passo: (coisa: T, linha: Client) => Promise<unknown>,
  ): Promise<void> {
    const fila = [...coisas]
    let faltam = coisas.length
    let falha: unknown
    const trabalhar = async (linha: Client) => {
      while (fila.length) {
        const coisa = fila.shift()!
        try {
          await passo(coisa, linha)
          faltam--
        } catch (erro) {
          fila.push(coisa)
          linha.close()
          // Any other line may be lost, or get to hear that it is one too many.
          if (linha === this.linha || (ehRecusa(erro) && erro.code >= 500)) {
            falha ??= erro
            this.fechar()
          }
          return
        }
      }
    }
    // Nobody waits for these lines to connect, and a host that doesn't want them is no trouble.
    const ajudas: Promise<void>[] = []
    for (let i = 0; i < Math.min(MAX_LINHAS - 1, Math.floor(coisas.length / TAREFAS_POR_LINHA)); i++) {
      const { linha, ligada } = this.extra(i)
      ligada.then(
        () => ajudas.push(trabalhar(linha)),
        () => {},
      )
    }
    // The first line also does what lost ones have left undone.
    do {
      await trabalhar(this.linha)
      await Promise.all(ajudas)
    } while (faltam && !falha)
    if (falha) throw falha
  }

  /**
   * The same for what mustn't be left half done: what lost lines have left goes on over new ones. After the first refusal,
   * which is answered, no other step begins.
   */
  async comCadaAteOFim<T>(
    coisas: readonly T[],
    passo: (coisa: T, linha: Client) => Promise<FTPError | null>,
  ): Promise<FTPError | null> {
    const faltam = new Set(coisas)
    const comecadas = new Set<T>()
    let recusa: FTPError | null = null
    const seguir = async (coisa: T, linha: Client) => {
      if (recusa && !comecadas.has(coisa)) return
      comecadas.add(coisa)
      const sua = await passo(coisa, linha)
      faltam.delete(coisa)
      recusa ??= sua
    }
    await this.ateOFim(() => this.comCada([...faltam], seguir))
    return recusa
  }

  /**
   * For what mustn't be left half done: when the line is cut, the step begins again over a new one. It ends with a refusal, or
   * when the host can't be reached any more.
   */
  async ateOFim<T>(passo: () => Promise<T>): Promise<T> {
    for (let vez = 0; ; vez++) {
      let ligado = !this.linha.closed
      try {
        if (!ligado) await this.ligar()
        ligado = true
        return await passo()
      } catch (erro) {
        const espera = PAUSAS_MS[vez]
        if ((ligado && ehRecusa(erro)) || espera === undefined) throw erro
        this.linha.close()
        await pausa(espera)
      }
    }
  }

  fechar(): void {
    for (const linha of [this.linha, ...this.extras.map(({ linha }) => linha)]) linha.close()
  }
}
