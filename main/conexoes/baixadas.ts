// The servers that the person added to this machine from the public registry.
import type { McpBaixado } from '../../shared/registros/conexoes'
import { emDados } from '../disco/dados'
import { Arquivo, json } from '../disco/disco'

const FORMATO = json<McpBaixado[]>(lido =>
  Array.isArray(lido) ? lido.filter(baixada => typeof baixada?.id === 'string' && baixada.nome) : [],
)

export const listarBaixadas = (): Promise<readonly McpBaixado[]> =>
  new Arquivo(emDados('conexoesBaixadas'), FORMATO).ler()
