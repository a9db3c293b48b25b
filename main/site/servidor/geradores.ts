// Tools that run what stands in a site's pages, on this machine, to make them. To change such a page is to run a program. All
// other tools leave the pages to browsers.
import { ehScript, textosEm } from './mencionados'

/** These run all that pages are made of. They are known by their packages, or by the words that call them. */
const GERADORES = new Set(
  (
    '--ssr @11ty/eleventy @angular/ssr @builder.io/qwik-city @docusaurus/core @react-router/dev @remix-run/dev ' +
    '@solidjs/start @sveltejs/kit @tanstack/react-start @vue/server-renderer astro eleventy gatsby gridsome hexo ' +
    'metalsmith next nuxt react-static vike vite-react-ssg vite-ssg vitepress vuepress ' +
    // In these, a page's script may name a program that changes what it imports.
    '@parcel/core @vue/cli-service laravel-mix parcel parcel-bundler react-scripts webpack'
  ).split(' '),
)
/** These run what stands between the texts of a page, and leave its scripts alone: a word in the names of their packages. */
const MOLDES = /\b(?:file-include|jade|nunjucks|pug)\b/
/** Many more do so, but only behind this mark, which means nothing to browsers. */
const MARCA = '<%'

/** Nothing in such a file runs, whatever makes the pages. */
const SEM_CODIGO = /(?:^|\/)(?:\.?[^./]*|[^/]*\.(?:css|less|s[ac]ss|styl|svg|txt|webmanifest|xml))$/

/** Whether the tools of a site with such packages run a file as a part of its pages. */
export function rodaComoPagina(
  pacotes: readonly Record<string, unknown>[],
  nome: string,
  texto: string,
): boolean {
  if (SEM_CODIGO.test(nome)) return false
  const ferramentas = pacotes
    .flatMap(({ scripts, dependencies, devDependencies }) =>
      textosEm([scripts, dependencies, devDependencies]),
    )
    .flatMap(dito => dito.split(/\s+/))
  if (ferramentas.some(ferramenta => GERADORES.has(ferramenta))) return true
  return !ehScript(nome) && (texto.includes(MARCA) || ferramentas.some(ferramenta => MOLDES.test(ferramenta)))
}
