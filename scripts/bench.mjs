// Ratios, each measured in one run on the same machine, so that they mean the same everywhere: how long the application
// takes to its first words against a blank window with a line of text, what a request through gate and schema costs against
// a bare message, how late a reply's first text is against the agent library alone, what photographs and folders take
// against the image library and the system's own tools, how long a search in the public catalog takes against reading
// its texts once, and publishing a site again against uploading all of it.
import { spawn } from 'node:child_process'
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { chromium } from 'playwright-core'
import { prepare, root } from './prepare.mjs'
import { OVER_ELECTRON, OVER_LAYER, program } from './program.mjs'

const STARTS = 9
const ROUNDS = 9
const MESSAGES = 1_000
const REPLIES = 15
const SEARCHES = 33
const UPLOADS = 3
const PHOTOGRAPHS = 12
const FILES = 10_000
const FEW_ROUNDS = 3

await prepare()
await program({ entry: 'test/bench/start.ts', out: 'bench/index.js', ...OVER_LAYER })
await program({ entry: 'test/bench/agente.ts', out: 'bench/agente.js', ...OVER_LAYER })
await program({ entry: 'test/bench/envio.ts', out: 'bench/envio.js', ...OVER_LAYER })
await program({ entry: 'test/bench/arquivos.ts', out: 'bench/arquivos.js', ...OVER_LAYER })
await program({ entry: 'test/bench/preload.ts', out: 'bench/preload.cjs', format: 'cjs', ...OVER_ELECTRON })
await writeFile(join(root, 'out/bench/vazia.html'), '<!doctype html><title>vazia</title><p>vazia</p>')

const median = numbers => numbers.sort((a, b) => a - b)[numbers.length >> 1]

const now = () => performance.timeOrigin + performance.now()

/** Opens a program without a display; answers when that began, its address and data, and how to end it. */
async function open(script, { env = {}, stderr = 'inherit' } = {}) {
  const folder = await mkdtemp(join(tmpdir(), 'mivo-bench-'))
  const begun = now()
  const child = spawn(
    process.execPath,
    [join(root, script), '--headless', `--user-data-dir=${folder}/data`, '--remote-debugging-port=0'],
    {
      env: {
        PATH: process.env.PATH,
        HOME: folder,
        USERPROFILE: folder,
        ProgramFiles: process.env.ProgramFiles, // Chrome lies there on Windows.
        CLAUDE_CONFIG_DIR: folder,
        DBUS_SESSION_BUS_ADDRESS: 'disabled:',
        ...env,
      },
      stdio: ['ignore', 'pipe', stderr],
    },
  )
  const line = await new Promise(done => child.stdout.once('data', data => done(String(data))))
  return {
    begun,
    address: /http:\S+/.exec(line)?.[0],
    data: join(folder, 'data'),
    async end() {
      const ended = new Promise(done => child.once('exit', done))
      child.kill('SIGTERM')
      await ended
      await rm(folder, { recursive: true, force: true, maxRetries: 5 })
    },
  }
}

function report(name, ms, baseMs, goal) {
  const ratio = ms / baseMs
  const figures = `${ms.toFixed(0)} ms / ${baseMs.toFixed(0)} ms = ${ratio.toFixed(2)}`
  console.log(`${name}: ${figures} (goal: at most ${goal})${ratio > goal ? ' MISSED' : ''}`)
}

/** Opens a program and hands its page to `measure`. */
async function inPage(script, options, measure) {
  const running = await open(script, options)
  const browser = await chromium.connectOverCDP(running.address)
  try {
    return await measure(browser.contexts()[0].pages()[0], running)
  } finally {
    await browser.close()
    await running.end()
  }
}

/** Runs in the page: when its first words could be seen. */
const firstWords = () =>
  new Promise(done =>
    new PerformanceObserver(list => {
      const words = list.getEntries().find(({ url }) => !url)
      if (words) done(performance.timeOrigin + words.startTime)
    }).observe({ type: 'largest-contentful-paint', buffered: true }),
  )

