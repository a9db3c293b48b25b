/*
 * Runs real sites from start to stop: each test writes a small site into a temporary folder, asks
 * for it through iniciarSite and checks the answer, the processes still alive and what a recording
 * Palco heard. The development server in SERVIDOR appends its process number to a file in the
 * site's folder; rodando reads that file and keeps the numbers still alive, so a server left
 * behind shows. All sites share one temporary folder and one list of ids, and after each test
 * everything in that list is stopped.
 */
import { access, mkdir, mkdtemp, readFile, realpath, rm, writeFile } from 'node:fs/promises'
import { createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as pausa } from 'node:timers/promises'
import { afterAll, afterEach, beforeAll, describe, expect, test, vi } from 'vitest'
import type { EtapaDoDev } from '../../../shared/registros/sites'
import { vive } from '../../../test/apoio/processo'
import { umaPorta } from '../../../test/apoio/servidor'
import { emDados, usarPastaDeDados } from '../../base/disco/dados'
import { encerrarOrfaos } from '../../base/processos/orfaos'
import { entrarEmCena } from '../projetos/cena'
import type { ProjectRecord } from '../projetos/projeto'
import { scaffoldProject } from '../scaffold/scaffold'
import { lanAddress, portaLivre, probeLanEscape } from './portas'
import { iniciarSite, pararSite, portaDoSite, urlDoDevServer } from './servidores'
import type { Palco } from './subida'
import { urlDoSite } from './urlDoSite'

const PARADO = { running: false, port: null, url: null }

/** Begins each script of a site: `rodando` knows it by its number. */
const ANOTAR = "import { appendFileSync } from 'node:fs'; appendFileSync('pids', process.pid + ' ')"

/** A development server that takes its time to open and to end, as real ones do. */
const SERVIDOR = `
  ${ANOTAR}
  import { createServer } from 'node:http'
  const depoisDe = nome => Number(process.argv[process.argv.indexOf(nome) + 1])
  console.log('\\u001b[32m' + JSON.stringify(process.env))
  const servidor = createServer((pedido, resposta) => {
    if (pedido.url === '/morra') throw new TypeError('página inválida')
    resposta.end('o site')
  })
  const porta = depoisDe('--port')
  const abrir = () => servidor.listen(porta, process.env.npm_package_config_endereco, () => console.log('http://localhost:' + porta))
  setTimeout(abrir, 100)
  process.on('SIGTERM', () => setTimeout(process.exit, 100))
`

let pasta: string
beforeAll(async () => {
  // The temporary folder may itself lie behind a link, as on macOS, so the real path is taken once
  // and every realRoot is built from it.
  pasta = await realpath(await mkdtemp(join(tmpdir(), 'servidores-')))
  vi.stubEnv('HOME', pasta)
  // Must be set before any site starts: the first test looks for this name in the environment that
  // the site's server prints.
  vi.stubEnv('SEGREDO', 'só nosso')
})
afterAll(async () => {
  vi.unstubAllEnvs()
  await rm(pasta, { recursive: true, force: true, maxRetries: 5 })
})

// Goes through the sites of earlier tests too, which does no harm: for a site without a server,
// pararSite finds nothing to stop and still resolves. It also ends what a failed test left
// running.
afterEach(() => Promise.all(criados.map(pararSite)))

const criados: string[] = []
/** A site whose packages are there. */
async function criar(pacote: object | null, extras: Partial<ProjectRecord> = {}): Promise<ProjectRecord> {
  // The id is taken and recorded before the first await, so overlapping calls can't get the same
  // one. Nothing is ever removed from the list, so its length is always a fresh number.
  const id = `site-${criados.length}`
  criados.push(id)
  // The spaces make every start cope with a path that falls apart where it isn't quoted.
  const realRoot = join(pasta, id, 'site - Copy')
  await mkdir(join(realRoot, 'node_modules'), { recursive: true })
  await writeFile(join(realRoot, 'index.html'), id)
  await writeFile(join(realRoot, 'dev.mjs'), SERVIDOR)
  // A package overrides the vite default, so one with `devDependencies: {}` has nothing to
  // install. With null no package.json is written at all.
  const texto = JSON.stringify({ devDependencies: { vite: '*' }, ...pacote })
  if (pacote) await writeFile(join(realRoot, 'package.json'), texto)
  const createdAt = new Date().toISOString()
  return { id, name: id, root: realRoot, realRoot, fingerprint: { dev: 0, ino: 0 }, createdAt, ...extras }
}
const comServidor = (config = { endereco: '127.0.0.1' }) =>
  criar({ config, scripts: { dev: 'node dev.mjs' } })

