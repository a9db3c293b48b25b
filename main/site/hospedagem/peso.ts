// Weighs a site as visitors will get it: small sites get slow one large photo at a time.
import { readFile, stat } from 'node:fs/promises'
import { basename, dirname, extname, join } from 'node:path'
import { kb } from '../../../shared/formatos'
import { LIMITE_DA_IMAGEM } from '../../../shared/limites'
import { citados } from './citados'

/** What a site may weigh, in bytes: all scripts, all style sheets, and each image. */
const ORCAMENTO = { js: 450 * 1_024, css: 150 * 1_024, imagem: LIMITE_DA_IMAGEM }

const SCRIPTS = ['.js', '.mjs']
const IMAGENS = ['.png', '.jpg', '.jpeg', '.webp', '.avif', '.gif', '.svg']

const tem = (extensoes: readonly string[], rel: string) => extensoes.includes(extname(rel).toLowerCase())

/** How pages and scripts ask for a script that has to be there before they go on. */
const PEDE_LOGO =
  /(?:<(?:script|link)\b[^<>]*?\s(?:src|href)\s*=\s*["']?|\b(?:import|from)\s*["'`])([^"'`\s<>]+\.m?js)\b/g
const VISOR_3D = /\bcustomElements\.define\(["'`]model-viewer["'`]/

/**
 * By name, the scripts that show a 3D model, for which no page has to wait: a viewer that comes when it is needed, and what
 * it alone loads.
 */
async function doVisor3D(dir: string, arquivos: readonly string[]): Promise<ReadonlySet<string>> {
  const visores = new Map<string, string[]>()
  const [logo, deOutros] = [new Set<string>(), new Set<string>()]
  for (const rel of arquivos.filter(rel => tem([...SCRIPTS, '.html', '.htm'], rel))) {
    const texto = await readFile(join(dir, rel), 'utf8')
    for (const [, caminho] of texto.matchAll(PEDE_LOGO)) logo.add(basename(caminho!))
    const nomes = (texto.match(/(?<![\w.-])[\w.-]+\.m?js\b/g) ?? []) as string[]
    if (tem(SCRIPTS, rel) && VISOR_3D.test(texto)) visores.set(basename(rel), nomes)
    else for (const nome of nomes) deOutros.add(nome)
  }
  const aoPrecisar = [...visores].filter(([visor]) => !logo.has(visor))
  return new Set(aoPrecisar.flatMap(([visor, dele]) => [visor, ...dele.filter(nome => !deOutros.has(nome))]))
}

/** The pictures that visitors may be shown, but not those on a 3D model: like the model, they are loaded after the page. */
async function imagensDasPaginas(dir: string, arquivos: readonly string[]): Promise<ReadonlySet<string>> {
  const semExtensao = (rel: string) => rel.slice(0, -extname(rel).length)
  const objetos = arquivos.filter(rel => /\/[^/]+\.gltf$/i.test(rel)).map(rel => `${dirname(rel)}/`)
  // An SVG beside a font of the same name is that font, for browsers that nobody has any more.
  const letras = new Set(arquivos.filter(rel => /\.(?:woff2?|ttf|eot)$/i.test(rel)).map(semExtensao))
  const imagens = arquivos.filter(
    rel =>
      tem(IMAGENS, rel) && !letras.has(semExtensao(rel)) && !objetos.some(objeto => rel.startsWith(objeto)),
  )
  const resto = arquivos.filter(rel => !tem(IMAGENS, rel))
  return citados(dir, resto, imagens)
}

/** In bytes. */
interface Peso {
  js: number
  css: number
  total: number
  maiorImagem: { nome: string; bytes: number } | null
}

export async function medirPeso(dir: string, arquivos: readonly string[]): Promise<Peso> {
  const peso: Peso = { js: 0, css: 0, total: 0, maiorImagem: null }
  const [depois, imagens] = [await doVisor3D(dir, arquivos), await imagensDasPaginas(dir, arquivos)]
  for (const rel of arquivos) {
    const bytes = (await stat(join(dir, rel))).size
    peso.total += bytes
    if (tem(SCRIPTS, rel)) peso.js += depois.has(basename(rel)) ? 0 : bytes
    else if (tem(['.css'], rel)) peso.css += bytes
    else if (imagens.has(rel) && bytes > (peso.maiorImagem?.bytes ?? -1))
      peso.maiorImagem = { nome: basename(rel), bytes }
  }
  return peso
}

export function conferirOrcamento({ js, css, maiorImagem }: Peso): string[] {
  const medidas = [
    ['JS', js, ORCAMENTO.js],
    ['CSS', css, ORCAMENTO.css],
    [`imagem ${maiorImagem?.nome}`, maiorImagem?.bytes ?? 0, ORCAMENTO.imagem],
  ] as const
  return medidas.flatMap(([oQue, bytes, teto]) =>
    bytes > teto ? `${oQue} em ${kb(bytes)} (teto ${kb(teto)})` : [],
  )
}