const starts = { 'out/shell/index.js': [], 'out/bench/index.js': [] }
for (let i = 0; i < STARTS; i++)
  for (const [script, times] of Object.entries(starts))
    times.push(await inPage(script, {}, async (page, { begun }) => (await page.evaluate(firstWords)) - begun))
const [application, blank] = Object.values(starts).map(median)
report('start to the first words, against a blank window with a line of text', application, blank, 1.15)

const [bare, gated] = await inPage('out/bench/index.js', {}, async page => {
  const times = [[], []]
  for (let i = 0; i < ROUNDS; i++) {
    times[0].push(await page.evaluate(times => window.bench.nu(times), MESSAGES))
    times[1].push(await page.evaluate(times => window.bench.portao(times), MESSAGES))
  }
  return times
})
report('1,000 requests through gate and schema, against bare messages', median(gated), median(bare), 1.5)

const { medirRespostas, Modelo, modeloLocal } = await import(pathToFileURL(join(root, 'out/bench/agente.js')))
const model = await Modelo.subir()
// Where there is no sandbox, each agent complains of that.
const quiet = { env: modeloLocal(model), stderr: 'ignore' }
const { aplicacao, biblioteca } = await inPage('out/shell/index.js', quiet, (page, { data }) =>
  medirRespostas(page, data, model, REPLIES),
)
model.fechar()
report('first text of a reply, against the agent library alone', median(aplicacao), median(biblioteca), 1.2)

const { medirCopias, medirFotos } = await import(pathToFileURL(join(root, 'out/bench/arquivos.js')))
const photographs = await medirFotos(PHOTOGRAPHS, FEW_ROUNDS)
report(
  'photographs to light WebP, against the image library on all cores',
  median(photographs.mivo),
  median(photographs.biblioteca),
  1.2,
)
// Windows has other tools.
if (process.platform !== 'win32') {
  const { copias, comparacoes } = await medirCopias(FILES, FEW_ROUNDS)
  const diff = median(comparacoes.sistema)
  report(
    'bringing 10,000 files in, against copying them twice',
    median(copias.mivo),
    median(copias.sistema),
    1.3,
  )
  report('comparing them byte by byte, against diff', median(comparacoes.mivo), diff, 1.5)
  report('a hint of what differs, against diff', median(comparacoes.aviso), diff, 1.5)
}

const skills = Array.from({ length: 40_000 }, (_, i) => ({
  nome: `skill-${i}`,
  descricao: `${'what a site needs, done with care '.repeat(7)}${i}`,
  ...{ repo: `owner${i % 900}/skills`, caminho: `skills/${i}`, ramo: 'main', autor: 'owner' },
  ...{ categoria: 'design', tags: ['web'], estrelas: i % 5_000, licenca: 'MIT', livre: i % 4 > 0 },
}))
const searches = await inPage('out/shell/index.js', {}, async (page, { data }) => {
  await mkdir(join(data, 'catalogo'), { recursive: true })
  await writeFile(join(data, 'catalogo/skills-indice.json'), JSON.stringify(skills))
  return page.evaluate(async searches => {
    const times = []
    for (let i = 0; i < searches; i++) {
      const begun = performance.now()
      await window.mivo.catalogo.skills({ texto: ['site care', 'skill-3', 'w'][i % 3] })
      times.push(performance.now() - begun)
    }
    return times.slice(3)
  }, SEARCHES)
})
const readings = Array.from({ length: ROUNDS }, () => {
  const begun = performance.now()
  skills.filter(({ descricao }) => descricao.toLowerCase().includes('nowhere'))
  return performance.now() - begun
})
report('a search in 40,000 skills, against reading their texts', median(searches), median(readings), 5)

const { medirEnvios, temFtp } = await import(pathToFileURL(join(root, 'out/bench/envio.js')))
const uploads = [
  ['2,000 files near', 2_000, 0, 1.2],
  ['100 files at a host 20 ms away', 100, 20, 1.1],
]
// The server is there on Linux alone.
for (const [what, files, delay, goal] of temFtp() ? uploads : []) {
  const { mivo, biblioteca } = await medirEnvios(files, delay, UPLOADS)
  report(`publishing ${what} again, against the FTP library alone`, median(mivo), median(biblioteca), goal)
}
