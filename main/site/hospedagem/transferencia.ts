// One upload, from the first word with the host to the last. Wherever it ends, visitors see one whole site; should the line be
// lost for good while the new one takes its place, the person gets to know that, and how to mend it.
import { basename, join } from 'node:path'
import type { FileInfo, FTPError } from 'basic-ftp'
import { pl } from '../../../shared/formatos'
import { cortar } from '../../../shared/letras'
import type {
  AlvoDeEnvio,
  EnvioInterrompido,
  ProgressoDoEnvio,
  VaiApagar,
} from '../../../shared/registros/hospedagem'
import { apagarTudo, naFila } from '../../base/disco/disco'
import { resumir } from '../../base/disco/emMassa'
import { PARCIAL } from '../../base/disco/pastaInteira'
import { redact } from '../../base/security/redact'
import { anotarEnvio, encerrarEnvio, lerDiario } from './diario'
import { comHoras, comparar, type Diferenca } from './diferenca'
import { conferirFalta, conferirPasta, quemFica, releaseEm, temOutraEntrada } from './donos'
import { explicar } from './erros'
import { PastaNoHost } from './ftp'
import { anotarLugar, type Enviado, lerLugares, lugarDe } from './lugares'
import { abrirRelease, type Remessa, releasesDir } from './releases'
import { abrirVista, acharSobras, limpar, type Sobras, tirarSobras } from './sobras'
import { ENVIO, guardarCopias, subir, terminarTroca, trocaCortada, trocar } from './troca'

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
/** How many names a question shows. */
const MAX_NOMES = 6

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

/** What is left to do at the host behind a site that is on air. Never fails. */
export interface Resto {
  arrumar?: () => Promise<void>
}

/** Sends a site. As soon as it is on air `guardar` keeps it, and answers the id of its release. */
export async function enviarPorFtp(
  realRoot: string,
  remessa: Remessa,
  destino: Destino,
  guardar: () => Promise<string>,
): Promise<Envio & Resto> {
  const { alvo, senha, podeApagar, onProgresso, parar } = destino
  const total = remessa.arquivos.length
  const host = new PastaNoHost(alvo, senha, ESPERA_MS)
  const copias = join(releasesDir(realRoot), `antigo${PARCIAL}`)
  // Who quits the application waits for what is in this queue, if not for long.
  const fila = join(releasesDir(realRoot), lugarDe(alvo))
  /** What visitors see if it ends here; null as long as nothing at the host has been touched. */
  let noAr: NoAr | null = null
  const anotar = async (agora: NoAr) => {
    await anotarEnvio(realRoot, alvo, agora)
    noAr = agora
  }
  const desligar = () => noAr !== 'incompleto' && host.fechar()
  parar?.addEventListener('abort', desligar)
  try {
    parar?.throwIfAborted()
    await host.ligar()
    const la = await verPasta(host, remessa)
    const lugar = await conhecer(host, realRoot, alvo, la ?? [], remessa)
    if (lugar.alheios.length && !podeApagar) return perguntar(host, lugar.alheios)

    await abrirLugar(host, la, anotar)
    if (lugar.velhos.length) onProgresso({ fase: 'comparando', detalhe: alvo.host ?? '' })
    const diferenca = await comparar(host, remessa, lugar.velhos, copias)
    if (diferenca.mudados.length && !podeApagar) {
      await encerrarEnvio(realRoot, alvo)
      return perguntar(host, diferenca.mudados)
    }

    let enviados = 0
    await subir(host, remessa, diferenca, rel =>
      onProgresso({ fase: 'enviando', detalhe: basename(rel), enviados: ++enviados, total }),
    )
    await guardarCopias(host, diferenca, lugar.anterior, copias)
    await anotar('incompleto')
    const arrumar = await naFila(fila, async () => {
      const sobras = await porNoAr(host, realRoot, destino, diferenca, lugar)
      if (sobras instanceof Error) {
        noAr = 'anterior'
        throw sobras
      }
      // The new site is in place, whatever becomes of the rest.
      const release = (await guardar().catch(anotarFalha)) ?? ''
      const noLugar = (arquivos: readonly Enviado[]) =>
        anotarLugar(alvo, { site: realRoot, release, arquivos }).catch(anotarFalha)
      await noLugar([...diferenca.novos, ...sobras.achadas])
      await encerrarEnvio(realRoot, alvo).catch(anotarFalha)
      return async () => {
        const novos = await comHoras(host, diferenca)
        await tirarSobras(host, sobras)
        await noLugar(novos)
        await limpar(host)
      }
    })
    onProgresso({ fase: 'concluido', detalhe: pl(total, 'arquivo', 'arquivos'), enviados: total, total })
    return {
      ok: true,
      arquivos: total,
      arrumar: () =>
        naFila(fila, arrumar)
          .catch(anotarFalha)
          .finally(() => host.fechar()),
    }
  } catch (erro) {
    host.fechar()
    if (noAr === 'anterior') await desistir(realRoot, destino).catch(anotarFalha)
    const aberto = (await lerDiario(realRoot))(alvo)
    const motivo = parar?.aborted ? 'o envio foi parado' : explicar(erro, senha)
    return falhar(destino, motivo, aberto?.noAr)
  } finally {
    await apagarTudo(copias).catch(anotarFalha)
  }
}

