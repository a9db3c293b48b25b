// What is done with the file of leads on a thread of its own.
import type { RecadoDoDisco } from '../../../shared/registros/aplicacao'
import { ouvirDisco } from '../../base/disco/recados'
import { atender } from '../../base/processos/trabalhador'
import { type Emenda, emendar } from './emendas'
import { abrirArquivo } from './formato'

/** So many leads take the main process a few milliseconds. */
const POR_PARTE = 1_000

/** Puts a text into memory that both threads see, so that nothing has to be copied. */
function partilhar(texto: string): Uint8Array<SharedArrayBuffer> {
  const bytes = new Uint8Array(new SharedArrayBuffer(Buffer.byteLength(texto)))
  Buffer.from(bytes.buffer).write(texto)
  return bytes
}

const servicos = {
  async ler(caminho: string) {
    const ilegiveis: Extract<RecadoDoDisco, { tipo: 'ilegivel' }>[] = []
    ouvirDisco(recado => recado.tipo === 'ilegivel' && ilegiveis.push(recado))
    const { arquivo, versao } = abrirArquivo(caminho)
    const leads = await arquivo.ler()
    const partes: Uint8Array<SharedArrayBuffer>[] = []
    for (let de = 0; de < leads.length; de += POR_PARTE)
      partes.push(partilhar(JSON.stringify(leads.slice(de, de + POR_PARTE))))
    return { partes, versao: versao(), ilegiveis }
  },

  /** Changes the file if it still has the version from which the change follows. Answers the new one, or null. */
  async mudar(caminho: string, conhecida: string, feitas: readonly Emenda[]): Promise<string | null> {
    const { arquivo, versao } = abrirArquivo(caminho)
    let segue = false
    await arquivo.trocar(atual => {
      segue = versao() === conhecida
      return segue ? emendar(atual, feitas) : atual
    })
    return segue ? versao() : null
  },
}
export type ArquivoNoFio = typeof servicos

atender(servicos)
