// One upload, from the first word with the host to the last. Wherever it ends, visitors see one whole site; should the line be
// lost for good while the new one takes its place, the person gets to know that, and how to mend it.
import { basename, join, posix } from 'node:path'
import { pl } from '../../../shared/formatos'
import { cortar } from '../../../shared/letras'
import type { AlvoDeEnvio, EnvioInterrompido, ProgressoDoEnvio } from '../../../shared/registros/hospedagem'
import { apagarTudo, naFila } from '../../base/disco/disco'
import { PARCIAL } from '../../base/disco/pastaInteira'
import { redact } from '../../base/security/redact'
import { anotarEnvio, encerrarEnvio, enviosAbertos } from './diario'
import { explicar } from './erros'
import { PastaNoHost } from './ftp'
import { abrirRelease, listarReleases, type Remessa, releasesDir } from './releases'
import { ENVIO, limpar, prepararTroca, subir, terminarTroca, trocaCortada, trocar } from './troca'

export type Envio = { ok: true; arquivos: number } | { ok: false; erro: string }

export interface Destino {
  alvo: AlvoDeEnvio
  senha: string
  onProgresso: (progresso: ProgressoDoEnvio) => void
  /** Ends an upload, unless the new site is just taking the old one's place. */
  parar?: AbortSignal
}

type NoAr = EnvioInterrompido['noAr']

const ESPERA_MS = 60_000
const POUCA_ESPERA_MS = 20_000
const MAX_ERRO = 300

const FICA: Record<NoAr, string> = {
  anterior: 'o site no ar continua como estava',
  incompleto: 'o site no ar pode estar incompleto. publique de novo para consertar',
}

export function falhar({ onProgresso }: Destino, motivo: string, noAr: NoAr = 'anterior'): Envio {
  const fica = FICA[noAr]
  const erro = `${cortar(motivo, MAX_ERRO - fica.length - 2).replace(/[. ]+$/, '')}. ${fica}`
  onProgresso({ fase: 'erro', detalhe: erro })
  return { ok: false, erro }
}

export const anotarFalha = (erro: unknown) => console.error(`[hospedagem] ${redact(erro)}`)

/** What the folder of a site is called at hosts that also show their clients what lies around it. */
const PASTAS_DE_SITE = ['public_html', 'httpdocs', 'htdocs', 'www']

/** Refuses the folder of a whole account: taken for a site's, it would lose its mail together with the old pages. */
function conferirPasta(la: ReadonlySet<string>, arquivos: readonly string[]): void {
  const site = PASTAS_DE_SITE.find(nome => la.has(nome) && !arquivos.some(rel => rel.startsWith(`${nome}/`)))
  if (site) throw new Error(`esta é a pasta da conta inteira. no destino, escolha a do site: "${site}"`)
}

/** Refuses to make a folder where this host calls those of its sites otherwise: no visitor would ever see what is in it. */
async function conferirFalta(host: PastaNoHost): Promise<void> {
  const falta = host.em('')
  if (!PASTAS_DE_SITE.includes(basename(falta))) return
  const { pasta, nomes } = await host.conta()
  const site = PASTAS_DE_SITE.find(nome => nomes.includes(nome))
  if (!site && !nomes.some(nome => /^index\.\w+$/i.test(nome))) return
  const certa = posix.join(pasta, site ?? '')
  throw new Error(`neste host não há "${falta}". no destino, escolha a pasta do site: "${certa}"`)
}

export async function enviarPorFtp(realRoot: string, remessa: Remessa, destino: Destino): Promise<Envio> {
  const { alvo, senha, onProgresso, parar } = destino
  const total = remessa.arquivos.length
  const host = new PastaNoHost(alvo, senha, ESPERA_MS)
  const copias = join(releasesDir(realRoot), `antigo${PARCIAL}`)
  /** What visitors see if it ends here; null as long as nothing at the host has been touched. */
  let noAr: NoAr | null = null
  const anotar = async (agora: NoAr) => {
    await anotarEnvio(realRoot, alvo.id, agora)
    noAr = agora
  }
  const desligar = () => noAr !== 'incompleto' && host.fechar()
  parar?.addEventListener('abort', desligar)
  try {
    parar?.throwIfAborted()
    onProgresso({ fase: 'conectando', detalhe: alvo.host ?? '' })
    await host.ligar()
    await abrirLugar(host, remessa, anotar)
    let enviados = 0
    await subir(host, remessa, rel =>
      onProgresso({ fase: 'enviando', detalhe: basename(rel), enviados: ++enviados, total }),
    )
    const ultima = (await listarReleases(realRoot)).find(({ target }) => target === alvo.nome)
    const anterior = ultima ? await abrirRelease(realRoot, ultima.id) : null
    const troca = await prepararTroca(host, remessa, anterior, copias)
    await anotar('incompleto')
    // Who quits the application waits for what is in this queue, if not for long.
    const recusa = await naFila(join(releasesDir(realRoot), 'troca'), () => trocar(host, troca, () => false))
    if (recusa) {
      noAr = 'anterior'
      throw recusa
    }
  } catch (erro) {
    host.fechar()
    if (noAr === 'anterior') await desistir(realRoot, destino).catch(anotarFalha)
    const aberto = (await enviosAbertos(realRoot)).find(envio => envio.alvo === alvo.id)
    const motivo = parar?.aborted ? 'o envio foi parado' : explicar(erro, senha)
    return falhar(destino, motivo, aberto?.noAr)
  } finally {
    await apagarTudo(copias).catch(anotarFalha)
  }
  // The new site is in place, whatever becomes of the rest.
  await encerrarEnvio(realRoot, alvo.id).catch(anotarFalha)
  await limpar(host).catch(anotarFalha)
  host.fechar()
  onProgresso({ fase: 'concluido', detalhe: pl(total, 'arquivo', 'arquivos'), enviados: total, total })
  return { ok: true, arquivos: total }
}

/** Has the site's folder ready for an upload, whatever an earlier one has left there. */
async function abrirLugar(
  host: PastaNoHost,
  { arquivos }: Remessa,
  anotar: (noAr: NoAr) => Promise<void>,
): Promise<void> {
  const la = (await host.entrar()) ? await host.nomes() : null
  if (la) conferirPasta(la, arquivos)
  else await conferirFalta(host)
  // In a large site's folder the host may not list it.
  const temSobra = la && (la.has(ENVIO) || (await host.listarSePuder(ENVIO)).length > 0)
  const cortada = temSobra && (await trocaCortada(host))
  await anotar(cortada ? 'incompleto' : 'anterior')
  if (!la) await host.criar()
  if (cortada) {
    await terminarTroca(host)
    await anotar('anterior')
  }
  if (temSobra) await limpar(host)
}

/** Frees the room that a failed upload takes at the host, and forgets it. */
async function desistir(realRoot: string, { alvo, senha }: Destino): Promise<void> {
  await encerrarEnvio(realRoot, alvo.id)
  const host = new PastaNoHost(alvo, senha, POUCA_ESPERA_MS)
  try {
    await host.ligar()
    if (await host.entrar()) await limpar(host)
  } finally {
    host.fechar()
  }
}

export async function testarFtp({ alvo, senha }: Omit<Destino, 'onProgresso'>) {
  const host = new PastaNoHost(alvo, senha, POUCA_ESPERA_MS)
  try {
    await host.ligar()
    if (!(await host.entrar())) await conferirFalta(host)
    await host.listar()
    return { ok: true }
  } catch (erro) {
    return { ok: false, erro: cortar(explicar(erro, senha), MAX_ERRO) }
  } finally {
    host.fechar()
  }
}