async function rodando({ realRoot }: ProjectRecord): Promise<number[]> {
  const anotados = await readFile(join(realRoot, 'pids'), 'utf8').catch(() => '')
  // Each number is written with a space after it, so '41 52 ' splits into '41', '52' and ''. The
  // empty piece has to go, or Number would turn it into process 0.
  const pids = anotados.split(' ').filter(Boolean).map(Number)
  const vivos = await Promise.all(pids.map(vive))
  return pids.filter((_, i) => vivos[i])
}

function plateia() {
  const etapas: EtapaDoDev[] = []
  const mostradas: number[] = []
  const bloqueios: string[] = []
  let log = ''
  const palco: Palco = {
    log: texto => (log += texto),
    etapa: etapa => etapas.push(etapa),
    mostrar: async porta => void mostradas.push(porta),
    bloqueou: mensagem => bloqueios.push(mensagem),
  }
  // The log is a string that gets replaced as it grows, so a function reads it; handing out the
  // value here would give '' for ever.
  return { palco, etapas, mostradas, bloqueios, log: () => log }
}

test('a site runs with the least environment, keeps its address over a restart and leaves nothing behind', async () => {
  const porta = await umaPorta()
  const site = await comServidor()
  const { palco, etapas, mostradas, log } = plateia()
  const noAr = await iniciarSite(site, porta, palco)
  expect(noAr).toEqual({ running: true, port: porta, url: `http://127.0.0.1:${porta}` })
  expect(await (await fetch(`${noAr.url}`)).text()).toBe('o site')
  expect(urlDoDevServer(site.id)).toBe(noAr.url)
  expect(log()).toContain('npm_lifecycle_event')
  for (const janela of ['BROWSER', 'LAUNCH_EDITOR']) expect(log()).toContain(`"${janela}":"none"`)
  // The server prints a colour code and then its whole environment, so this fails if the secret
  // reaches it or if the codes reach the person.
  expect(log()).not.toMatch(/SEGREDO|\u001b/)

  // The old server is stopped before the new one starts, which frees the port for the same
  // address. SERVIDOR takes 100 ms to end on SIGTERM, so a stop that didn't wait would show as a
  // second process or a taken port.
  expect(await iniciarSite(site, porta, palco)).toEqual(noAr)
  expect(await rodando(site)).toHaveLength(1)
  await pararSite(site.id)
  expect(await rodando(site)).toEqual([])
  expect(await portaLivre(porta)).toBe(true)
  expect(urlDoDevServer(site.id)).toBeNull()

  const subida = [
    { passo: 'subindo', detalhe: `localhost:${porta}` },
    { passo: 'no-ar', porta },
  ]
  expect(etapas).toEqual([...subida, ...subida])
  expect(mostradas).toEqual([porta, porta])
  expect(log().match(/\n\[dev server (encerrado|encerrou com código \d+)\]\n/g)).toHaveLength(2)
})

test.skipIf(process.platform === 'win32')(
  'what a killed application has left ends at the next start',
  async () => {
    usarPastaDeDados(pasta)
    const arquivo = emDados('processos')
    const site = await comServidor()
    await iniciarSite(site, await umaPorta(), plateia().palco)
    // The file may not be there yet, or not be complete, when the start resolves; a failed read or
    // parse just leads to another try.
    const anotados: object[] = await vi.waitFor(async () => JSON.parse(await readFile(arquivo, 'utf8')))
    await encerrarOrfaos()
    expect(await rodando(site)).toHaveLength(1)
    // The first call spared the site because the application that started it still runs. With
    // `pai` set to 0 the same entries look like those of one that is gone.
    await writeFile(arquivo, JSON.stringify(anotados.map(anotado => ({ ...anotado, pai: 0 }))))
    await encerrarOrfaos()
    expect(await rodando(site)).toEqual([])
  },
)

