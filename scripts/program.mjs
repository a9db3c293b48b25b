import { basename } from 'node:path'
import { build } from 'vite'
import { pageScript } from './page-script.mjs'
import { root } from './prepare.mjs'

/** Packages that stay packages at run time: they carry files of their own or load their parts late. */
const EXTERNAL = ['electron-updater', '@anthropic-ai/claude-agent-sdk', 'sharp']

/** Over our own desktop layer the name 'electron' stands for the layer; otherwise for Electron itself. */
export const OVER_LAYER = { alias: { electron: `${root}/shell/index.ts` } }
export const OVER_ELECTRON = { external: ['electron'] }

/**
 * Bundles a program for Node or for the world before a page: `out/OUT` from one entry. Each of the `pieces` is a module that
 * becomes one file with all that it needs: what many late parts share would come in dozens otherwise, each of which takes
 * its time to open.
 */
export function program({ entry, out, format = 'es', alias = {}, external = [], pieces = [] }) {
  const groups = pieces.map(module => ({
    name: basename(module, '.ts'),
    test: id => id.replaceAll('\\', '/').endsWith(`/${module}`),
  }))
  return build({
    root,
    configFile: false,
    logLevel: 'warn',
    publicDir: false,
    plugins: [pageScript],
    resolve: { alias },
    ssr: { noExternal: true, external: [...EXTERNAL, ...external] },
    build: {
      ssr: true,
      target: 'node20',
      outDir: 'out',
      emptyOutDir: false,
      minify: false,
      rollupOptions: {
        checks: { bundlerTimings: false }, // Nobody who opens Mivo on a slow machine asked for them.
        input: entry,
        external: [...EXTERNAL, ...external],
        output: {
          format,
          entryFileNames: out,
          chunkFileNames: `${out.split('/')[0]}/[name]-[hash].js`,
          ...(groups.length && { codeSplitting: { groups } }),
        },
      },
    },
  })
}
