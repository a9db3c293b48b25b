// How many of the month's free requests to Google have been spent. Google tells nobody, so they are counted here.

import { lerContagem, mapa, texto } from '../../../../shared/leitores'
import type { CotaDoMes } from '../../../../shared/registros/scrapper'
import { emDados, porPasta } from '../../../base/disco/dados'
import { Arquivo, json } from '../../../base/disco/disco'
import { Lembrado } from '../../../base/disco/lembrado'

const COTA_MENSAL = 1_000

/** In universal time, as "2026-03". */
const mesDeHoje = () => new Date().toISOString().slice(0, 7)

function limpar(lido: unknown): CotaDoMes {
  const { mes, usadas } = mapa(lido) ?? {}
  return { mes: texto(mes) ?? '', usadas: lerContagem(usadas), limite: COTA_MENSAL }
}

/** The stored count, or none when it is last month's. */
function deHoje(cota: CotaDoMes): CotaDoMes {
  const mes = mesDeHoje()
  return cota.mes === mes ? cota : { ...cota, mes, usadas: 0 }
}

const cota = porPasta(() => new Lembrado(limpar(null), new Arquivo(emDados('cotaDoMapa'), json(limpar))))

/** The month may have changed since the file was read. */
export const lerCota = async (): Promise<CotaDoMes> => deHoje(await cota().lerUmaVez())

function maisUma(antes: CotaDoMes): CotaDoMes {
  const agora = deHoje(antes)
  return { ...agora, usadas: agora.usadas + 1 }
}

/**
 * Counts a request as soon as it is spent, and answers the new count. If the disk refuses it, it counts until
 * Mivo ends.
 */
export async function gastar(): Promise<CotaDoMes> {
  const doMes = cota()
  await doMes.lerUmaVez()
  await doMes.mudar(maisUma).catch(() => {})
  return doMes.atual
}
