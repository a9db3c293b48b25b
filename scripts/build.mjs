// Builds everything into out/: the page, the bridge scripts, and the main process twice, once for Electron and
// once over our own desktop layer.
import { readdir, rm } from 'node:fs/promises'
import { build } from 'vite'
import { OVER_ELECTRON, OVER_LAYER, program, root } from './program.mjs'

await rm(`${root}/out`, { recursive: true, force: true })

const bridges = (await readdir(`${root}/bridge`, { withFileTypes: true }))
  .filter(entry => entry.isDirectory())
  .map(entry => entry.name)

await Promise.all([
  build({ root: `${root}/renderer`, configFile: `${root}/renderer/vite.config.ts`, logLevel: 'warn' }),
  program({ entry: 'main/index.ts', out: 'main/index.js', ...OVER_ELECTRON }),
  program({ entry: 'shell/start.ts', out: 'shell/index.js', ...OVER_LAYER }),
  ...bridges.map(name =>
    program({ entry: `bridge/${name}/index.ts`, out: `bridge/${name}.cjs`, format: 'cjs', ...OVER_ELECTRON }),
  ),
])
