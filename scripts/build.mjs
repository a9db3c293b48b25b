// Builds everything into out/: the page, the bridge scripts, and the main process twice, once for Electron and
// once over our own desktop layer, whose only difference is what the name 'electron' stands for.
import { readdir } from 'node:fs/promises'
import { fileURLToPath } from 'node:url'
import { build } from 'vite'

const root = fileURLToPath(new URL('..', import.meta.url))

/** Packages that stay packages at run time: they carry files of their own or load their parts late. */
const EXTERNAL = ['electron-updater', 'playwright-core']

/** A program for Node or for the preload world: one file from one entry. */
function program({ entry, out, format = 'es', alias = {}, external = [] }) {
  return build({
    root,
    configFile: false,
    logLevel: 'warn',
    publicDir: false,
    resolve: { alias },
    ssr: { noExternal: true, external },
    build: {
      ssr: true,
      target: 'node20',
      outDir: 'out',
      emptyOutDir: false,
      minify: false,
      rollupOptions: {
        input: entry,
        external,
        output: { format, entryFileNames: out, chunkFileNames: `${out.split('/')[0]}/[name]-[hash].js` },
      },
    },
  })
}

const bridges = (await readdir(`${root}/bridge`, { withFileTypes: true })).filter(e => e.isDirectory()).map(e => e.name)

await Promise.all([
  build({ root: `${root}/renderer`, configFile: `${root}/renderer/vite.config.ts`, logLevel: 'warn' }),
  program({ entry: 'main/index.ts', out: 'main/index.js', external: [...EXTERNAL, 'electron'] }),
  program({
    entry: 'shell/start.ts',
    out: 'shell/index.js',
    external: EXTERNAL,
    alias: { electron: `${root}/shell/index.ts` },
  }),
  ...bridges.map(name =>
    program({ entry: `bridge/${name}/index.ts`, out: `bridge/${name}.cjs`, format: 'cjs', external: ['electron'] }),
  ),
])
