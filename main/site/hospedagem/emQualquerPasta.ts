// A host may show a site in a folder of its own ("cliente.com.br/loja/"), where "/contato" leads out of the site. So whatever goes
// to visitors finds the site's own files from where it lies itself, which is right in any folder and at a host's root. What would
// go wrong that way at the root, where most sites are, stays as the site has it.
import { readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { unescape as decodificar } from 'node:querystring'
import { andar } from '../../base/disco/arvore'
import { existe } from '../../base/disco/caminhos'
import { emUtf8 } from '../../base/disco/codificacao'
import { aPartirDe, daRaiz, mudarNaPagina, mudarNoCss } from '../editor/enderecos'
import { lerPacote } from '../projetos/pacote'
import { pastasDe } from './partes'

/**
 * Rules that have a host show a page at other addresses than its own, from which its links would lead elsewhere. Those that only
 * send visitors on, as to HTTPS, do no harm.
 */
const REGRAS_DO_HOST = /(?:^|\/)(?:\.htaccess|_redirects)$/
const OUTRO_ENDERECO =
  /^\s*(?:FallbackResource\b|RewriteRule\b(?!.*\bR\b)|ErrorDocument\s+\d+\s+\/(?!(?:\S*\/)?404\.html))|\s200!?\s*$/im

/**
 * Scripts that put another page in a page's place do the same. They hear of the browser's way back, whose name React knows without
 * doing so, or come from elsewhere and are told by a mark.
 */
const PROGRAMA = /\.(?:html?|[cm]?[jt]sx?|vue|svelte)$/i
const TROCA_A_PAGINA =
  /(?<!(?:case|===?)\s*["'`])popstate(?!["'`]\s*===?)|\bhx-boost\b|\bdata-barba\b|\bnew Swup\b/
const COM_ROTAS = /rout(?:er|ing)|wouter|preact-iso|prerender/

/** Hosts show the page 404 at any address. */
const DE_QUALQUER_ENDERECO = /(?:^|\/)404\.html$/i

/** What scripts put into other pages, such as a menu that all of them share, has no place of its own. */
const PAGINA_INTEIRA = /<(?:!doctype|html|head|body)\b/i

/** Browsers refuse a style sheet that isn't, to the letter, what such a link promises. */
const COM_SELO = /<link\b(?![^>]*\bhref\s*=\s*["']?(?:https?:)?\/\/)[^>]*\bintegrity\b/i

/** Whether styles or scripts know the site's links by how they are written, as to mark the one to this page. */
const leLinks = (texto: string) =>
  /\[href\s*[\^$*~|]?=\s*\\?["']?\//.test(texto) ||
  (/\bpathname\b/.test(texto) && /\[href|attr(?:ibute)?\(\s*["'`]href/i.test(texto))

const ler = (dir: string, rel: string) => readFile(join(dir, rel), 'utf8').catch(() => '')

async function mostraEmOutroEndereco(dir: string, arquivos: readonly string[]): Promise<boolean> {
  for (const rel of arquivos) {
    const sinal = REGRAS_DO_HOST.test(rel) ? OUTRO_ENDERECO : PROGRAMA.test(rel) ? TROCA_A_PAGINA : null
    if (sinal?.test(await ler(dir, rel))) return true
  }
  return false
}

/**
 * Whether the site's build takes "--base=./": it ends in that of Vite, which begins with a page of the site, and nobody has chosen
 * another base. `pular` names the folders that hold no sources.
 */
export async function aceitaBase(realRoot: string, pular: ReadonlySet<string>): Promise<boolean> {
  const { scripts, dependencies, devDependencies } = await lerPacote(realRoot)
  if (
    !/(^|\s)vite\s+build(\s(?!.*--base)[^&|;]*)?$/.test(String(scripts.build)) ||
    Object.keys({ ...dependencies, ...devDependencies }).some(nome => COM_ROTAS.test(nome)) ||
    !(await existe(join(realRoot, 'index.html')))
  )
    return false
  const fontes: string[] = []
  for await (const { rel, tipo } of andar(realRoot, { pular })) if (tipo === 'arquivo') fontes.push(rel)
  // To scripts and plugins the base is "./" on every page, which in a folder is the wrong place.
  const emPastas = fontes.some(rel => /^(?!public\/).+\/[^/]+\.html$/.test(rel))
  for (const rel of fontes.filter(rel => PROGRAMA.test(rel))) {
    const texto = await ler(realRoot, rel)
    if ((/^vite\.config\./.test(rel) ? /\bbase\s*[:,]/ : /<base\s/i).test(texto)) return false
    if (emPastas && /BASE_URL|plugin-pwa/.test(texto)) return false
  }
  return !(await mostraEmOutroEndereco(realRoot, fontes))
}

/**
 * Has the pages and style sheets in `dir` name the site's files from where they lie. With `comBase` they were built with
 * "--base=./", and have to be as without it where that wouldn't do.
 */
export async function emQualquerPasta(
  dir: string,
  arquivos: readonly string[],
  comBase: boolean,
): Promise<void> {
  if (!comBase && (await mostraEmOutroEndereco(dir, arquivos))) return
  let [linksFicam, folhasFicam] = [false, false]
  for (const rel of arquivos.filter(rel => PROGRAMA.test(rel) || /\.css$/i.test(rel))) {
    const texto = await ler(dir, rel)
    linksFicam ||= leLinks(texto)
    folhasFicam ||= COM_SELO.test(texto)
  }

  const ha = new Set(['', ...arquivos, ...pastasDe(arquivos)])
  for (const rel of arquivos) {
    const ehFolha = /\.css$/i.test(rel)
    if (ehFolha ? folhasFicam : !/\.html?$/i.test(rel)) continue
    const bytes = await readFile(join(dir, rel))
    if (!emUtf8(bytes)) continue
    const antes = bytes.toString()
    if (!ehFolha && (/<base\s/i.test(antes) || !PAGINA_INTEIRA.test(antes))) continue

    const solta = DE_QUALQUER_ENDERECO.test(rel)
    const comoEra = comBase ? daRaiz(rel) : (endereco: string) => endereco
    const relativo = aPartirDe('../'.repeat(rel.split('/').length - 1))
    const mudar = (endereco: string, de?: string) => {
      if (de === 'a' && (solta || linksFicam)) return endereco
      // An address in a variable counts from the style sheet that uses it, which may lie anywhere.
      if (de === '--' || solta) return comoEra(endereco)
      const inteiro = daRaiz(rel)(endereco)
      const [, caminho = '', resto = ''] = /^\/(?!\/)([^?#]*)(.*)/s.exec(inteiro) ?? []
      const nome = decodificar(caminho).replace(/\/$/, '')
      // The preview finds "contato.html" by the name "contato" as well, but most hosts don't.
      if (de === 'a' && !ha.has(nome) && ha.has(`${nome}.html`)) return relativo(`/${caminho}.html${resto}`)
      // What the host has besides the site stays where it is.
      return ha.has(nome) ? relativo(endereco) : endereco
    }
    const depois = ehFolha ? mudarNoCss(antes, mudar) : mudarNaPagina(antes, mudar)
    if (depois !== antes) await writeFile(join(dir, rel), depois)
  }
}
