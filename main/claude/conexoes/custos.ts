// What each connector adds to every round of the agent: the model reads the descriptions of all its tools each time. Measured
// whenever they are listed, in tokens.
import { ID_CURTO } from '../../../shared/esquemas/base'
import { lerContagem, mapaDe, ou } from '../../../shared/leitores'
import { emDados } from '../../base/disco/dados'
import { Arquivo, json } from '../../base/disco/disco'

type Custos = Record<string, number>

const FORMATO = json(ou<Custos>({}, mapaDe(ID_CURTO, lerContagem)))

const arquivo = () => new Arquivo(emDados('custosDeConexoes'), FORMATO)

/** By the ids of the connectors that have ever listed their tools. */
export const lerCustos = (): Promise<Custos> => arquivo().ler()

export const anotarCustos = (novos: Custos) =>
  arquivo().mudar(custos =>
    Object.entries(novos).every(([id, tokens]) => custos[id] === tokens) ? custos : { ...custos, ...novos },
  )

/** What the agent's program reckons with, so that a connector costs the same before its first use and after it. */
const LETRAS_POR_TOKEN = 2.62

/** What tools cost, as a server lists them. */
export function tokensDe(ferramentas: unknown): number {
  const lidas = Array.isArray(ferramentas) ? ferramentas.map(Object) : []
  const letras = lidas.map(
    ({ name, description, inputSchema }) => JSON.stringify({ name, description, inputSchema }).length,
  )
  return Math.round(letras.reduce((soma, n) => soma + n, 0) / LETRAS_POR_TOKEN)
}
