import { recusa } from '../../../shared/registros/resultado'
import { avisar } from '../../base/avisos/avisos'

/** Opens a lead's site, or the chat with it, outside the application. A `texto` waits there to be sent. */
export async function abrirLead(id: string, alvo: 'site' | 'whatsapp', texto?: string): Promise<void> {
  const aberto = await mivo.scrapper.abrir(id, alvo, texto).catch(() => recusa('não deu para abrir'))
  if (!aberto.ok && aberto.motivo) avisar(aberto.motivo, 'erro')
}