test('a site goes to the next port when another program takes its own just before', async () => {
  const porta = await umaPorta()
  const { palco, etapas, mostradas } = plateia()
  const outro = createServer()
  const etapa = (nova: EtapaDoDev) => {
    // This step comes after the port was found free and before the server is started, which is the
    // gap that the test needs. The check on `listening` keeps the second 'subindo' from calling
    // listen again, which would throw.
    if (nova.passo === 'subindo' && !outro.listening) outro.listen(porta, '127.0.0.1')
    palco.etapa(nova)
  }
  const noAr = await iniciarSite(await comServidor(), porta, { ...palco, etapa })
  outro.close()
  expect(await (await fetch(`${noAr.url}`)).text()).toBe('o site')
  expect(noAr.port).toBeGreaterThan(porta)
  expect(mostradas).toEqual([noAr.port])
  expect(etapas.map(({ passo }) => passo)).toEqual(['subindo', 'subindo', 'no-ar'])
})

test('a server that dies is forgotten, and the page hears why', async () => {
  const porta = await umaPorta()
  const site = await comServidor()
  const { palco, etapas } = plateia()
  const { url } = await iniciarSite(site, porta, palco)
  // The error is thrown inside the request handler, where nothing catches it, so the process dies
  // without an answer and the fetch itself fails.
  await fetch(`${url}/morra`).catch(() => {})
  const detalhe = 'o servidor do site encerrou: TypeError: página inválida'
  await vi.waitFor(() => expect(etapas.at(-1)).toEqual({ passo: 'falhou', detalhe }), 3_000)
  // Needs no waiting: acompanhar takes the server out of the map before it reports 'falhou'.
  expect(urlDoDevServer(site.id)).toBeNull()
})

test('a server that never gets to listen fails the start at once', async () => {
  const porta = await umaPorta()
  const { palco, etapas } = plateia()
  expect(await iniciarSite(await criar({ scripts: { dev: 'vitte' } }), porta, palco)).toEqual(PARADO)
  expect(etapas.at(-1)).toMatchObject({ passo: 'falhou', detalhe: expect.stringContaining('vitte') })
})

test.skipIf(!lanAddress())('a server open to the local network is ended', async () => {
  const porta = await umaPorta()
  const site = await comServidor({ endereco: '0.0.0.0' })
  const { palco, etapas, bloqueios } = plateia()
  expect(await iniciarSite(site, porta, palco)).toEqual(PARADO)
  const detalhe = `o dev server do projeto abriu na rede local (${lanAddress()}:${porta}) e foi encerrado. verifique server.host no vite.config`
  // A single 'subindo' shows that no other port was tried: subir goes on only when the reason is a
  // port already in use.
  expect(etapas.map(({ passo }) => passo)).toEqual(['subindo', 'falhou'])
  expect(etapas.at(-1)).toEqual({ passo: 'falhou', detalhe })
  expect(bloqueios).toEqual([detalhe])
  expect(urlDoDevServer(site.id)).toBeNull()
  expect(await rodando(site)).toEqual([])
})

