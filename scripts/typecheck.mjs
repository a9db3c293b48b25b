// One TypeScript project a folder, each with only the library its code may use: a wrong import fails here.
import { spawn } from 'node:child_process'
import { fileURLToPath } from 'node:url'

const root = fileURLToPath(new URL('..', import.meta.url))
const PROJECTS = [
  'shared',
  'bridge',
  'main',
  'main/vistas/pagina',
  'main/qualidade/pagina',
  'main/mercado/capas/pagina',
  'main/estudio/pagina',
  'main/scrapper/pagina',
  'renderer',
  'shell',
  'shell/page',
  'test',
]

const codes = await Promise.all(
  PROJECTS.map(
    project =>
      new Promise(done => {
        const tsc = spawn(process.execPath, [`${root}/node_modules/typescript/bin/tsc`, '-p', project], {
          cwd: root,
          stdio: 'inherit',
        })
        tsc.on('close', done)
      }),
  ),
)
process.exit(codes.some(code => code !== 0) ? 1 : 0)
