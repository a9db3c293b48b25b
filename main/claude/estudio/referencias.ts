// Pictures of what the person finds beautiful, theirs or of a site that they like. They lie beside the site, never in it, and
// go along with each request for new pages.
import { createHash } from 'node:crypto'
import type { Stats } from 'node:fs'
import { readFile, stat, unlink } from 'node:fs/promises'
import { basename, dirname, extname, join } from 'node:path'
import { aoMenos, texto } from '../../../shared/leitores'
import { MAX_ENVIO, MAX_REFERENCIAS } from '../../../shared/limites'
import type { ReferenciaDoEstudio } from '../../../shared/registros/estudio'
import { type Resultado, recusa } from '../../../shared/registros/resultado'
import { findNodeRuntime, type NodeRuntime } from '../../aplicativo/maquina/node'
import type { Bitmap } from '../../aplicativo/vistas/foto'
import { andar, type Entrada } from '../../base/disco/arvore'
import { ehArquivo } from '../../base/disco/caminhos'
import { Arquivo, insistir, json, poucaPaciencia, substituir } from '../../base/disco/disco'
import { containPath } from '../../base/security/paths'
import { type Caixa, recortar, reduzir, reduzirBitmap } from '../../site/fotos/imagens'
import { ESSENCIAIS } from '../../site/projetos/pastas'
import { nomeLimpo } from '../../site/projetos/receberArquivo'

/** A picture as it goes to the agent: WebP, in base64. */
export interface ImagemDoPedido {
  nome: string
  base64: string
}

/** What was measured of a site that the person likes. */
export interface EsqueletoDoPedido {
  url: string
  esqueleto: string
}

/**
 * Relative to the project folder; conter and lerTodas join it to that.
 */
const PASTA_REFERENCIAS = join(ESSENCIAIS, 'referencias')
/**
 * In lower case, as ehImagem compares them with the lowered extension.
 */
const EXT_IMAGEM = ['.png', '.jpg', '.jpeg', '.webp', '.avif', '.gif']

/**
 * The limits for a picture on disk: 5000x1000 is kept as 2000x400, and a smaller one isn't
 * enlarged.
 */
const GUARDADA: Caixa = { largura: 2_000, altura: 2_000, qualidade: 86 }
/**
 * Smaller than what is kept. paraOTurno makes this size anew from the file for each request.
 */
const DO_PEDIDO: Caixa = { largura: 1_200, altura: 1_200, qualidade: 80 }
/** The shape of a tile on the page. */
const MINIATURA: Caixa = { largura: 320, altura: 240, qualidade: 74 }

const ehImagem = (nome: string) => EXT_IMAGEM.includes(extname(nome).toLowerCase())
const semExtensao = (nome: string) => basename(nome, extname(nome))

/** What was measured of a site lies beside its picture. */
const arquivoIrmao = (nome: string) => `${semExtensao(nome)}.json`
/**
 * Both fields must be texts, or the file counts as having no data. Written without indentation, on
 * one line.
 */
const sidecar = (caminho: string) =>
  new Arquivo(caminho, json(aoMenos<EsqueletoDoPedido>({ url: texto, esqueleto: texto }), { recuo: 0 }))

/**
 * Every path that is written or removed under a given name passes through here first, and the
 * callers go on with the canonical path it answers, not with one they joined themselves.
 */
const conter = (pastaDoProjeto: string, nome: string) =>
  containPath({ realRoot: pastaDoProjeto, candidate: join(PASTA_REFERENCIAS, nome), intent: 'write' })

/** Nothing is written unless `converter` could read the picture. */
async function gravar(
  pastaDoProjeto: string,
  base: string,
  ilegivel: string,
  converter: (node: NodeRuntime) => Promise<string | null>,
): Promise<Resultado<{ nome: string }>> {
  // Whatever the extension was, the kept file is a WebP, so a.png and a.jpg share one place and
  // the later replaces the earlier.
  const nome = `${base}.webp`
  const lugar = await conter(pastaDoProjeto, nome)
  if (!lugar.ok) return recusa(`contenção negou: ${lugar.reason}`)
  const node = await findNodeRuntime()
  if (!node) return recusa('node não encontrado')
  const imagem = await converter(node)
  if (imagem === null) return recusa(ilegivel)
  // Comes last, so a refusal leaves an earlier picture of the same name as it was.
  await substituir(lugar.canonical, Buffer.from(imagem, 'base64'))
  return { ok: true, nome }
}

