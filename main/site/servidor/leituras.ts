// Stands in every Node program that a site's scripts start, and begins before it. Whatever a page pulls in, by "import",
// "url()", a link in the folder or a template's include, tools read it through Node. So nothing is read here that lies
// outside the site's folder, whichever tool asks and however the address is written. `cerca.ts` puts it there.
import fs from 'node:fs'
import { syncBuiltinESMExports } from 'node:module'
import { tmpdir } from 'node:os'
import { basename, dirname, join, resolve } from 'node:path'
import type { Writable } from 'node:stream'
import { fileURLToPath } from 'node:url'
import { comBarras } from '../../base/disco/caminhos'
import { acompanharProgramas } from './programasDoSite'
import { estaNa, quemAponta, quemPuxa } from './quemPuxa'
import { vigiarRolldown } from './rolldown'

const { createReadStream, statSync, writeFileSync, writeSync } = fs

/** Null for what doesn't exist. */
function real(caminho: string): string | null {
  for (const achar of [fs.realpathSync.native, fs.realpathSync])
    try {
      return achar(caminho)
    } catch {} // Of some virtual disks, Windows can't tell it.
  return null
}

const raiz = real(process.env.MIVO_SITE ?? '.')!
const temporarios = real(tmpdir())!

/** What tools may read elsewhere: packages, what all machines of a kind have alike, and what they keep for themselves. */
const ABERTOS = [
  /\/node_modules\//,
  /^\/(?:usr\/(?!local\/)|lib|s?bin\/|sys\/|System\/|Library\/Fonts\/|nix\/store\/)/,
  RegExp(`^/proc/(?:[a-z]+$|sys/|${process.pid}/)`),
  /^[a-z]:\/Windows\//i,
  /\/(?:\.config|\.cache|Library\/(?:Caches|Preferences)|AppData\/(?:Local|Roaming))\/(?:astro|gatsby|nextjs-nodejs)\//,
  /\/(?:\.cache|Library\/Caches|AppData\/Local)\/(?:puppeteer|ms-playwright|prisma|next-swc)\//,
]

const podeLer = (caminho: string) =>
  estaNa(raiz, caminho) ||
  estaNa(temporarios, caminho) ||
  caminho === real(process.execPath) ||
  ABERTOS.some(forma => forma.test(comBarras(caminho)))

/**
 * Settings that tools look for in every folder above, too. A site brings its own: what lies up there counts as if it said
 * nothing.
 */
const ACIMA = new Map([
  ...['package.json', 'tsconfig.json', 'jsconfig.json'].map(nome => [nome, '{}'] as const),
  ['.browserslistrc', 'defaults'],
  ['.postcssrc', ''],
])

/** What the person is told of each file that was refused. */
const recusados = new Map<string, string>()
const porDizer = new Set<string>()
let culpaDoSite = false

/** Of a build's output only the end is kept, so this comes after what the tool itself has to say. */
const PAUSA_MS = 500

function dizer(): void {
  for (const frase of porDizer) writeSync(2, `\n[${frase}]\n`)
  porDizer.clear()
}

process.on('exit', codigo => {
  dizer()
  // Some tools leave out what they can't read, and call the build a success.
  if (culpaDoSite && codigo === 0) process.exitCode = 1
})

function explicar(lido: string): string {
  const doSite = quemPuxa(raiz, lido)
  culpaDoSite ||= doSite !== null
  const frase = doSite ?? `um programa do site quis ler "${lido}", e só pode ler o que está na pasta dele`
  if (![...recusados.values()].includes(frase)) {
    porDizer.add(frase)
    setTimeout(dizer, PAUSA_MS).unref()
  }
  recusados.set(lido, frase)
  return frase
}

const recusar = (lido: string): Error =>
  Object.assign(new Error(recusados.get(lido) ?? explicar(lido)), { code: 'EACCES', path: lido })

/** The path to be read: the one asked for, or one in its place. Throws for what mustn't be read. */
function conferir(caminho: unknown, pasta = false): unknown {
  if (!(typeof caminho === 'string' || caminho instanceof URL || Buffer.isBuffer(caminho))) return caminho
  const lido = real(resolve(caminho instanceof URL ? fileURLToPath(caminho) : `${caminho}`))
  if (!lido || podeLer(lido)) return caminho
  // To find their settings, tools list the folders above.
  if (pasta ? estaNa(lido, raiz) : !statSync(lido).isFile()) return caminho
  const nome = basename(lido)
  const vazio = ACIMA.get(nome)
  if (vazio === undefined || !estaNa(dirname(lido), raiz)) throw recusar(lido)
  const emLugar = join(temporarios, nome)
  writeFileSync(emLugar, vazio)
  return emLugar
}

type Funcoes = Record<string, (...args: unknown[]) => unknown>

const soEscreve = (como: unknown) =>
  typeof como === 'number' ? (como & 3) === fs.constants.O_WRONLY : /^[wa][xs]*$/.test(`${como}`)

/** Each of these functions comes in three: one that waits, one that calls back, and one that promises. */
function vigiar(nome: string, pasta = false): void {
  const [funcoes, promessas] = [fs, fs.promises] as unknown as [Funcoes, Funcoes]
  const [direta, comResposta, promessa] = [funcoes[`${nome}Sync`]!, funcoes[nome]!, promessas[nome]!]
  const conferidos = ([caminho, ...resto]: unknown[]) =>
    nome === 'open' && soEscreve(resto[0]) ? [caminho, ...resto] : [conferir(caminho, pasta), ...resto]
  funcoes[`${nome}Sync`] = (...args) => direta(...conferidos(args))
  promessas[nome] = async (...args) => promessa(...conferidos(args))
  funcoes[nome] = (...args) => {
    let certos: unknown[]
    try {
      certos = conferidos(args)
    } catch (erro) {
      return process.nextTick(args.at(-1) as () => void, erro)
    }
    return comResposta(...certos)
  }
}

function vigiarLeituras(): void {
  for (const nome of ['readFile', 'open', 'copyFile', 'cp']) vigiar(nome)
  for (const nome of ['readdir', 'opendir']) vigiar(nome, true)
  fs.createReadStream = (caminho, opcoes) => {
    const fluxo = createReadStream(caminho, opcoes)
    try {
      conferir(caminho)
    } catch {
      // Servers send what they have just found without a thought for errors, and this one would end them.
      const { pipe } = fluxo
      fluxo.pipe = (para, fim) => {
        fluxo.on('error', () => (para as unknown as Writable).destroy())
        return pipe.call(fluxo, para, fim) as typeof para
      }
    }
    return fluxo
  }
  syncBuiltinESMExports()
  vigiarRolldown(raiz, conferir)
}

/** These only start other programs, and read the person's own settings for that. */
const QUE_CHAMAM = /^(?:np[mx]|pnp[mx]|yarn|corepack)\b/

const [, programa = '', , script] = process.argv
acompanharProgramas()
if (!QUE_CHAMAM.test(basename(programa))) {
  vigiarLeituras()
} else if (script === 'build' && !process.env.npm_lifecycle_event) {
  // Some tools are no Node programs, such as esbuild. So what is written out plainly is found before any of them begins.
  const frase = quemAponta(raiz)
  if (frase) {
    writeSync(2, `[${frase}]\n`)
    process.exit(1)
  }
}
