// Builds everything into out/: the page, the bridge scripts, the programs that run beside the main process,
// and the main process twice, once for Electron and once over our own desktop layer. `main/ensaio/` is for
// source trees only.
import { readdir, rm, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { build } from 'vite'
import { root } from './prepare.mjs'
import { OVER_ELECTRON, OVER_LAYER, program } from './program.mjs'

// A test runner has another value here, and would get another build.
process.env.NODE_ENV = 'production'

/** What opens the window, and what works behind it. */
const MAIN = ['main/index.ts', 'main/servicos.ts']

const begun = Date.now()

const bridges = (await readdir(`${root}/bridge`, { withFileTypes: true }))
  .filter(entry => entry.isDirectory())
  .map(entry => entry.name)

await Promise.all([
  // Each page by itself: together they would share pieces, and either would have to load what only the other one needs.
  ...['index.html', 'controles.html'].map(page =>
    build({
      root: `${root}/renderer`,
      configFile: `${root}/renderer/vite.config.ts`,
      logLevel: 'warn',
      build: { emptyOutDir: false, rolldownOptions: { input: `${root}/renderer/${page}` } },
    }),
  ),
  program({ entry: 'main/index.ts', out: 'main/index.js', pieces: MAIN, ...OVER_ELECTRON }),
  program({ entry: 'main/ensaio/index.ts', out: 'ensaio/index.js' }),
  program({ entry: 'main/base/disco/emMassaNoFio.ts', out: 'main/arquivos.js' }),
  program({ entry: 'main/scrapper/leads/arquivoNoFio.ts', out: 'main/leads.js' }),
  program({ entry: 'main/site/fotos/conversor.ts', out: 'main/conversor.js' }),
  program({ entry: 'main/site/servidor/leituras.ts', out: 'main/leituras.cjs', format: 'cjs' }),
  program({ entry: 'main/catalogos/skills/indice.ts', out: 'main/skills.js' }),
  program({ entry: 'main/catalogos/pecas/indice.ts', out: 'main/pecas.js' }),
  program({ entry: 'main/catalogos/templates/indice.ts', out: 'main/templates.js' }),
  program({
    entry: 'shell/start.ts',
    out: 'shell/index.js',
    pieces: ['shell/app.ts', ...MAIN],
    ...OVER_LAYER,
  }),
  ...bridges.map(name =>
    program({ entry: `bridge/${name}/index.ts`, out: `bridge/${name}.cjs`, format: 'cjs', ...OVER_ELECTRON }),
  ),
])

// What an earlier build left goes last, so that an application which is running keeps its files meanwhile.
for (const built of ['main', 'ensaio', 'shell', 'bridge', 'renderer'])
  for (const file of await readdir(`${root}/out/${built}`, { recursive: true, withFileTypes: true })) {
    const path = join(file.parentPath, file.name)
    if (file.isFile() && (await stat(path)).mtimeMs < begun) await rm(path)
  }
