// The site as visitors will get it: built by its own script into the folder "deploy", or copied there if it is finished pages,
// and weighed, as small sites get slow one large photo at a time.
import { readFile, stat } from 'node:fs/promises'
import { basename, dirname, extname, join } from 'node:path'
import { kb } from '../../../shared/formatos'
import type { BuildDoSite } from '../../../shared/registros/hospedagem'
import type { NodeRuntime } from '../../aplicativo/maquina/node'
import { copiarParaNova } from '../../base/disco/arvore'
import { apagarTudo } from '../../base/disco/disco'
import { lerPacote, temBuild } from '../projetos/pacote'
import type { ProjectRecord } from '../projetos/projeto'
import { recusas } from '../servidor/cerca'
import { paginasProntas } from '../servidor/exame'
import { naFilaDoBuild, type Oficina, pastaDoBuild, prepararPacotes, rodarNpm } from '../servidor/npm'
import { acharSaida } from '../servidor/plano'
import { paraVisitantes } from './paraVisitantes'
import { arquivosDe } from './releases'

const PRAZO_MS = 300_000
const MAX_SAIDA = 4_000

/** What a site may weigh, in bytes: the scripts that pages load at once, all style sheets, and each image. */
const ORCAMENTO = { js: 450 * 1_024, css: 150 * 1_024, imagem: 400 * 1_024 }

const SCRIPTS = ['.js', '.mjs']
const IMAGENS = ['.png', '.jpg', '.jpeg', '.webp', '.avif', '.gif', '.svg']

