// Templates on their way to this machine.
import { pl } from '../../../shared/formatos'
import type { TemplateDeSite } from '../../../shared/registros/templates'
import { semClaude } from '../../aplicativo/estado'
import { avisar } from '../../base/avisos/avisos'
import { Observavel } from '../../base/observavel'
import { nomeDe } from './autores'
import { lerTemplates } from './estado'
import { MOTORES } from './textos'

/** The ids of templates that are being downloaded. */
export const baixando = new Observavel<readonly string[]>([])

/**
 * Downloads one template and tells the person how it went. Failures end in a notice, so callers
 * needn't catch them.
 */
export async function baixarTemplate(template: TemplateDeSite): Promise<void> {
  const { id } = template
  // A second click during the download does nothing.
  if (baixando.valor.includes(id)) return
  if (semClaude()) return avisar('conecte o Claude para baixar um modelo', 'erro')
  baixando.mudar([...baixando.valor, id])
  try {
    const feito = await mivo.mercado.baixarModelo(id)
    if (!feito.ok) return avisar(`"${nomeDe(template)}": ${feito.motivo || 'não deu para baixar'}`, 'erro')
    const { arquivos, motor, pulados } = feito
    const grandes = pulados['grande-demais'] ?? 0
    // Read before the finally block takes the id out of baixando, so the template already counts
    // as downloaded when it stops counting as on its way.
    await lerTemplates()
    // The engine found in the files may differ from the listed one; then the notice names it.
    const surpresa = motor === template.motor ? '' : `. pelos arquivos, ${MOTORES[motor].nome}`
    const fora = grandes
      ? `. ${pl(grandes, 'arquivo de mais de 12 MB ficou', 'arquivos de mais de 12 MB ficaram')} de fora`
      : ''
    avisar(`"${nomeDe(template)}" baixado — ${pl(arquivos, 'arquivo', 'arquivos')}${surpresa}${fora}`)
  } catch {
    avisar(`"${nomeDe(template)}": não deu para baixar`, 'erro')
  } finally {
    // Filters the current list, so downloads begun in the meantime stay in it.
    baixando.mudar(baixando.valor.filter(outro => outro !== id))
  }
}
