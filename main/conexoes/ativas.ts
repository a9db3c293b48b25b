// The connectors that are switched on for every site of this machine.
import { Arquivo, json } from '../disco/disco'

const FORMATO = json<string[]>(lido =>
  Array.isArray(lido) ? lido.filter(id => typeof id === 'string' && id !== '') : [],
)

let arquivo: Arquivo<string[]> | undefined

/** Until start-up has said where the list lies, it is empty. */
export function usarArquivoDeAtivas(caminho: string): void {
  arquivo = new Arquivo(caminho, FORMATO)
}

export const listar = async (): Promise<readonly string[]> => (await arquivo?.ler()) ?? []
