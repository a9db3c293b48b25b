// How many of the month's free requests to Google have been spent. Google tells nobody, so they are counted here.
import type { CotaDoMes } from '../../shared/registros/scrapper'
import { emDados } from '../disco/dados'
import { Arquivo, json } from '../disco/disco'
import { inteiro, mapa } from '../leitores'

const COTA_MENSAL = 1_000

/** In universal time, as "2026-03". */
const mesDeHoje = () => new Date().toISOString().slice(0, 7)

/** Last month's count is no longer one. */
function limpar(lido: unknown): CotaDoMes {
  const { mes, usadas } = mapa(lido) ?? {}
  const hoje = mesDeHoje()
  const deHoje = mes === hoje ? inteiro(Number.MAX_SAFE_INTEGER)(usadas) : undefined
  return { mes: hoje, usadas: deHoje ?? 0, limite: COTA_MENSAL }
}

const arquivo = () => new Arquivo(emDados('cotaDoMapa'), json(limpar))

export const lerCota = (): Promise<CotaDoMes> => arquivo().ler()

/** Books a request as soon as it is spent, and answers what follows. */
export const gastar = (): Promise<CotaDoMes> =>
  arquivo().mudar(cota => ({ ...cota, usadas: cota.usadas + 1 }))
