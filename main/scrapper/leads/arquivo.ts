// The file with the base of leads, for `Lembrado`, which keeps them in memory. With 50,000 it has 35 MB: whatever would take a
// while with so much is done on a thread of its own.
import { setImmediate as darVez } from 'node:timers/promises'
import type { Lead } from '../../../shared/registros/scrapper'
import { type Arquivo, type Mudanca, naFila } from '../../base/disco/disco'
import { contarIlegivel, contarSeCheio, semEspaco } from '../../base/disco/recados'
import { programa } from '../../base/processos/raiz'
import { Trabalhador } from '../../base/processos/trabalhador'
import type { ArquivoNoFio } from './arquivoNoFio'
import { emendas } from './emendas'
import { abrirArquivo, SEM_ARQUIVO } from './formato'

/** Long enough for a person who goes through a list, as a thread has to start first. */
const REPOUSO_MS = 5_000

const fio = new Trabalhador<ArquivoNoFio>(programa('leads.js'), null, REPOUSO_MS)

export class ArquivoDeLeads {
  /** The version of the file that memory follows from. */
  private versao = SEM_ARQUIVO

  constructor(readonly caminho: string) {}

  ler(): Promise<Lead[]> {
    const noFio = async () => {
      const { partes, versao, ilegiveis } = await fio.chamar('ler', [this.caminho])
      for (const { guardado, copia } of ilegiveis) contarIlegivel(guardado, copia)
      const leads: Lead[] = []
      for (const parte of partes) {
        leads.push(...JSON.parse(Buffer.from(parte.buffer).toString()))
        await darVez()
      }
      this.versao = versao
      return leads
    }
    return naFila(this.caminho, noFio).catch(() => this.aqui(arquivo => arquivo.ler()))
  }

  async trocar(muda: Mudanca<Lead[]>, guardado: Lead[] = []): Promise<Lead[]> {
    const novo = muda(guardado)
    if (novo === guardado) return novo
    const mudar = fio.chamar('mudar', [this.caminho, this.versao, emendas(guardado, novo)])
    const versao = await mudar.catch(erro => {
      // There is no more room for the main process.
      contarSeCheio(erro)
      if (semEspaco(erro)) throw erro
      return null
    })
    if (versao === null) return this.aqui(arquivo => arquivo.trocar(muda, guardado))
    this.versao = versao
    return novo
  }

  /**
   * Holds everybody up, but knows what to do when another run of the application has written there, when the file is damaged or
   * gone, and when the thread has failed.
   */
  private async aqui(passo: (arquivo: Arquivo<Lead[]>) => Promise<Lead[]>): Promise<Lead[]> {
    const { arquivo, versao } = abrirArquivo(this.caminho)
    const leads = await passo(arquivo)
    this.versao = versao()
    return leads
  }
}
