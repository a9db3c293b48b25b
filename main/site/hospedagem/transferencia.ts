// One upload, from the first word with the host to the last. Wherever it ends, visitors see one whole site; should the line be
// lost for good while the new one takes its place, the person gets to know that, and how to mend it.
import { basename, join } from 'node:path'
import type { FileInfo } from 'basic-ftp'
import { pl } from '../../../shared/formatos'
import { cortar } from '../../../shared/letras'
import type {
  AlvoDeEnvio,
  EnvioInterrompido,
  ProgressoDoEnvio,
  VaiApagar,
} from '../../../shared/registros/hospedagem'
import { naFila } from '../../base/disco/disco'
import { redact } from '../../base/security/redact'
import { anotarEnvio, encerrarEnvio, lerDiario } from './diario'
import { alheios, conferirFalta, conferirPasta, quemFica } from './donos'
import { explicar } from './erros'
import { PastaNoHost } from './ftp'
import { anotarNoAr, lerNoAr } from './noAr'
import { abrirRelease, type Remessa, releasesDir } from './releases'
import { ENVIO, limpar, subir, terminarTroca, trocaCortada, trocar } from './troca'

export type Envio =
  | { ok: true; arquivos: number }
  | { ok: false; erro: string }
  /** Nothing has happened: the person has to be asked first. */
  | { ok: false; vaiApagar: VaiApagar }

export interface Destino {
  alvo: AlvoDeEnvio
  senha: string
  /** Whether what others have put into the folder may go. */
  podeApagar?: boolean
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

export async function enviarPorFtp(realRoot: string, remessa: Remessa, destino: Destino): Promise<Envio> {
  const { alvo, senha, podeApagar, onProgresso, parar } = destino
  const total = remessa.arquivos.length
  const host = new PastaNoHost(alvo, senha, ESPERA_MS)
  /** What visitors see if it ends here; null as long as nothing at the host has been touched. */
  let noAr: NoAr | null = null
  /** The release that they have seen until now. */
  let release = ''
  const anotar = async (agora: NoAr) => {
    await anotarEnvio(realRoot, alvo, agora)
    await anotarNoAr(alvo, realRoot, agora === 'anterior' ? release : '')
    noAr = agora
  }
  const desligar = () => noAr !== 'incompleto' && host.fechar()
  parar?.addEventListener('abort', desligar)
  try {
    parar?.throwIfAborted()
    onProgresso({ fase: 'conectando', detalhe: alvo.host ?? '' })
    await host.ligar()
    const la = (await host.entrar()) ? await host.listar() : null
    if (la) await conferirPasta(host, la, remessa.arquivos)
    else await conferirFalta(host)

    const antes = (await lerNoAr())(alvo)
    release = antes?.release ?? ''
    const fica = quemFica(la ?? [], (await abrirRelease(realRoot, release))?.arquivos ?? [])
    const perguntar = la && !podeApagar && antes?.site !== realRoot
    const vaiApagar = perguntar && (await alheios(host, la, fica, realRoot))
    if (vaiApagar) {
      host.fechar()
      return { ok: false, vaiApagar }
    }

    await abrirLugar(host, la, anotar)
    let enviados = 0
    await subir(host, remessa, rel =>
      onProgresso({ fase: 'enviando', detalhe: basename(rel), enviados: ++enviados, total }),
    )
    await anotar('incompleto')
    // Who quits the application waits for what is in this queue, if not for long.
    const recusa = await naFila(join(releasesDir(realRoot), 'troca'), () =>
      trocar(host, remessa.arquivos, fica),
    )
    if (recusa) {
      noAr = 'anterior'
      await anotarNoAr(alvo, realRoot, release).catch(anotarFalha)
      throw recusa
    }
  } catch (erro) {
    host.fechar()
    if (noAr === 'anterior') await desistir(realRoot, destino).catch(anotarFalha)
    const aberto = (await lerDiario(realRoot))(alvo)
    const motivo = parar?.aborted ? 'o envio foi parado' : explicar(erro, senha)
    return falhar(destino, motivo, aberto?.noAr)
  }
  // The new site is in place, whatever becomes of the rest.
  await encerrarEnvio(realRoot, alvo).catch(anotarFalha)
  await limpar(host).catch(anotarFalha)
  host.fechar()
  onProgresso({ fase: 'concluido', detalhe: pl(total, 'arquivo', 'arquivos'), enviados: total, total })
  return { ok: true, arquivos: total }
}

/** Has the site's folder ready for an upload, whatever an earlier one has left there. */
async function abrirLugar(
  host: PastaNoHost,
  la: readonly FileInfo[] | null,
  anotar: (noAr: NoAr) => Promise<void>,
): Promise<void> {
  // In a large site's folder the host may not list it.
  const temSobra =
    la && (la.some(({ name }) => name === ENVIO) || (await host.listarSePuder(ENVIO)).length > 0)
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
  await encerrarEnvio(realRoot, alvo)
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
