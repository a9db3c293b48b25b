// What the file with the base of leads needs a thread of its own for.
import type { Lead } from '../../../shared/registros/scrapper'
import { ouvirDisco } from '../../base/disco/recados'
import { atender } from '../../base/processos/trabalhador'
import { abrirArquivo, refazer, type Trecho } from './arquivo'

/** The leads that were read and not yet fetched. */
let lidos: Lead[] = []

const servicos = {
  async ler(caminho: string) {
    const ilegiveis: { guardado: string; copia: boolean }[] = []
    ouvirDisco(recado => recado.tipo === 'ilegivel' && ilegiveis.push(recado))
    const { arquivo, versao } = abrirArquivo(caminho)
    lidos = await arquivo.ler()
    return { quantos: lidos.length, versao: versao(), ilegiveis }
  },

  /** As text, which crosses over in half the time. */
  lidos(de: number, ate: number): string {
    const texto = JSON.stringify(lidos.slice(de, ate))
    if (ate >= lidos.length) lidos = []
    return texto
  },

  /** Changes the file if it still has the content from which the change follows. Answers the new one, or null. */
  async mudar(caminho: string, conhecida: string, trechos: readonly Trecho[]): Promise<string | null> {
    const { arquivo, versao } = abrirArquivo(caminho)
    let aindaVale = false
    await arquivo.trocar(atual => {
      aindaVale = versao() === conhecida
      return aindaVale ? refazer(atual, trechos) : atual
    })
    return aindaVale ? versao() : null
  },
}
export type ArquivoNoFio = typeof servicos

atender(servicos)
