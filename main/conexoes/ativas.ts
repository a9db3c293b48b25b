// The connectors that are switched on for every site of this machine.
import { emDados } from '../disco/dados'
import { Arquivo, json } from '../disco/disco'
import { distintos, ou, texto } from '../leitores'

const FORMATO = json(ou([], distintos(texto)))

export const listar = (): Promise<readonly string[]> => new Arquivo(emDados('conexoesAtivas'), FORMATO).ler()
