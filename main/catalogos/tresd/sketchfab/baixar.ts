// Models of Sketchfab on their way to this machine. They come with the person's own token, as whatever the author offers: one
// binary file, or an archive of several.
import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { Envio, Resposta } from '../../../../shared/contrato'
import { peso } from '../../../../shared/formatos'
import { lerContagem, mapa, texto } from '../../../../shared/leitores'
import { type Resultado, recusa } from '../../../../shared/registros/resultado'
import { apagarTudo } from '../../../base/disco/disco'
import type { Limites } from '../../../base/pacotes/admissao'
import { extrairZip } from '../../../base/pacotes/zip'
import { emComum } from '../../../base/processos/vagas'
import { ARMAZENS_DO_SKETCHFAB, ENDERECOS } from '../../../base/rede/enderecos'
import { baixar, baixarJson, conferirUrl, RedeRecusada } from '../../../base/rede/rede'
import { lerUrl } from '../../../base/security/windows/enderecos'
import { type Andamento, emEndereco, guardarObjeto, naoGravou } from '../baixados'
import { CREDITO, credito } from '../creditos'
import { ehDoObjeto } from '../partes'

type Pedido = Envio<'TRESD_BAIXAR'>

const MB = 1024 ** 2
const TETO_BYTES = 250 * MB
const TIMEOUT_MS = 600_000
/** Larger limits than for other archives: a single file may hold a model's whole shape. */
const DE_OBJETO: Limites = { arquivo: TETO_BYTES, total: 2 * TETO_BYTES, serve: ehDoObjeto }

const TOKEN_RECUSADO = 'o Sketchfab não aceitou o token — confira em Configurações'

/** The answer that a request failed with, if there was one. */
const respostaEm = (erro: unknown): Response | null =>
  erro instanceof RedeRecusada && erro.cause instanceof Response ? erro.cause : null

/** Asks for the address of the archive, which is valid for a few minutes. */
async function pedirLink(
  { uid, formato }: Pedido,
  token: string,
): Promise<Resultado<{ url: string; total: number }>> {
  const endereco = `${ENDERECOS.sketchfabApi}/v3/models/${uid.toLowerCase()}/download`
  const cabecalhos = { accept: 'application/json', authorization: `Token ${token}` }
  try {
    const links = mapa(await baixarJson(endereco, { cabecalhos, timeoutMs: 30_000 }))
    const link = mapa(links?.[formato])
    const url = texto(link?.url)
    return url
      ? { ok: true, url, total: lerContagem(link?.size) }
      : recusa(`este modelo não oferece o formato ${formato}`)
  } catch (erro) {
    const status = respostaEm(erro)?.status
    if (status === 401) return recusa(TOKEN_RECUSADO)
    if (status === 403) return recusa('este modelo não está liberado para download nesta conta')
    return recusa(status ? `o Sketchfab respondeu ${status}` : 'não deu para falar com o Sketchfab')
  }
}

const grandeDemais = (bytes: number) => recusa(`o arquivo tem ${peso(bytes)} e o teto é ${peso(TETO_BYTES)}`)

/**
 * Downloads the archive, without sending the token: the address itself is the permission, and leads to
 * somebody else's servers.
 */
async function trazer(
  url: string,
  total: number,
  avisar: Andamento,
): Promise<Resultado<{ bytes: Uint8Array }>> {
  const hosts = ARMAZENS_DO_SKETCHFAB
  try {
    conferirUrl(url, hosts)
  } catch {
    return recusa(`o arquivo viria de um endereço não permitido (${lerUrl(url)?.hostname || 'desconhecido'})`)
  }
  if (total > TETO_BYTES) return grandeDemais(total)
  try {
    const aoChegar = (bytes: number) => avisar(bytes, total)
    const { bytes } = await baixar(url, {
      hosts,
      tetoBytes: TETO_BYTES,
      timeoutMs: TIMEOUT_MS,
      aoChegar,
    })
    return { ok: true, bytes }
  } catch (erro) {
    const resposta = respostaEm(erro)
    if (!resposta) return recusa('o download não completou')
    return resposta.ok
      ? grandeDemais(Number(resposta.headers.get('content-length')))
      : recusa(`o arquivo respondeu ${resposta.status}`)
  }
}

type Forma = 'glb' | 'usdz' | 'zip' | 'outra'

/**
 * The kind of a file by its first bytes, whatever was asked for. A USDZ is a ZIP archive whose first file is
 * a scene.
 */
function formaDe(bytes: Uint8Array): Forma {
  const inicio = Buffer.from(bytes.subarray(0, 512))
  const trecho = (de: number, ate: number) => inicio.toString('latin1', de, ate)
  if (trecho(0, 4) === 'glTF') return 'glb'
  if (trecho(0, 2) !== 'PK') return 'outra'
  const primeiro = trecho(30, 30 + (inicio[26] ?? 0))
  return /\.usd[ac]?$/i.test(primeiro) ? 'usdz' : 'zip'
}

/**
 * Unpacks what came, and answers how many files there are now. When some of an archive may not be unpacked,
 * it's kept as well.
 */
async function desembrulhar(
  pasta: string,
  { nome, formato }: Pedido,
  bytes: Uint8Array,
  forma: Forma,
): Promise<number> {
  if (forma === 'glb' || forma === 'usdz') {
    await writeFile(join(pasta, `${emEndereco(nome)}.${forma}`), bytes)
    return 1
  }
  const extraido = await extrairZip(bytes, pasta, DE_OBJETO)
  if (extraido.ok && !Object.keys(extraido.pulados).length) return extraido.arquivos.length
  // An archive that was unpacked by half would pass for the model.
  if (!extraido.ok) await apagarTudo(pasta)
  await mkdir(pasta, { recursive: true })
  await writeFile(join(pasta, `${formato}.zip`), bytes)
  return extraido.ok ? extraido.arquivos.length + 1 : 1
}

async function trazerEGuardar(
  pedido: Pedido,
  token: string,
  avisar: Andamento,
): Promise<Resposta<'TRESD_BAIXAR'>> {
  const link = await pedirLink(pedido, token)
  if (!link.ok) return link
  const trazido = await trazer(link.url, link.total, avisar)
  if (!trazido.ok) return trazido
  const { bytes } = trazido
  const forma = formaDe(bytes)
  // Only "source", which is what the author once uploaded, may have any format.
  if (pedido.formato !== 'source' && forma === 'outra') return recusa('o que chegou não é um modelo')
  const uid = pedido.uid.toLowerCase()
  try {
    const arquivos = await guardarObjeto(uid, async pasta => {
      const feitos = await desembrulhar(pasta, pedido, bytes, forma)
      const pagina = `${ENDERECOS.sketchfab}/3d-models/${uid}`
      await writeFile(join(pasta, CREDITO), credito({ ...pedido, pagina }))
      return feitos
    })
    return { ok: true, bytes: bytes.length, arquivos }
  } catch (erro) {
    return naoGravou(erro)
  }
}

const juntos = emComum<Resposta<'TRESD_BAIXAR'>>()

export async function doSketchfab(
  pedido: Pedido,
  token: string,
  avisar: Andamento,
): Promise<Resposta<'TRESD_BAIXAR'>> {
  if (!token) return recusa('falta o token do Sketchfab — cole em Configurações, na aba Conta')
  // The person has pasted something else along with the token; a header couldn't even hold it.
  if (/[^!-~]/.test(token)) return recusa(TOKEN_RECUSADO)
  return juntos(pedido.uid.toLowerCase(), () => trazerEGuardar(pedido, token, avisar))
}
