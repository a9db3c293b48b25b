import { recusa } from '../../../shared/registros/resultado'
import { avisar } from '../../avisos/avisos'

/** Opens a lead's site, or the chat with it, outside the application. */
export async function abrirLead(id: string, alvo: 'site' | 'whatsapp'): Promise<void> {
  const aberto = await mivo.scrapper.abrir(id, alvo).catch(() => recusa('não deu para abrir'))
  if (!aberto.ok && aberto.motivo) avisar(aberto.motivo, 'erro')
}
