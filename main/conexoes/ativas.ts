// The connectors that are switched on for every site of this machine.
import { emDados } from '../disco/dados'
import { Arquivo, json } from '../disco/disco'

const FORMATO = json<string[]>(lido =>
  Array.isArray(lido) ? lido.filter(id => typeof id === 'string' && id !== '') : [],
)

export const listar = (): Promise<readonly string[]> => new Arquivo(emDados('conexoesAtivas'), FORMATO).ler()
