// A host may show a site in a folder of its own ("cliente.com.br/loja/"), where "/contato" leads out of the site. So whatever goes
// to visitors finds the site's own files from where it lies itself, which is right in any folder and at a host's root.
import { readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { unescape as decodificar } from 'node:querystring'
import { existe } from '../../base/disco/caminhos'
import { emUtf8 } from '../../base/disco/codificacao'
import { aPartirDe, daRaiz, mudarNaPagina, mudarNoCss } from '../editor/enderecos'
import { lerPacote } from '../projetos/pacote'

/**
 * Rules that have a host show a page at other addresses than its own, from which its links would lead elsewhere. Those that only
 * send visitors on, as to HTTPS, do no harm.
 */
const REGRAS_DO_HOST = ['.htaccess', '_redirects']
const OUTRO_ENDERECO = /^\s*(?:FallbackResource\b|RewriteRule\b(?!.*\bR\b))|\s200!?\s*$/im
const COM_ROTAS = /rout(?:er|ing)|wouter/

/**
 * Whether the site's build takes "--base": it ends in that of Vite, which begins with a page of the site, and no script shows
 * other pages in its place.
 */
export async function aceitaBase(realRoot: string): Promise<boolean> {
  const { scripts, dependencies, devDependencies } = await lerPacote(realRoot)
  return (
    /(^|\s)vite\s+build(\s[^&|;]*)?$/.test(String(scripts.build)) &&
    !Object.keys({ ...dependencies, ...devDependencies }).some(nome => COM_ROTAS.test(nome)) &&
    (await existe(join(realRoot, 'index.html')))
  )
}

/** Has the pages and style sheets in `dir` name the site's files from where they lie. */
export async function emQualquerPasta(dir: string, arquivos: readonly string[]): Promise<void> {
  for (const regras of REGRAS_DO_HOST.filter(nome => arquivos.includes(nome)))
    if (OUTRO_ENDERECO.test(await readFile(join(dir, regras), 'utf8'))) return
  const ha = new Set(arquivos)
  for (const rel of arquivos) {
    // Hosts show the page 404 at any address.
    if (!/\.(?:html?|css)$/i.test(rel) || /(?:^|\/)404\.html$/i.test(rel)) continue
    const bytes = await readFile(join(dir, rel))
    if (!emUtf8(bytes)) continue
    const antes = bytes.toString()
    const relativo = aPartirDe('../'.repeat(rel.split('/').length - 1))
    const mudar = (endereco: string) => {
      const inteiro = daRaiz(rel)(endereco)
      const [, caminho = '', resto = ''] = /^\/(?!\/)([^?#]+)(.*)/s.exec(inteiro) ?? []
      const nome = decodificar(caminho)
      // The preview finds "contato.html" by the name "contato" as well, but most hosts don't.
      if (!ha.has(nome) && ha.has(`${nome}.html`)) return relativo(`/${caminho}.html${resto}`)
      return relativo(endereco)
    }
    const depois = /\.css$/i.test(rel)
      ? mudarNoCss(antes, relativo)
      : /<base\s/i.test(antes)
        ? antes
        : mudarNaPagina(antes, mudar)
    if (depois !== antes) await writeFile(join(dir, rel), depois)
  }
}