/**
 * Goes from cheap checks to the costly conversion. The extension is judged on the cleaned name,
 * and the name answered is the one on disk, which may differ from the one sent: "../../foto final
 * (1).JPG" becomes "foto-final-1-.webp".
 */
export async function guardar(
  pastaDoProjeto: string,
  nome: string,
  bytes: Uint8Array,
): Promise<Resultado<{ nome: string }>> {
  const limpo = nomeLimpo(nome)
  if (!limpo) return recusa('nome de arquivo inválido')
  if (!ehImagem(limpo)) return recusa('referência precisa ser imagem')
  if (bytes.length === 0) return recusa('arquivo vazio')
  // Counts the bytes as sent, before any reduction; exactly the limit still passes.
  if (bytes.length > MAX_ENVIO) return recusa('imagem acima de 14 MB')
  return gravar(pastaDoProjeto, semExtensao(limpo), 'isto não abriu como imagem', node =>
    reduzir(node, bytes, GUARDADA),
  )
}

/** The same address has one reference: its latest. */
export async function guardarLink(
  pastaDoProjeto: string,
  url: string,
  print: Bitmap,
  esqueleto: string,
): Promise<Resultado<{ nome: string }>> {
  // The name comes from the address alone, so measuring a site again lands on the same two files.
  // Addresses that differ in a single character are different references.
  const base = `link-${createHash('sha256').update(url).digest('hex').slice(0, 16)}`
  const guardada = await gravar(pastaDoProjeto, base, 'o print do site não abriu como imagem', node =>
    reduzirBitmap(node, print, GUARDADA),
  )
  if (!guardada.ok) return guardada
  // The picture goes first and decides the answer. If the place for the data is refused, the
  // reference remains as a picture without an address.
  const irmao = await conter(pastaDoProjeto, arquivoIrmao(guardada.nome))
  if (irmao.ok) await sidecar(irmao.canonical).mudar(() => ({ url, esqueleto }))
  return guardada
}

/**
 * Null when there is no node or `passo` can't read the picture. A file that can't be read rejects
 * instead, and the callers handle the two differently.
 */
async function converter(
  caminho: string,
  passo: (node: NodeRuntime, figura: Uint8Array) => Promise<string | null>,
): Promise<string | null> {
  const node = await findNodeRuntime()
  return node && passo(node, await insistir(() => readFile(caminho)))
}

/**
 * By path. `de` tells which state of the file the picture was made from. The promise is kept, not
 * its result, so listings that run at once share one conversion.
 */
const miniaturas = new Map<string, { de: string; imagem: Promise<string | null> }>()

/** Made once, as long as its file stays as it is: every listing asks for all. Null for what is no picture. */
function miniaturaDe(caminho: string, { size, mtimeMs }: Stats): Promise<string | null> {
  // Size and modification time stand for the content; a change that alters neither isn't noticed.
  const de = `${size} ${mtimeMs}`
  const feita = miniaturas.get(caminho)
  if (feita?.de === de) return feita.imagem
  const imagem = converter(caminho, (node, figura) => recortar(node, figura, MINIATURA))
  miniaturas.set(caminho, { de, imagem })
  // A failed read isn't remembered, so the next listing tries again. Null, for what is no picture,
  // stays until the file changes.
  imagem.catch(() => miniaturas.delete(caminho))
  return imagem
}

/**
 * The path and the skeleton are for use in here; listar takes them off before answering.
 */
interface Referencia extends ReferenciaDoEstudio {
  caminho: string
  esqueleto?: string
}

/**
 * Rejects when the file vanishes midway; lerTodas turns that into a picture left out.
 */
