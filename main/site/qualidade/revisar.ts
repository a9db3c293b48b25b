// Looks at a running site as its visitors will, in a window that nobody sees: first as large as on a computer, then as on
// a phone.
import { setTimeout as pausa } from 'node:timers/promises'
import { abrirOculta, type Oculta } from '../../aplicativo/vistas/oculta'
import { lerUrl } from '../../base/security/windows/enderecos'
import { esperarPorta } from '../servidor/portas'
import { type AchadoDaRevisao, auditar, auditarSemVer } from './auditorias'
import { lerHosts, type MedidasDaPagina, normalizar, SCRIPT_ESTILOS, SCRIPT_QUALIDADE } from './medidas'

const LARGURA = 1280
const ALTURA = 900
const LARGURA_MOVEL = 375
const ALTURA_MOVEL = 812
const PACIENCIA = { prazo: 15_000, repouso: 1_200 }
const REARRUMAR_MS = 700

type ResultadoDaRevisao =
  | {
      ok: true
      achados: AchadoDaRevisao[]
      medidas: MedidasDaPagina
      /** Hosts that the page takes a part of its looks from, and that the review doesn't reach: the looks weren't judged. */
      faltam: string[]
    }
  | { ok: false; achados: []; motivo: string }

const desistir = (motivo: string): ResultadoDaRevisao => ({ ok: false, achados: [], motivo })

/** The address, if a server of this machine is there that nobody else could pass for. */
function enderecoLocal(endereco: string): string | undefined {
  const url = lerUrl(endereco)
  const daqui = url?.protocol === 'http:' && ['127.0.0.1', 'localhost'].includes(url.hostname)
  return daqui ? url.href : undefined
}

/** Never fails. `cancelada` ends it at once; what it answers then means nothing. */
export async function revisar(endereco: string, cancelada: AbortSignal): Promise<ResultadoDaRevisao> {
  const url = enderecoLocal(endereco)
  if (!url) return desistir('endereço não é do servidor local')

  const pagina = abrirOculta({
    particao: 'mivo-revisao',
    kind: 'preview',
    comEstilosPublicos: true,
    permitida: destino => enderecoLocal(destino) !== undefined,
    width: LARGURA,
    height: ALTURA,
  })
  cancelada.addEventListener('abort', pagina.fechar)
  try {
    return await medirSite(pagina, url)
  } catch {
    return desistir('não consegui abrir o site')
  } finally {
    cancelada.removeEventListener('abort', pagina.fechar)
    pagina.fechar()
  }
}

async function medirSite(pagina: Oculta, url: string): Promise<ResultadoDaRevisao> {
  const status = await pagina.ir(url, PACIENCIA)
  if (status === undefined) return desistir('o site demorou para abrir')
  // What a server says of a page that it doesn't have is none of the site's pages.
  if (!status || status >= 400) return desistir('não consegui abrir o site')

  const faltam = lerHosts(await pagina.perguntar(SCRIPT_ESTILOS)) ?? []
  const naMesa = await medirEm(pagina, LARGURA, ALTURA)
  if (!naMesa) return desistir('o script de medição não devolveu nada')
  const naMao = await medirEm(pagina, LARGURA_MOVEL, ALTURA_MOVEL)
  // If the server was stopped meanwhile, what it could no longer send isn't missing from the site.
  const porta = Number(new URL(url).port || 80)
  if (!(await esperarPorta(porta, REARRUMAR_MS, () => !pagina.janela.isDestroyed())))
    return desistir('não consegui abrir o site')
  // When the page couldn't be measured as on a phone, there is nothing to complain of there.
  const semQueixa = { larguraJanela: LARGURA_MOVEL, scrollWidth: LARGURA_MOVEL, vazamentos: [], alvos: [] }
  const medidas = normalizar({ ...naMesa, movel: { ...semQueixa, ...naMao } })
  if (!medidas) return desistir('as medidas vieram incompletas')
  // To mend a layout that no visitor sees would spoil the site.
  const achados = faltam.length ? auditarSemVer(medidas) : auditar(medidas)
  return { ok: true, achados, medidas, faltam }
}

/** What the page gives at one size of its window; nothing when it can't be measured. */
async function medirEm(pagina: Oculta, width: number, height: number): Promise<object | undefined> {
  pagina.janela.setBounds({ width, height })
  await pausa(REARRUMAR_MS)
  return pagina.perguntar(SCRIPT_QUALIDADE)
}
