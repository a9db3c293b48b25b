// The photographs that a client handed over, made ready for the site: every picture in a folder becomes WebP files in
// public/img, with the markup that shows them.
import { mkdir, readFile } from 'node:fs/promises'
import { basename, extname } from 'node:path'
import { comHifens } from '../../../shared/letras'
import type { Resultado } from '../../../shared/registros/resultado'
import { findNodeRuntime } from '../../aplicativo/maquina/node'
import { andar, type Entrada } from '../../base/disco/arvore'
import { insistir } from '../../base/disco/disco'
import { containPath } from '../../base/security/paths'
import { porNoSite } from '../projetos/receberArquivo'
import { semHeic } from './heic'
import { LARGURAS, paraWebp, type Versao } from './imagens'

interface ImagemProcessada {
  original: string
  base: string
  /** Where the page finds the folder with the files. */
  endereco: string
  /** From the narrowest to the widest. */
  gerados: { largura: number; arquivo: string }[]
  placeholder: string
  /** Of the original, upright. */
  largura: number
  altura: number
}

type Processadas = Resultado<
  { imagens: ImagemProcessada[]; ilegiveis: string[] },
  { imagens: []; erro: string }
>

const ACEITOS = ['.png', '.jpg', '.jpeg', '.webp', '.tif', '.tiff', '.avif', '.heic', '.heif']
export const SAIDA = 'public/img'
const MAX_BASE = 120

const recusa = (erro: string): Processadas => ({ ok: false, imagens: [], erro })

/** The photographs in a folder, sorted: each time, the same ones are to get the same names. */
async function listar(pasta: string): Promise<Entrada[]> {
  const fotos: Entrada[] = []
  for await (const entrada of andar(pasta, { fundo: 0, exigente: true }))
    if (entrada.tipo !== 'pasta' && ACEITOS.includes(extname(entrada.nome).toLowerCase())) fotos.push(entrada)
  return fotos.sort((a, b) => (a.nome < b.nome ? -1 : 1))
}

const semExtensao = (nome: string) => basename(nome, extname(nome))

const baseDe = (nome: string): string => comHifens(semExtensao(nome)).slice(0, MAX_BASE) || 'foto'

/** Names the files that come of a photograph. Of "avó.jpg" and "avô.jpg", the second gets a number. */
function nomear(original: string, versoes: Versao[], tomados: Set<string>) {
  for (let vez = 1; ; vez++) {
    const base = baseDe(original) + (vez > 1 ? `-${vez}` : '')
    const arquivos = versoes.map(versao => {
      const medida = LARGURAS.includes(versao.largura) ? `-${versao.largura}` : ''
      return { ...versao, arquivo: `${base}${medida}.webp` }
    })
    const nomes = [base, ...arquivos.map(({ arquivo }) => arquivo)]
    if (nomes.some(nome => tomados.has(nome))) continue
    for (const nome of nomes) tomados.add(nome)
    return { base, arquivos }
  }
}

/**
 * `relPasta` is a folder of the site, and `endereco` where a page finds the results. Converting takes long, so only the
 * writing of each file is a step of the site's, by `guardar`. `onLog` gets a line for each photograph.
 */
export async function processarPasta(
  { realRoot, endereco }: { realRoot: string; endereco: string },
  relPasta: string,
  guardar: (passo: () => Promise<void>) => Promise<void>,
  onLog: (texto: string) => void,
): Promise<Processadas> {
  const conter = (candidate: string, intent: 'read' | 'write') => containPath({ realRoot, candidate, intent })
  const origem = await conter(relPasta, 'read')
  if (!origem.ok) return recusa(`contenção negou: ${origem.reason}`)
  const fotos = await listar(origem.canonical).catch(() => null)
  if (!fotos) return recusa('pasta não encontrada')
  const node = await findNodeRuntime()
  if (!node) return recusa('node não encontrado')
  const saida = await conter(SAIDA, 'write')
  if (!saida.ok) return recusa('contenção negou a pasta de saída')
  await mkdir(saida.canonical, { recursive: true })

  const imagens: ImagemProcessada[] = []
  const ilegiveis: string[] = []
  const tomados = new Set<string>()
  for (const { nome: original, caminho } of fotos) {
    // A WebP picture in the folder of the results may be one of them.
    if (origem.canonical === saida.canonical && /\.webp$/i.test(original)) continue
    const lugar = await conter(caminho, 'read')
    if (!lugar.ok) continue
    const lida = await insistir(() => readFile(lugar.canonical)).catch(() => null)
    const legivel = lida && (await semHeic(original, lida))
    const foto = legivel && (await paraWebp(node, legivel))
    if (!foto) {
      ilegiveis.push(original)
      onLog(`[pulou ${original}: não é imagem legível]\n`)
      continue
    }
    const { versoes, ...resto } = foto
    const { base, arquivos } = nomear(original, versoes, tomados)
    for (const { arquivo, dados } of arquivos) {
      // A link of that name may lead out of the site.
      const destino = await conter(`${SAIDA}/${arquivo}`, 'write')
      if (!destino.ok) return recusa('contenção negou a pasta de saída')
      await guardar(() => porNoSite(realRoot, destino.canonical, Buffer.from(dados, 'base64')))
    }
    const gerados = arquivos.map(({ largura, arquivo }) => ({ largura, arquivo }))
    imagens.push({ original, base, endereco, gerados, ...resto })
    onLog(`[${original} → ${gerados.length} tamanhos em WebP]\n`)
  }
  return { ok: true, imagens, ilegiveis }
}

/**
 * The markup that shows a photograph. Its `alt` says what the file's name does, until somebody writes what the picture
 * shows.
 */
export function markupDe({ original, endereco, gerados, largura, altura }: ImagemProcessada): string {
  const alt = semExtensao(original)
    .replace(/[\s_-]+/g, ' ')
    .trim()
  const maior = gerados.at(-1)!
  // Without any height, a picture wouldn't be seen.
  const alturaDela = Math.max(1, Math.round((maior.largura * altura) / largura))
  return [
    `<img src="${endereco}${maior.arquivo}"`,
    `srcset="${gerados.map(cada => `${endereco}${cada.arquivo} ${cada.largura}w`).join(', ')}"`,
    'sizes="(max-width: 768px) 100vw, 50vw"',
    `alt="${alt.replaceAll('"', '&quot;')}"`,
    `width="${maior.largura}" height="${alturaDela}" loading="lazy" />`,
  ].join('\n     ')
}
