import type { ProjectSummary } from '../../../shared/registros/sites'
import { avisar, SITE_MUDOU } from '../../base/avisos/avisos'
import { porSite } from '../../base/observavel'

/** How many characters of the output are kept. */
const MAXIMO = 60_000

const RECUSAS = new Map([
  ['E_SCHEMA', 'o comando não rodou: é longo demais, e cabem 2.000 caracteres'],
  ['E_NO_PROJECT', `o comando não rodou: ${SITE_MUDOU}`],
])
const RECUSA = 'o comando não rodou. se há nele uma senha ou chave guardada no Mivo, tire-a e tente de novo'

/**
 * A site's terminal. A command waits for approval and then runs for a while, so the output is kept here: who goes elsewhere
 * finds it on coming back.
 */
export const terminalDe = porSite({ rodando: false, saida: '' })

/** Answers whether the command was taken: a refused one goes back into the field. */
export async function rodar({ id, name }: ProjectSummary, comando: string): Promise<boolean> {
  const terminal = terminalDe(id)
  const imprimir = (texto: string, rodando: boolean) =>
    terminal.mudar({ rodando, saida: (terminal.valor.saida + texto).slice(-MAXIMO) })

  imprimir(`${terminal.valor.saida && '\n\n'}> ${comando}`, true)
  try {
    const { ok, saida } = await mivo.terminal.rodar(id, comando)
    imprimir(`\n${saida}`.trimEnd(), false)
    const cancelado = !ok && saida === 'cancelado'
    if (!terminal.ouvido && !cancelado) avisar(`o comando terminou. a saída está nas ferramentas de ${name}`)
    return true
  } catch (erro) {
    imprimir(`\n${RECUSAS.get((erro as Error).message) ?? RECUSA}`, false)
    return false
  }
}
