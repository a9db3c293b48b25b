// The packages of the connectors lie in one folder of this machine, never in a site.
import { mkdir } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { texto } from '../../../shared/leitores'
import { cortar } from '../../../shared/letras'
import { type NodeRuntime, SEM_REDE } from '../../aplicativo/maquina/node'
import { existe } from '../../base/disco/caminhos'
import { emDados } from '../../base/disco/dados'
import { Arquivo, apagarTudo, criarArquivo, json, naFila } from '../../base/disco/disco'
import { trancado } from '../../base/disco/tranca'
import { npmEnv } from '../../base/processos/env'
import { runSafe } from '../../base/processos/processos'

const PRAZO_MS = 300_000
const MAX_ERRO = 1_200

const raiz = () => emDados('pacotesDeConexoes')

/** "@ana/pao" of "@ana/pao@1.0.0". */
export const nomeDoPacote = (spec: string): string => spec.replace(/(?<=.)@[^@/]*$/, '')

const pastaDoPacote = (spec: string) => join(raiz(), 'node_modules', nomeDoPacote(spec))

const manifestoEm = (pasta: string) =>
  new Arquivo(join(pasta, 'package.json'), json<Record<string, unknown>>(Object))

/** The script that starts a package; null when it isn't installed. */
export async function entryEntrypoint(spec: string): Promise<string | null> {
  const [nome, pasta] = [nomeDoPacote(spec), pastaDoPacote(spec)]
  const { bin, main } = await manifestoEm(pasta).ler()
  const scripts: Record<string, unknown> = texto(bin) ? { [nome]: bin } : Object(bin)
  const [unico, outro] = Object.values(scripts)
  const script = texto(scripts[nome] ?? scripts[basename(nome)] ?? (outro ? main : (unico ?? main)))
  return script ? join(pasta, script) : null
}

/**
 * A folder that is there while npm is at work. If npm is killed, what it leaves looks like whole packages, even to npm
 * itself.
 */
const marca = () => join(raiz(), 'inacabada')

/** Another version counts as none: it isn't the one that was looked at. */
export const jaInstalado = async (spec: string): Promise<boolean> =>
  !(await existe(marca())) &&
  spec === `${nomeDoPacote(spec)}@${(await manifestoEm(pastaDoPacote(spec)).ler()).version}`

/** What people can do something about, by what npm says of it. */
const CAUSAS: readonly (readonly [sinal: RegExp, motivo: string])[] = [
  [SEM_REDE, 'sem internet para baixar o servidor. confira a rede e tente de novo'],
  [/ETARGET|E404/, 'o npm não tem mais este servidor nesta versão. só uma versão nova do Mivo traz outra'],
  [/ENOSPC/, 'não há espaço em disco para o servidor'],
]

/** Answers why it didn't work, or null. Two at once would take away each other's files. */
export const instalar = (...pedido: Parameters<typeof baixar>): Promise<string | null> =>
  naFila(raiz(), () =>
    trancado(
      raiz(),
      () => baixar(...pedido),
      async () => 'outro Mivo está instalando um servidor. tente de novo',
    ),
  )

async function baixar(
  spec: string,
  nome: string,
  node: NodeRuntime,
  log: (texto: string) => void,
): Promise<string | null> {
  if (await jaInstalado(spec)) return null
  // npm was killed the last time. All packages that were here are in its list, so they come back with this one.
  if (await existe(marca())) await apagarTudo(join(raiz(), 'node_modules'))
  await mkdir(marca(), { recursive: true })
  const manifesto = { name: 'mivo-mcp-servers', private: true, version: '1.0.0' }
  await criarArquivo(join(raiz(), 'package.json'), `${JSON.stringify(manifesto, null, 2)}\n`)
  log(`\n[instalando ${nome} — ${spec}]\n`)
  // npm takes away what its list doesn't name, so it has to write there what it installs.
  const opcoes = ['--save-exact', '--no-audit', '--no-fund', '--fetch-retry-mintimeout=1000']
  const { code, stderr, timedOut } = await runSafe({
    command: node.nodePath,
    args: [node.npmCliPath, 'install', spec, ...opcoes],
    cwd: raiz(),
    env: npmEnv(node.nodePath),
    timeoutMs: PRAZO_MS,
  })
  // An npm that has ended by itself leaves nothing unfinished, even if it failed.
  if (code !== null) await apagarTudo(marca())
  if (code !== 0) {
    log(`[não deu para instalar ${nome}]\n${cortar(stderr, MAX_ERRO)}\n`)
    if (timedOut) return 'o servidor não acabou de baixar em 5 minutos. tente de novo'
    return CAUSAS.find(([sinal]) => sinal.test(stderr))?.[1] ?? `npm saiu com código ${code}`
  }
  if (await jaInstalado(spec)) return null
  log(`[${nome} não apareceu no disco depois da instalação]\n`)
  return 'pacote não encontrado depois de instalar'
}

/** Never fails: what can't be deleted stays, and is found again at the next installation. */
export const desinstalar = (spec: string): Promise<void> =>
  naFila(raiz(), async () => {
    const nome = nomeDoPacote(spec)
    await apagarTudo(pastaDoPacote(spec))
    await manifestoEm(raiz()).mudar(({ dependencies, ...manifesto }) => ({
      ...manifesto,
      dependencies: Object.fromEntries(
        Object.entries(Object(dependencies)).filter(([outro]) => outro !== nome),
      ),
    }))
  }).catch(() => {})
