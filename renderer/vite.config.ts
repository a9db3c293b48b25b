import { fileURLToPath } from 'node:url'
import { defineConfig, type Plugin, runnerImport } from 'vite'

const POLITICAS = fileURLToPath(new URL('../main/base/security/windows/politicas.ts', import.meta.url))

/** The page's policy stands in its document too, since a page loaded from a file has no headers to carry it. */
const politicaNaPagina: Plugin = {
  name: 'politica-na-pagina',
  apply: 'build',
  async transformIndexHtml() {
    const { module } = await runnerImport<{ CSP_APP: string }>(POLITICAS)
    // This one rule counts in headers only; in a document it would just leave a complaint in the console.
    const content = module.CSP_APP.replace(" frame-ancestors 'none';", '')
    const attrs = { 'http-equiv': 'Content-Security-Policy', content }
    return [{ tag: 'meta', injectTo: 'head-prepend', attrs }]
  },
}

/** Without this the page would ask for its letters only when it has words to show. */
const letrasAntes: Plugin = {
  name: 'letras-antes',
  apply: 'build',
  transformIndexHtml(_html, { bundle = {} }) {
    const href = Object.keys(bundle).find(arquivo => /commissioner.*woff2$/.test(arquivo))
    const attrs = { rel: 'preload', as: 'font', type: 'font/woff2', crossorigin: true, href: `./${href}` }
    return [{ tag: 'link', injectTo: 'head', attrs }]
  },
}

export default defineConfig({
  base: './',
  plugins: [politicaNaPagina, letrasAntes],
  build: {
    outDir: '../out/renderer',
    rolldownOptions: {
      checks: { bundlerTimings: false }, // Nobody who opens Mivo on a slow machine asked for them.
      // What the first screen needs comes in one piece, as each file takes its time on the way to a page.
      output: { codeSplitting: { groups: [{ name: 'inicio', tags: ['$initial'] }] } },
    },
    emptyOutDir: true,
    target: 'chrome130',
    // The page's policy allows no data: styles or scripts, and fonts are better as files of their own.
    assetsInlineLimit: 0,
    modulePreload: { polyfill: false },
    // What draws 3D models is larger than all else, and comes only with the first one.
    chunkSizeWarningLimit: 700,
  },
})
