// What the programs of a site write, as short as the person needs it.
import { cortar } from '../../../shared/letras'

/** What tells an error in a program's output. The last one is from Windows in Portuguese. */
const DE_ERRO = /error[\]:]+ \S|not found|permission denied|not recognized|reconhecid/i

/** The line that best tells why a program ended; empty when none does. */
export function motivoDoFim(saida: string): string {
  const linhas = saida.split(/[\r\n]+/).filter(linha => !linha.startsWith('npm '))
  const motivo = linhas.findLast(linha => DE_ERRO.test(linha))?.trim() ?? ''
  // Windows writes accents in a code of its own.
  return cortar(motivo.replace('n\ufffdo \ufffd reconhecido', 'não é reconhecido'), 200)
}