test('a site is looked at as its files are now, also when nobody runs it', async () => {
  const fim = new AbortController()
  const olhar = (site: ProjectRecord) => urlDoSite(site, fim.signal)
  const rodar = async (site: ProjectRecord) => iniciarSite(site, await umaPorta(), plateia().palco)

  const comDev = await comServidor()
  expect(await olhar(comDev)).toEqual({ falta: 'o site não está no ar (clique em "rodar")' })
  await rodar(comDev)
  expect(await olhar(comDev)).toEqual({ url: urlDoDevServer(comDev.id) })

  const construido = await criar({
    scripts: { build: `node -e "fs.cpSync('index.html', 'dist/index.html')"` },
    devDependencies: {},
  })
  expect((await rodar(construido)).running).toBe(true)
  // It runs, but from what the build made, which may be older than the files, so a reason comes
  // back instead of an address.
  expect(await olhar(construido)).toEqual({ falta: expect.stringContaining('foi construído antes') })

  const simples = await criar(null)
  const lugar = await olhar(simples)
  if (!('url' in lugar)) throw new Error(lugar.falta)
  expect(await (await fetch(lugar.url)).text()).toBe(simples.id)
  fim.abort()
  // The server opened just for this look lives as long as the signal. Closing takes a moment,
  // hence the repeated tries until the connection is refused.
  await vi.waitFor(() => expect(fetch(lugar.url)).rejects.toThrow())
})

test('whatever fails on the way, the page hears of it', async () => {
  const { palco, etapas, log } = plateia()
  // npm may echo the command, but that has 40+2 in it; a line with 42 can only come from the
  // script having run.
  const build = 'node -e "console.log(40+2);process.exit(2)"'
  expect(await iniciarSite(await criar({ scripts: { build } }), null, palco)).toEqual(PARADO)
  expect(log()).toContain('\n42\n')
  expect(etapas.at(-1)).toEqual({ passo: 'falhou', detalhe: 'o build do template falhou' })

  // For plain files iniciarSite awaits the preview itself, so its failure is both reported as a
  // step and thrown. With a development server it would be tried again instead.
  const mostrar = () => Promise.reject(new Error('sem janela'))
  const inicio = iniciarSite(await criar(null, { tipo: 'estatico' }), null, { ...palco, mostrar })
  await expect(inicio).rejects.toThrow('sem janela')
  expect(etapas.at(-1)).toEqual({ passo: 'falhou', detalhe: 'não consegui abrir o site' })
})

