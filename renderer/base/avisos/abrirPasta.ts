import { avisar } from './avisos'

/** For a request that opens a folder in the system's file manager: says so when it didn't. */
export async function abrirPasta(pedido: Promise<{ ok: boolean }>): Promise<void> {
  const { ok } = await pedido.catch(() => ({ ok: false }))
  if (!ok) avisar('não deu para abrir a pasta', 'erro')
}
