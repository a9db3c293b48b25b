// What the programs of a site write, as short as the person needs it.
import { cortar } from '../leitores'

/** The last one is from Windows in Portuguese, whose accents arrive in a code of their own. */
const DE_ERRO = /error[\]:]+ \S|not found|permission denied|not recognized|reconhecid/i

/** The line that best tells why a program ended; empty when none does. */
export function motivoDoFim(saida: string): string {
  const linhas = saida.split(/[\r\n]+/).filter(linha => !linha.startsWith('npm '))
  return cortar(linhas.findLast(linha => DE_ERRO.test(linha))?.trim() ?? '', 200)
}
