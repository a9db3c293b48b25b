// A public catalog that is brought onto this machine when the person asks for it, and searched here from then on. Two files hold
// it: the index, which a program on a thread of its own reads, searches and writes (`indiceLocal.ts`), and what is worth
// remembering of the download that it came from.

import { type Leitor, ou } from '../../../shared/leitores'
import type { Resultado } from '../../../shared/registros/resultado'
import { existe } from '../../base/disco/caminhos'
import { emDados, porPasta } from '../../base/disco/dados'
import { Arquivo, json } from '../../base/disco/disco'
import { programa } from '../../base/processos/raiz'
import { type Servicos, Trabalhador } from '../../base/processos/trabalhador'
import { emComum } from '../../base/processos/vagas'

type Lugar = Parameters<typeof emDados>[0]
type Download<Estado> = Resultado<{ estado: Estado }>

interface Partes<Estado> {
  /** The program on the thread, by its name in `scripts/build.mjs`. */
  programa: string
  indice: Lugar
  estado: Lugar
  lerEstado: Leitor<Estado>
}

export class CatalogoLocal<S extends Servicos, Estado> {
  private readonly juntos = emComum<Download<Estado>>()
  private readonly trabalhador = porPasta(
    () => new Trabalhador<S>(programa(this.partes.programa), emDados(this.partes.indice)),
  )

  constructor(private readonly partes: Partes<Estado>) {}

  /** Has the thread do something with the index. */
  pedir<N extends keyof S & string>(nome: N, ...args: Parameters<S[N]>): Promise<Awaited<ReturnType<S[N]>>> {
    return this.trabalhador().chamar(nome, args)
  }

  temIndice(): Promise<boolean> {
    return existe(emDados(this.partes.indice))
  }

  /** What the last download left; null as long as there is no index. */
  async estado(): Promise<Estado | null> {
    const [estado, temIndice] = await Promise.all([this.arquivo().ler(), this.temIndice()])
    return temIndice ? estado : null
  }

  /** `baixar` has the thread store a new index. Who asks while that is under way waits for the same end. */
  sincronizar(baixar: () => Promise<Download<Estado>>): Promise<Download<Estado>> {
    return this.juntos('', async () => {
      const feito = await baixar()
      if (feito.ok) await this.arquivo().mudar(() => feito.estado)
      return feito
    })
  }

  private arquivo(): Arquivo<Estado | null> {
    return new Arquivo(emDados(this.partes.estado), json(ou(null, this.partes.lerEstado)))
  }
}