/** How scripts and pages name a script. What `import()` names comes when something needs it, and all else at once. */
const NOME_DE_SCRIPT = /\b(?:(import\s*\()|import|from|src=|href=)\s*["'`]([^"'`]+\.m?js)["'`]/g

/** By name, the scripts that no page has to wait for, such as what turns a 3D model. */
async function sobDemanda(dir: string, arquivos: readonly string[]): Promise<ReadonlySet<string>> {
  const [logo, depois] = [new Set<string>(), new Set<string>()]
  for (const rel of arquivos) {
    const extensao = extname(rel).toLowerCase()
    const naPagina = ['.html', '.htm'].includes(extensao)
    if (!naPagina && !SCRIPTS.includes(extensao)) continue
    const texto = await readFile(join(dir, rel), 'utf8')
    // What a page itself asks for, it asks for at once.
    for (const [, dinamico, caminho] of texto.matchAll(NOME_DE_SCRIPT))
      (dinamico && !naPagina ? depois : logo).add(basename(caminho!))
  }
  for (const nome of logo) depois.delete(nome)
  return depois
}

/** In bytes. */
interface Peso {
  js: number
  css: number
  total: number
  maiorImagem: { nome: string; bytes: number } | null
}

async function medirPeso(dir: string, arquivos: readonly string[]): Promise<Peso> {
  const peso: Peso = { js: 0, css: 0, total: 0, maiorImagem: null }
  const depois = await sobDemanda(dir, arquivos)
  // The pictures on a 3D model lie in its folder and, like the model, are loaded after the page.
  const objetos = arquivos.filter(rel => /\/[^/]+\.gltf$/i.test(rel)).map(rel => `${dirname(rel)}/`)
  for (const rel of arquivos) {
    const bytes = (await stat(join(dir, rel))).size
    const extensao = extname(rel).toLowerCase()
    peso.total += bytes
    if (SCRIPTS.includes(extensao)) peso.js += depois.has(basename(rel)) ? 0 : bytes
    else if (extensao === '.css') peso.css += bytes
    else if (!IMAGENS.includes(extensao) || objetos.some(objeto => rel.startsWith(objeto))) continue
    else if (bytes > (peso.maiorImagem?.bytes ?? -1)) peso.maiorImagem = { nome: basename(rel), bytes }
  }
  return peso
}

function conferirOrcamento({ js, css, maiorImagem }: Peso): string[] {
  const medidas = [
    ['JS', js, ORCAMENTO.js],
    ['CSS', css, ORCAMENTO.css],
    [`imagem ${maiorImagem?.nome}`, maiorImagem?.bytes ?? 0, ORCAMENTO.imagem],
  ] as const
  return medidas.flatMap(([oQue, bytes, teto]) =>
    bytes > teto ? `${oQue} em ${kb(bytes)} (teto ${kb(teto)})` : [],
  )
}

/** The folder in which the build script has just left the pages, if it isn't `dir`: what lies in `dir` is older then. */
async function foiPara(root: string, dir: string, inicio: number): Promise<string | null> {
  const feita = (pasta: string) =>
    stat(join(pasta, 'index.html')).then(
      ({ ctimeMs }) => ctimeMs >= inicio,
      () => false,
    )
  const outra = await acharSaida(root)
  return outra && !(await feita(dir)) && (await feita(outra)) ? outra : null
}

/** Copies files into `dir`, in place of what was there. */
async function copiarSite(de: string, arquivos: readonly string[], dir: string): Promise<void> {
  await apagarTudo(dir)
  for (const rel of arquivos) await copiarParaNova(join(de, rel), join(dir, rel))
}

type Site = Pick<ProjectRecord, 'realRoot' | 'tipo'>

const MUDOU = 'o site mudou enquanto era construído. espere a mudança terminar e construa de novo'

/**
 * A build takes minutes, in which the site may change, and would come out half old and half new. Then it's made once more, and
 * refused if that happens again. `versao` answers another number whenever the site has changed.
 */
export const buildProjeto = (
  site: Site,
  rt: NodeRuntime,
  versao: () => Promise<number>,
  onLog: (texto: string) => void,
): Promise<BuildDoSite> =>
  naFilaDoBuild(site.realRoot, async () => {
    const deUmaVersao = async () => {
      const antes = await versao()
      const build = await construir(site, rt, onLog)
      return antes === (await versao()) ? build : null
    }
    const build = await deUmaVersao()
    if (build) return build
    onLog('[o site mudou durante o build: construindo de novo]\n')
    const outro = await deUmaVersao()
    if (outro) return outro
    onLog(`[${MUDOU}]\n`)
    return { ok: false, peso: null, estouros: [MUDOU] }
  })

async function construir(site: Site, node: NodeRuntime, log: (texto: string) => void): Promise<BuildDoSite> {
  const dir = pastaDoBuild(site.realRoot)
  log('\n[build de produção]\n')
  const falhas = await produzir(site, { realRoot: site.realRoot, node, log }, dir)
  const arquivos = falhas ? [] : await arquivosDe(dir)
  if (!arquivos.length) {
    const estouros = falhas ?? ['o build não deixou nenhum arquivo na pasta "deploy"']
    for (const motivo of estouros) log(`[${motivo}]\n`)
    return { ok: false, peso: null, estouros }
  }

  const peso = await medirPeso(dir, arquivos)
  const { js, css, total } = peso
  log(`[peso] js ${kb(js)} · css ${kb(css)} · total ${kb(total)}\n`)
  const estouros = conferirOrcamento(peso)
  if (estouros.length) log(`[orçamento estourado]\n${estouros.map(linha => `  ${linha}\n`).join('')}`)
  return { ok: !estouros.length, peso: { js, css, total }, estouros }
}

/** Puts the site into `dir`. Answers null, or why it can't: an empty list when only the log tells. */
async function produzir(site: Site, oficina: Oficina, dir: string): Promise<string[] | null> {
  const prontas = await paginasProntas(site)
  if (!prontas) return rodarBuild(oficina, dir)
  await copiarSite(prontas.raiz, await paraVisitantes(prontas.raiz), dir)
  return null
}

async function rodarBuild(oficina: Oficina, dir: string): Promise<string[] | null> {
  const { realRoot, log } = oficina
  // In a folder without a package npm would run the script of one further up, which is somebody else's.
  if (!temBuild(await lerPacote(realRoot))) return ['o site não tem um script de build. peça um ao agente']
  if (await prepararPacotes(oficina)) return ['os pacotes do site não instalaram. confira a sua internet']

  const inicio = Date.now()
  const opcoes = { timeoutMs: PRAZO_MS, ultimos: MAX_SAIDA }
  const { code, stdout, stderr, timedOut } = await rodarNpm(oficina, ['run', 'build'], opcoes)
  const saida = `${stdout}\n${stderr}`.trim()
  log(`${saida.slice(-MAX_SAIDA)}\n`)
  if (timedOut) return ['o build passou de 5 minutos e foi encerrado']
  if (code !== 0) return recusas(saida)

  const outra = await foiPara(realRoot, dir, inicio)
  if (outra) await copiarSite(outra, await arquivosDe(outra), dir)
  return null
}
