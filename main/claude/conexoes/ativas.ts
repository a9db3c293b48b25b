// The connectors that are switched on: for every site of this machine, or by a site's own file.
import { distintos, ou, texto } from '../../../shared/leitores'
import { emDados } from '../../base/disco/dados'
import { Arquivo, json } from '../../base/disco/disco'
import { readMcpJson } from './mcpJson'

const FORMATO = json(ou([], distintos(texto)))

const arquivo = () => new Arquivo(emDados('conexoesAtivas'), FORMATO, { copiaAnterior: true })

export const listar = (): Promise<string[]> => arquivo().ler()

/** Answers the new list. */
export const alternar = (id: string, on: boolean): Promise<string[]> =>
  arquivo().mudar(ids => [...ids.filter(outro => outro !== id), ...(on ? [id] : [])].sort())

/** Everything that is on in a site, whoever switched it on. */
export async function ligadasNoSite(realRoot: string): Promise<Set<string>> {
  const [daMaquina, { mcpServers }] = await Promise.all([listar(), readMcpJson(realRoot)])
  return new Set([...daMaquina, ...Object.keys(mcpServers)])
}