describe('requests that overlap', () => {
  test('of several starts the newest counts and answers for all', async () => {
    const porta = await umaPorta()
    const site = await comServidor()
    const { palco, etapas } = plateia()
    const inicios = [iniciarSite(site, porta, palco), iniciarSite(site, porta, palco)]
    // The process notes its number at once but listens 100 ms later, so the third start gets in
    // before the second has said 'no-ar'.
    await vi.waitFor(async () => expect(await rodando(site)).toHaveLength(1), 10_000)
    inicios.push(iniciarSite(site, porta, palco))
    const respostas = await Promise.all(inicios)
    // A start that was overtaken answers with the result of the newest request, so all three get
    // the same address.
    expect(respostas).toEqual(Array(3).fill({ running: true, port: porta, url: urlDoDevServer(site.id) }))
    expect(await rodando(site)).toHaveLength(1)
    expect(etapas.filter(({ passo }) => passo !== 'subindo')).toEqual([{ passo: 'no-ar', porta }])
  })

  test('a stop ends a start, also while npm installs, and the next start installs anew', async () => {
    const porta = await umaPorta()
    const site = await criar({
      scripts: { preinstall: 'node pre.mjs', build: 'node -e 0' },
      devDependencies: {},
    })
    await rm(join(site.realRoot, 'node_modules'), { recursive: true })
    // Never ends by itself, so npm is sure to be still installing when the stop comes.
    await writeFile(join(site.realRoot, 'pre.mjs'), `${ANOTAR}; setInterval(() => {}, 1000)`)
    const { palco, etapas, log } = plateia()
    const inicio = iniciarSite(site, porta, palco)
    await vi.waitFor(async () => expect(await rodando(site)).toHaveLength(1), 10_000)
    await pararSite(site.id)
    expect(await inicio).toEqual(PARADO)
    expect(await rodando(site)).toEqual([])
    // Only 'instalando' got through. What the aborted start reports afterwards is held back, so a
    // stop doesn't look like a failure.
    expect(etapas).toHaveLength(1)

    await writeFile(join(site.realRoot, 'pre.mjs'), '')
    await mkdir(join(site.realRoot, 'dist'))
    // The build script does nothing, so this page, put there by hand, is what gets served.
    await writeFile(join(site.realRoot, 'dist', 'index.html'), 'construído')
    const { url } = await iniciarSite(site, porta, palco)
    expect(log()).toContain('[dependências prontas]')
    expect(await (await fetch(`${url}`)).text()).toBe('construído')
    await pararSite(site.id)
    expect(portaDoSite(site.id)).toBeUndefined()
  }, 60_000)

  test('a site that comes up late leaves the preview to the newer one, whose address is another', async () => {
    const porta = await umaPorta()
    const lento = await comServidor()
    const novo = await criar(null, { tipo: 'estatico' })
    const { palco, etapas, mostradas } = plateia()
    // Both calls run before either start does any work, so `novo` is already the site in view and
    // no step of `lento` reaches the Palco.
    const [um, outro] = await Promise.all([iniciarSite(lento, porta, palco), iniciarSite(novo, porta, palco)])
    expect([um.running, outro.running]).toEqual([true, true])
    expect(um.port).not.toBe(outro.port)
    expect(mostradas).toEqual([outro.port])
    expect(etapas).toEqual([{ passo: 'no-ar', porta: outro.port }])

    await Promise.all([pararSite(lento.id), pararSite(novo.id)])
    const depois = await iniciarSite(await criar(null), porta, palco)
    // Browsers keep storage and service workers by address, port included, so a third site must
    // not inherit either port, even though both are free again.
    expect([um.port, outro.port]).not.toContain(depois.port)
  })

  test('a site that the person has left for another one comes up in silence', async () => {
    const site = await comServidor()
    const { palco, etapas, mostradas, log } = plateia()
    const inicio = iniciarSite(site, await umaPorta(), palco)
    entrarEmCena('outro')
    expect((await inicio).running).toBe(true)
    expect([etapas, mostradas, log()]).toEqual([[], [], ''])
  })

  test('a stop ends the tries of a preview that won’t load', async () => {
    const porta = await umaPorta()
    const site = await comServidor()
    let tentativas = 0
    const { palco } = plateia()
    const mostrar = async () => {
      tentativas++
      throw new Error('sem janela')
    }
    await iniciarSite(site, porta, { ...palco, mostrar })
    await pararSite(site.id)
    // The first try fails before iniciarSite resolves. These 600 ms and the 100 that the server
    // takes to end on SIGTERM outlast the 700 ms between tries, so a second try would be counted.
    await pausa(600)
    expect(tentativas).toBe(1)
  })
})

test('a new site is installed, also after an install that was cut off, and stays on this machine', async () => {
  const porta = await umaPorta()
  const site = await criar(null)
  const modulos = join(site.realRoot, 'node_modules')
  for (const feito of [modulos, join(site.realRoot, 'index.html')]) await rm(feito, { recursive: true })
  // In Vite, `host: true` means listening on all addresses; the last check demands that the
  // network still can't reach the site.
  await writeFile(join(site.realRoot, 'vite.config.js'), 'export default { server: { host: true } }')
  await scaffoldProject(site.realRoot, 'Padaria da Lú')

  const { palco, etapas } = plateia()
  const cortada = iniciarSite(site, porta, palco)
  // Looks every 5 ms to catch the install halfway, when the folder exists but its packages aren't
  // all there. The second 'instalando' below proves that such a folder isn't taken for a finished
  // one.
  await vi.waitFor(() => access(join(modulos, 'vite')), { timeout: 30_000, interval: 5 })
  const noAr = await iniciarSite(site, porta, palco)
  expect(await cortada).toEqual(noAr)
  expect(etapas.map(({ passo }) => passo)).toEqual(['instalando', 'instalando', 'subindo', 'no-ar'])
  expect(await (await fetch(`${noAr.url}`)).text()).toContain('Padaria da Lú')
  const deOutro = await fetch(`${noAr.url}/src/form.js`, { headers: { origin: 'http://127.0.0.1:1' } })
  expect(deOutro.headers.get('access-control-allow-origin')).toBeNull()
  expect(await probeLanEscape(porta)).toBe(false)
}, 60_000)