/** Refuses a folder that is no site's. Answers what lies in it, or null as long as there is none. */
async function verPasta(host: PastaNoHost, { arquivos }: Remessa): Promise<FileInfo[] | null> {
  if (!(await host.entrar())) {
    await conferirFalta(host)
    return null
  }
  const la = await host.listar()
  await conferirPasta(host, la, arquivos)
  return la
}

/** Who answers may take hours. */
function perguntar(host: PastaNoHost, nomes: readonly string[]): Envio {
  host.fechar()
  return {
    ok: false,
    vaiApagar: { nomes: nomes.slice(0, MAX_NOMES), mais: Math.max(0, nomes.length - MAX_NOMES) },
  }
}

type Conhecido = Awaited<ReturnType<typeof conhecer>>

/** What is known of the folder that an upload goes to. `la` is what lies in it. */
async function conhecer(
  host: PastaNoHost,
  realRoot: string,
  alvo: AlvoDeEnvio,
  la: readonly FileInfo[],
  { arquivos }: Remessa,
) {
  const { em, dentroDe } = await lerLugares()
  const antes = em(alvo)
  const daqui = antes?.site === realRoot ? antes.arquivos : []
  const nomes = daqui.map(({ rel }) => rel)
  const sites = dentroDe(alvo).filter(nome => !arquivos.some(rel => rel.startsWith(`${nome}/`)))
  const fica = quemFica(la, nomes, sites)
  if (antes?.site === realRoot && !temOutraEntrada(la, nomes))
    return { antes, fica, velhos: daqui, anterior: await abrirRelease(realRoot, antes.release), alheios: [] }
  const vao = la.filter(({ name }) => name !== ENVIO && !fica(name))
  // Another computer may have sent this, or an earlier version of Mivo that didn't remember where.
  const anterior = await releaseEm(host, vao, realRoot)
  const velhos = anterior ? await resumir(anterior.pasta, anterior.arquivos) : []
  return { antes, fica, velhos, anterior, alheios: anterior ? [] : vao.map(({ name }) => name) }
}

/** What may lie in a site's folder while a new one takes its place. */
function misturar(velhos: readonly Enviado[], novos: readonly Enviado[]): Enviado[] {
  const todos = new Map(velhos.map(velho => [velho.rel, velho]))
  for (const novo of novos)
    if (todos.get(novo.rel)?.resumo !== novo.resumo) todos.set(novo.rel, { ...novo, resumo: '' })
  return [...todos.values()]
}

/** Has the new site take the old one's place. Answers what is left of that one, or why the host wouldn't have the new one. */
async function porNoAr(
  host: PastaNoHost,
  realRoot: string,
  { alvo, onProgresso }: Destino,
  diferenca: Diferenca,
  { antes, velhos, fica }: Conhecido,
): Promise<FTPError | Sobras> {
  const { novos, partes } = diferenca
  const arquivos = velhos.length ? misturar(velhos, novos) : []
  await anotarLugar(alvo, { site: realRoot, release: '', arquivos })
  let enviados = 0
  const recusa = await trocar(host, diferenca, rel =>
    onProgresso({ fase: 'trocando', detalhe: basename(rel), enviados: ++enviados, total: partes.length }),
  )
  if (!recusa) return abrirVista(host, await acharSobras(host, velhos, diferenca, fica))
  if (antes) await anotarLugar(alvo, antes).catch(anotarFalha)
  return recusa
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
