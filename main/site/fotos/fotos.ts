// The photographs that a client handed over, made ready for the site: every picture in a folder becomes WebP files in
// public/img, with the markup that shows them.
import { mkdir, readFile } from 'node:fs/promises'
import { basename, extname, relative } from 'node:path'
import { comHifens } from '../../../shared/letras'
import type { Resultado } from '../../../shared/registros/resultado'
import { findNodeRuntime } from '../../aplicativo/maquina/node'
import { andar, type Entrada } from '../../base/disco/arvore'
import { comBarras } from '../../base/disco/caminhos'
import { insistir } from '../../base/disco/disco'
import { adiantando } from '../../base/processos/vagas'
import { containPath } from '../../base/security/paths'
import { porNoSite } from '../projetos/receberArquivo'
import { estaInteira, type Feita, feitasDe, guardarFeitas, type NoDisco, verNoDisco } from './feitas'
import { semHeic } from './heic'
import { AO_MESMO_TEMPO, type FotoEmWebp, LARGURAS, paraWebp } from './imagens'

interface ImagemProcessada extends Feita {
  nome: string
  /** Where the page finds the folder with the files. */
  endereco: string
}

type Processadas = Resultado<
  /** `faltam` is how many photographs were left when the person stopped it. */
  { imagens: ImagemProcessada[]; ilegiveis: string[]; faltam: number },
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

/** All names that a photograph takes in the site. */
const nomesDe = ({ base, gerados }: { base: string; gerados: readonly { arquivo: string }[] }) => [
  base,
  ...gerados.map(({ arquivo }) => arquivo),
]

/**
 * Names the files that come of a photograph. Of "avó.jpg" and "avô.jpg", the second gets a number. `donos` tells whose each
 * name is: pages show a photograph by it, so that it stays when others come.
 */
function nomear(nome: string, { versoes }: FotoEmWebp, donos: Map<string, string>) {
  for (let vez = 1; ; vez++) {
    const base = baseDe(nome) + (vez > 1 ? `-${vez}` : '')
    const gerados = versoes.map(({ largura, dados }) => {
      const medida = LARGURAS.includes(largura) ? `-${largura}` : ''
      return { largura, arquivo: `${base}${medida}.webp`, dados }
    })
    const nomes = nomesDe({ base, gerados })
    if (nomes.some(cada => (donos.get(cada) ?? nome) !== nome)) continue
    for (const cada of nomes) donos.set(cada, nome)
    return { base, gerados }
  }
}

interface Conversao {
  realRoot: string
  /** Where a page finds the results. */
  endereco: string
  /** Converting takes long, so only the writing of each file is a step of the site's. */
  guardar(passo: () => Promise<void>): Promise<void>
  /** Gets a line for each photograph that was converted. */
  onLog(linha: string): void
  onProgresso?(andamento: { feitas: number; total: number }): void
  sinal?: AbortSignal
}

/** `relPasta` is a folder of the site. What is ready since an earlier time isn't made again. */
export async function processarPasta(
  { realRoot, endereco, guardar, onLog, onProgresso, sinal }: Conversao,
  relPasta: string,
): Promise<Processadas> {
  const conter = (candidate: string, intent: 'read' | 'write') => containPath({ realRoot, candidate, intent })
  const origem = await conter(relPasta, 'read')
  if (!origem.ok) return recusa(`contenção negou: ${origem.reason}`)
  const achadas = await listar(origem.canonical).catch(() => null)
  if (!achadas) return recusa('pasta não encontrada')
  const node = await findNodeRuntime()
  if (!node) return recusa('node não encontrado')
  const saida = await conter(SAIDA, 'write')
  if (!saida.ok) return recusa('contenção negou a pasta de saída')
  await mkdir(saida.canonical, { recursive: true })
  // A WebP picture in the folder of the results may be one of them.
  const daqui = origem.canonical === saida.canonical
  const fotos = daqui ? achadas.filter(({ nome }) => !/\.webp$/i.test(nome)) : achadas

  const pasta = comBarras(relative(realRoot, origem.canonical))
  const feitas = await feitasDe(realRoot, pasta)
  const donos = new Map<string, string>()
  for (const { nome } of fotos)
    for (const seu of feitas[nome] ? nomesDe(feitas[nome]) : []) donos.set(seu, nome)

  const converter = async ({ nome, caminho }: Entrada) => {
    const lugar = await conter(caminho, 'read')
    if (!lugar.ok) return null
    const original = await verNoDisco(lugar.canonical)
    if (!original) return null
    const feita = feitas[nome]
    if (feita?.original.versao === original.versao && (await estaInteira(feita, saida.canonical)))
      return { nome, feita }
    const lida = await insistir(() => readFile(lugar.canonical)).catch(() => null)
    const legivel = lida && (await semHeic(nome, lida))
    return { nome, original, foto: legivel && (await paraWebp(node!, legivel)) }
  }

  /** Null when a link of such a name leads out of the site. */
  const escrever = async (nome: string, original: NoDisco, foto: FotoEmWebp): Promise<Feita | null> => {
    const { base, gerados } = nomear(nome, foto, donos)
    const escritos: Feita['gerados'] = []
    for (const { largura, arquivo, dados } of gerados) {
      const destino = await conter(`${SAIDA}/${arquivo}`, 'write')
      if (!destino.ok) return null
      await guardar(() => porNoSite(realRoot, destino.canonical, Buffer.from(dados, 'base64')))
      escritos.push({ largura, arquivo, ...(await verNoDisco(destino.canonical))! })
    }
    const { largura, altura, placeholder } = foto
    return { original, base, largura, altura, placeholder, gerados: escritos }
  }

  const imagens: ImagemProcessada[] = []
  const ilegiveis: string[] = []
  let vistas = 0
  try {
    for await (const convertida of adiantando(fotos, AO_MESMO_TEMPO + 1, converter)) {
      vistas += 1
      onProgresso?.({ feitas: vistas, total: fotos.length })
      if (convertida?.feita) imagens.push({ ...convertida.feita, nome: convertida.nome, endereco })
      else if (convertida?.foto) {
        const { nome, original, foto } = convertida
        const feita = await escrever(nome, original, foto)
        if (!feita) return recusa('contenção negou a pasta de saída')
        feitas[nome] = feita
        imagens.push({ ...feita, nome, endereco })
        onLog(`[${nome} → ${feita.gerados.length} tamanhos em WebP]\n`)
      } else if (convertida) {
        ilegiveis.push(convertida.nome)
        onLog(`[pulou ${convertida.nome}: não é imagem legível]\n`)
      }
      if (sinal?.aborted) break
    }
  } finally {
    // Without this list, they are only made once more.
    await guardarFeitas(realRoot, pasta, feitas).catch(() => {})
  }
  return { ok: true, imagens, ilegiveis, faltam: fotos.length - vistas }
}

/**
 * The markup that shows a photograph. Its `alt` says what the file's name does, until somebody writes what the picture
 * shows.
 */
export function markupDe({ nome, endereco, gerados, largura, altura }: ImagemProcessada): string {
  const alt = semExtensao(nome)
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
