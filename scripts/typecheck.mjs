// One TypeScript project a folder, each with only the library and the files that its code may use: a wrong import fails here.
import { spawn } from 'node:child_process'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import { root } from './prepare.mjs'

/** The districts of main/ and of renderer/. Each uses only those before it, as its `tsconfig.json` says. */
const DISTRICTS = ['base', 'aplicativo', 'site', 'claude', 'catalogos', 'scrapper']

const PROJECTS = [
  'shared',
  'bridge',
  ...DISTRICTS.map(name => `main/${name}`),
  'main',
  'main/aplicativo/vistas/pagina',
  'main/site/qualidade/pagina',
  'main/catalogos/templates/capas/pagina',
  'main/claude/estudio/pagina',
  'main/scrapper/pagina',
  ...DISTRICTS.map(name => `renderer/${name}`),
  'renderer',
  'shell',
  'shell/page',
  'test',
]

/**
 * The compiler tells of an import that leaves the district in many lines, as all that it leads to is in the
 * wrong place too. This makes one line of them.
 */
function explain(line, project) {
  const [, place, file] = /^(\S+): error TS6307: File '(.+?)'/.exec(line) ?? []
  if (!place) return line.startsWith('  ') ? [] : [line]
  const used = file.slice(root.length)
  return place.startsWith(`${project}/`)
    ? [`${place}: error: ${project}/ may not use ${used} (${DISTRICTS.join(' < ')})`]
    : []
}

async function check(project) {
  // Where a district's project remembers what it has checked.
  const memory = join('out', 'types', `${project.replaceAll('/', '-')}.json`)
  const tsc = spawn(
    process.execPath,
    [join(root, 'node_modules', 'typescript', 'bin', 'tsc'), '-p', project, '--tsBuildInfoFile', memory],
    { cwd: root, stdio: ['ignore', 'pipe', 'inherit'] },
  )
  const closed = new Promise(done => tsc.on('close', done))
  const said = (await text(tsc.stdout)).split('\n').filter(Boolean)
  return { code: await closed, errors: said.flatMap(line => explain(line, project)) }
}

const checks = await Promise.all(PROJECTS.map(check))
// A file is checked with each project that uses it, so that its errors may come several times.
for (const line of new Set(checks.flatMap(({ errors }) => errors))) console.log(line)
process.exit(checks.some(({ code }) => code !== 0) ? 1 : 0)
