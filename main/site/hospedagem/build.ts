// The site as visitors will get it: built by its own script into the folder "deploy", or copied there if it is finished pages.
import { stat } from 'node:fs/promises'
import { join } from 'node:path'
import { kb } from '../../../shared/formatos'
import type { BuildDoSite } from '../../../shared/registros/hospedagem'
import type { NodeRuntime } from '../../aplicativo/maquina/node'
import { copiarParaNova } from '../../base/disco/arvore'
import { apagarTudo } from '../../base/disco/disco'
import { aosPoucos } from '../../base/processos/vagas'
import { marcasDe, type Versao } from '../projetos/mudancas'
import { lerPacote, temBuild } from '../projetos/pacote'
import { NAO_PUBLICAR } from '../projetos/pastas'
import type { ProjectRecord } from '../projetos/projeto'
import { recusas } from '../servidor/cerca'
import { type Exame, paginasProntas } from '../servidor/exame'
import { naFilaDoBuild, type Oficina, pastaDoBuild, prepararPacotes, rodarNpm } from '../servidor/npm'
import { acharSaida } from '../servidor/plano'
import { aceitaBase, emQualquerPasta } from './emQualquerPasta'
import { paraVisitantes } from './paraVisitantes'
import { conferirOrcamento, medirPeso } from './peso'
import { comPrimeiraPagina } from './primeiraPagina'
import { arquivosDe } from './releases'

const PRAZO_MS = 300_000
const MAX_SAIDA = 4_000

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
  await aosPoucos(arquivos, rel => copiarParaNova(join(de, rel), join(dir, rel)))
}

type Site = Pick<ProjectRecord, 'realRoot' | 'tipo' | 'entrada'>

const MUDOU = 'o site mudou enquanto era construído. espere a mudança terminar e construa de novo'

/** What lies beside finished pages and is no part of them. */
const FORA_DAS_PAGINAS = new Set([...NAO_PUBLICAR, 'deploy', 'node_modules'])
/** What lies beside a site's sources and is none of them: a build itself may write there. */
const FORA_DAS_FONTES = new Set([
  ...[...FORA_DAS_PAGINAS, 'dist', 'build', 'out', '_site', 'package-lock.json'],
  ...['.cache', '.next', '.nuxt', '.astro', '.svelte-kit', '.parcel-cache', '.output'],
])

/**
 * A build takes minutes, in which the site may change, and would come out half old and half new. Then it's made once more, and
 * refused if that happens again. `versao` tells whether the site may have changed.
 */
export const buildProjeto = (
  site: Site,
  rt: NodeRuntime,
  versao: () => Promise<Versao>,
  onLog: (texto: string) => void,
): Promise<BuildDoSite> =>
  naFilaDoBuild(site.realRoot, async () => {
    const deUmaVersao = async () => {
      const prontas = await paginasProntas(site)
      const pular = prontas ? FORA_DAS_PAGINAS : FORA_DAS_FONTES
      const antes = await versao()
      const marcas = await marcasDe(site.realRoot, pular)
      const build = await construir(site, prontas, rt, onLog)
      const igual = marcas === (await marcasDe(site.realRoot, pular))
      const depois = await versao()
      // A site's own build may write among its files, so their times tell of a change only when somebody else may have, too.
      const semComando = antes.comandos !== null && antes.comandos === depois.comandos
      return antes.mudancas === depois.mudancas && (igual || (!prontas && semComando)) ? build : null
    }
    const build = await deUmaVersao()
    if (build) return build
    onLog('[o site mudou durante o build: construindo de novo]\n')
    const outro = await deUmaVersao()
    if (outro) return outro
    onLog(`[${MUDOU}]\n`)
    return { ok: false, peso: null, estouros: [MUDOU] }
  })

async function construir(
  site: Site,
  prontas: Exame | null,
  node: NodeRuntime,
  log: (texto: string) => void,
): Promise<BuildDoSite> {
  const dir = pastaDoBuild(site.realRoot)
  log('\n[build de produção]\n')
  const oficina = { realRoot: site.realRoot, node, log }
  const comBase = !prontas && (await aceitaBase(site.realRoot, FORA_DAS_FONTES))
  const falhas = await (prontas
    ? copiarProntas(prontas.raiz, dir, log)
    : rodarBuild(oficina, dir, comBase ? ['--', '--base=./'] : []))
  const feitos = falhas ? [] : await arquivosDe(dir)
  if (!feitos.length) {
    const estouros = falhas ?? ['o build não deixou nenhum arquivo na pasta "deploy"']
    for (const motivo of estouros) log(`[${motivo}]\n`)
    return { ok: false, peso: null, estouros }
  }

  if (prontas || comBase) await emQualquerPasta(dir, feitos, comBase)
  const arquivos = await comPrimeiraPagina(dir, feitos, [site.entrada, prontas?.entrada])
  const peso = await medirPeso(dir, arquivos)
  const { js, css, total } = peso
  log(`[peso] js ${kb(js)} · css ${kb(css)} · total ${kb(total)}\n`)
  const estouros = conferirOrcamento(peso)
  if (estouros.length) log(`[orçamento estourado]\n${estouros.map(linha => `  ${linha}\n`).join('')}`)
  return { ok: !estouros.length, peso: { js, css, total }, estouros }
}

const MAX_NOMES = 5

/** Puts finished pages into `dir`, with what visitors need of what lies beside them. Answers null, or why it can't. */
async function copiarProntas(
  raiz: string,
  dir: string,
  log: (texto: string) => void,
): Promise<string[] | null> {
  const { vao, ficam, expostos } = await paraVisitantes(raiz)
  if (expostos.length)
    return expostos.map(
      rel =>
        `qualquer visitante leria o código de "${rel}". peça ao agente para trocar o nome dele para .php`,
    )
  await copiarSite(raiz, vao, dir)
  if (ficam.length) {
    const mais = ficam.length > MAX_NOMES ? ` e mais ${ficam.length - MAX_NOMES}` : ''
    log(`[fora da publicação, porque nada no site os cita: ${ficam.slice(0, MAX_NOMES).join(', ')}${mais}]\n`)
  }
  return null
}

async function rodarBuild(
  oficina: Oficina,
  dir: string,
  opcoesDoBuild: readonly string[],
): Promise<string[] | null> {
  const { realRoot, log } = oficina
  // In a folder without a package npm would run the script of one further up, which is somebody else's.
  if (!temBuild(await lerPacote(realRoot))) return ['o site não tem um script de build. peça um ao agente']
  if (await prepararPacotes(oficina)) return ['os pacotes do site não instalaram. confira a sua internet']

  const inicio = Date.now()
  const opcoes = { timeoutMs: PRAZO_MS, ultimos: MAX_SAIDA }
  const { code, stdout, stderr, timedOut } = await rodarNpm(
    oficina,
    ['run', 'build', ...opcoesDoBuild],
    opcoes,
  )
  const saida = `${stdout}\n${stderr}`.trim()
  log(`${saida.slice(-MAX_SAIDA)}\n`)
  if (timedOut) return ['o build passou de 5 minutos e foi encerrado']
  if (code !== 0) return recusas(saida)

  const outra = await foiPara(realRoot, dir, inicio)
  if (outra) await copiarSite(outra, await arquivosDe(outra), dir)
  return null
}
