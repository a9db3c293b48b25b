// Finds the site in a folder that the person chose. Often it is another one: the pages lie in "dist", or they ask for
// their files from a folder further up ("/css/site.css"), which is then the one that has to be served.
import { readdir, readFile, realpath, stat } from 'node:fs/promises'
import { basename, dirname, join, relative, resolve } from 'node:path'
import { andar, type Entrada } from '../../base/disco/arvore'
import { comBarras, ehPastaMesmo } from '../../base/disco/caminhos'
import { containPath } from '../../base/security/paths'
import { PastaDaPessoa, soNoICloud } from './copia'
import { ESSENCIAIS, SUFIXO_COPIA, temTudoDaPessoa } from './pastas'

export interface SiteAchado {
  raiz: string
  /** The entry page, relative to the root, with "/" on every system. */
  pagina: string
  /** How many folders the root lies below the chosen one; negative when it lies above. */
  profundidade: number
}

/** Folders that are never looked into, besides all whose name begins with a dot. */
const IGNORAR = ['node_modules', 'dist-ssr']
/** Among folders at the same depth, the best first. */
const PREFERIDAS = ['dist', 'build', 'public', 'site', 'www', 'html', 'output', 'out']
const PROFUNDIDADE = 3
const TETO_DIRETORIOS = 400
/** How far above the chosen folder the root may be. */
const SUBIDA_MAX = 3
const MAX_REFS = 24

const ehIndex = (nome: string) => nome.toLowerCase() === 'index.html'

/** Every folder within reach that holds a page. What lies below such a folder belongs to it. */
async function candidatos(escolhida: string): Promise<SiteAchado[]> {
  const achados: SiteAchado[] = []
  let lidas = 0
  const olhar = async (raiz: string, profundidade: number): Promise<void> => {
    if (profundidade > PROFUNDIDADE || lidas > TETO_DIRETORIOS) return
    lidas += 1
    const paginas: string[] = []
    const pastas: Entrada[] = []
    for await (const entrada of andar(raiz, { fundo: 0 })) {
      // A page that lies in iCloud alone counts, too. When it's copied, the person hears that it has to be fetched first.
      const nome = soNoICloud(entrada.nome) ?? entrada.nome
      if (entrada.tipo === 'arquivo' && /\.html?$/i.test(nome)) paginas.push(nome)
      if (entrada.tipo === 'pasta') pastas.push(entrada)
    }
    paginas.sort()
    const pagina = paginas.find(ehIndex) ?? paginas[0]
    if (pagina !== undefined) {
      if (!(await temTudoDaPessoa(raiz))) {
        achados.push({ raiz, pagina, profundidade })
        return
      }
      // A page in the chosen folder itself is what the person means. One from a folder below won't do
      // instead.
      if (profundidade === 0) throw new PastaDaPessoa()
    }
    for (const { nome, caminho } of pastas)
      if (!nome.startsWith('.') && !IGNORAR.includes(nome)) await olhar(caminho, profundidade + 1)
  }
  await olhar(escolhida, 0)
  return achados
}

function preferencia({ raiz }: SiteAchado): number {
  const lugar = PREFERIDAS.indexOf(basename(raiz).toLowerCase())
  return lugar < 0 ? PREFERIDAS.length : lugar
}

const melhor = (a: SiteAchado, b: SiteAchado) =>
  a.profundidade - b.profundidade ||
  preferencia(a) - preferencia(b) ||
  Number(b.pagina === 'index.html') - Number(a.pagina === 'index.html') ||
  a.raiz.localeCompare(b.raiz)

function decodificar(ref: string): string | null {
  try {
    return decodeURIComponent(ref)
  } catch {
    return null
  }
}

/**
 * The files that a page asks for from the server's root ("/css/a.css") or from above its own folder ("../css/a.css").
 * Other pages up there may be other sites, so they don't count.
 */
export function refsDeFora(html: string): string[] {
  const refs = new Set<string>()
  const valores = html.matchAll(/(?<![\w-])(?:src|href)\s*=\s*"(\/(?!\/)|\.\.\/)([^"?#]*)/gi)
  for (const [, inicio = '', resto = ''] of valores) {
    const ehArquivo = /\.[a-z\d]{2,5}$/i.test(resto) && !(inicio === '../' && /\.html?$/i.test(resto))
    const ref = ehArquivo && decodificar(inicio + resto)
    if (ref) refs.add(ref)
    if (refs.size === MAX_REFS) break
  }
  return [...refs]
}

/** How many of the files in `refs` the page gets when this folder is the server's root. */
async function quantasResolvem(raiz: string, pagina: string, refs: readonly string[]): Promise<number> {
  const realRoot = await realpath(raiz)
  const pasta = await realpath(dirname(pagina))
  const existem = refs.map(async ref => {
    const candidate = ref.startsWith('/') ? ref.slice(1) : join(pasta, ref)
    const dentro = await containPath({ realRoot, candidate, intent: 'read' })
    return dentro.ok && dentro.existed && (await stat(dentro.canonical)).isFile()
  })
  return (await Promise.all(existem)).filter(Boolean).length
}

/** Moves the root up to the folder from which most of the page's files are found; the lowest one, when several are. */
async function ajustarPelasReferencias(achado: SiteAchado): Promise<SiteAchado> {
  const pagina = join(achado.raiz, achado.pagina)
  const refs = refsDeFora(await readFile(pagina, 'utf8'))
  let escolhido = achado
  let resolvidas = await quantasResolvem(achado.raiz, pagina, refs)
  let raiz = dirname(achado.raiz)
  for (let profundidade = achado.profundidade - 1; profundidade >= -SUBIDA_MAX; profundidade--) {
    const ehDisco = raiz === dirname(raiz)
    if (resolvidas === refs.length || ehDisco || (await temTudoDaPessoa(raiz))) break
    const aqui = await quantasResolvem(raiz, pagina, refs)
    if (aqui > resolvidas) {
      resolvidas = aqui
      escolhido = { raiz, pagina: comBarras(relative(raiz, pagina)), profundidade }
    }
    raiz = dirname(raiz)
  }
  return escolhido
}

/**
 * A whole project folder may come back from a backup, or from another computer. The work lies in its working copy; the
 * official folder is as it was last published.
 */
async function ondeProcurar(escolhida: string): Promise<string> {
  const nomes = await readdir(escolhida).catch((): string[] => [])
  const oficial = nomes.find(nome => nomes.includes(nome + SUFIXO_COPIA))
  const copia = join(escolhida, oficial + SUFIXO_COPIA)
  return nomes.includes(ESSENCIAIS) && (await ehPastaMesmo(copia)) ? copia : escolhida
}

/** Null when no folder within reach holds a page. Fails only with `PastaDaPessoa`. */
export async function acharSite(escolhida: string): Promise<SiteAchado | null> {
  const [achado] = (await candidatos(await ondeProcurar(resolve(escolhida)))).sort(melhor)
  return achado ? ajustarPelasReferencias(achado).catch(() => achado) : null
}