async function ler({ nome, caminho }: Entrada): Promise<Referencia | null> {
  const info = await stat(caminho)
  const miniatura = await miniaturaDe(caminho, info)
  if (miniatura === null) return null
  // The data beside the picture comes last and adds url and esqueleto. Without valid data both
  // stay absent.
  return {
    nome,
    caminho,
    bytes: info.size,
    miniatura: `data:image/webp;base64,${miniatura}`,
    em: info.mtime.toISOString(),
    ...(await sidecar(join(dirname(caminho), arquivoIrmao(nome))).ler()),
  }
}

/** In the order of their names. Files that are no pictures are left out. */
async function lerTodas(pastaDoProjeto: string): Promise<Referencia[]> {
  const imagens: Entrada[] = []
  for await (const entrada of andar(join(pastaDoProjeto, PASTA_REFERENCIAS), { fundo: 0 }))
    if (entrada.tipo === 'arquivo' && ehImagem(entrada.nome)) imagens.push(entrada)
  // Compares code units, not by language, so capitals come before small letters. This order also
  // decides which pictures go with a request.
  imagens.sort((a, b) => (a.nome < b.nome ? -1 : 1))
  const lidas = await Promise.all(imagens.map(imagem => ler(imagem).catch(() => null)))
  return lidas.filter(lida => lida !== null)
}

export const listar = async (pastaDoProjeto: string): Promise<ReferenciaDoEstudio[]> =>
  (await lerTodas(pastaDoProjeto)).map(({ caminho, esqueleto, ...referencia }) => referencia)

export async function remover(pastaDoProjeto: string, nome: string): Promise<Resultado<{ nome: string }>> {
  // Turning backslashes into slashes lets basename drop the folders of a Windows path on any
  // system; "../../../" leaves "..".
  const dado = basename(nome.replaceAll('\\', '/'))
  // A picture that the person has put into the folder by hand may have any name.
  const daPessoa = await ehArquivo(join(pastaDoProjeto, PASTA_REFERENCIAS, dado))
  // The exact name wins if such a file exists; otherwise the name is cleaned as guardar would have
  // done.
  const guardado = daPessoa ? dado : nomeLimpo(dado)
  if (!guardado) return recusa('nome inválido')
  const lugar = await conter(pastaDoProjeto, guardado)
  if (!lugar.ok) return recusa(`contenção negou: ${lugar.reason}`)
  try {
    await insistir(() => unlink(lugar.canonical), poucaPaciencia())
  } catch {
    return recusa('esta referência já não está lá')
  }
  // After the picture, so a failed removal keeps its data. Many pictures have no such file, hence
  // the ignored error.
  const irmao = await conter(pastaDoProjeto, arquivoIrmao(guardado))
  if (irmao.ok) await unlink(irmao.canonical).catch(() => {})
  return { ok: true, nome: guardado }
}

/**
 * Cuts after unreadable files have dropped out, so they take no place. Pictures and skeletons both
 * start from this list and so concern the same references.
 */
const doPedido = async (pastaDoProjeto: string) => (await lerTodas(pastaDoProjeto)).slice(0, MAX_REFERENCIAS)

/**
 * One that can't be read or reduced is left out, and the others still go.
 */
export async function paraOTurno(pastaDoProjeto: string): Promise<ImagemDoPedido[]> {
  const imagens = (await doPedido(pastaDoProjeto)).map(async ({ nome, caminho }) => ({
    nome,
    base64: await converter(caminho, (node, figura) => reduzir(node, figura, DO_PEDIDO)).catch(() => null),
  }))
  return (await Promise.all(imagens)).filter((imagem): imagem is ImagemDoPedido => imagem.base64 !== null)
}

/**
 * A site whose measurement came out empty sends its picture but no skeleton.
 */
export const esqueletosParaOTurno = async (pastaDoProjeto: string): Promise<EsqueletoDoPedido[]> =>
  (await doPedido(pastaDoProjeto)).flatMap(({ url, esqueleto }) =>
    url !== undefined && esqueleto ? [{ url, esqueleto }] : [],
  )
