import { mkdir, readdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { ligar, pastaDoTeste } from '../../../test/apoio/pasta'
import { sitesDoTeste } from '../../../test/apoio/sitesDoTeste'
import { findNodeRuntime } from '../../aplicativo/maquina/node'
import { existe } from '../../base/disco/caminhos'
import { buildProjeto } from './build'

const KB = 1_024

/** A site with this script for its build, which may call `escrever(name, bytes)`. */
async function criar(script: string | null, pacote: object = {}): Promise<string> {
  const site = join(await pastaDoTeste(), 'site')
  await mkdir(join(site, 'deploy'), { recursive: true })
  if (script === null) return site
  await writeFile(
    join(site, 'package.json'),
    JSON.stringify({ scripts: { build: 'node build.mjs' }, ...pacote }),
  )
  const escrever = `
    import fs from 'node:fs'
    import { dirname } from 'node:path'
    const escrever = (nome, bytes = 1) => {
      fs.mkdirSync(dirname(nome), { recursive: true })
      fs.writeFileSync(nome, Buffer.alloc(bytes))
    }`
  await writeFile(join(site, 'build.mjs'), `${escrever}\n${script}`)
  return site
}

async function construir(realRoot: string, tipo?: 'estatico', versao = async () => 0) {
  let log = ''
  const resultado = await buildProjeto(
    { realRoot, tipo },
    (await findNodeRuntime())!,
    versao,
    texto => (log += texto),
  )
  return { ...resultado, log }
}

test('a site may be as heavy as the budget, and each limit that it passes is told', async () => {
  const site = await criar(`
    const [mais = 0] = fs.existsSync('mais') ? [1] : []
    escrever('deploy/index.html', 1024)
    escrever('deploy/a.js', ${200 * KB})
    escrever('deploy/partes/b.MJS', ${250 * KB} + mais)
    escrever('deploy/a.js.map', ${900 * KB})
    escrever('deploy/estilo.css', ${150 * KB} + 600 * mais)
    escrever('deploy/fotos/fachada.JPG', ${400 * KB} + 5000 * mais)
    escrever('deploy/fotos/balcao.webp', ${400 * KB})
    escrever('deploy/Thumbs.db', ${900 * KB})`)
  await writeFile(join(site, 'grande.js'), Buffer.alloc(900 * KB))
  await ligar(join(site, 'grande.js'), join(site, 'deploy', 'atalho.js'))

  const cabe = await construir(site)
  expect(cabe).toMatchObject({ ok: true, estouros: [] })
  expect(cabe.peso).toMatchObject({ js: 450 * KB, css: 150 * KB, total: 2_301 * KB })
  expect(cabe.log).toMatch(
    /^\n\[build de produção\]\n.+\n\[peso\] js 450 KB · css 150 KB · total 2301 KB\n$/s,
  )

  await writeFile(join(site, 'mais'), '')
  const passa = await construir(site)
  const estouros = [
    'JS em 450 KB (teto 450 KB)',
    'CSS em 151 KB (teto 150 KB)',
    'imagem fachada.JPG em 405 KB (teto 400 KB)',
  ]
  expect(passa).toMatchObject({ ok: false, estouros })
  expect(passa.log).toContain(`\n[orçamento estourado]\n  ${estouros.join('\n  ')}\n`)
})

test('what comes after the page, as a 3D model does, isn’t counted against its budget', async () => {
  const site = await criar(`
    escrever('deploy/index.html')
    fs.writeFileSync('deploy/index.html', '<script type="module">import("/a.js")</script>')
    escrever('deploy/modelos/cadeira/textures/tecido.png', ${900 * KB})
    escrever('deploy/modelos/cadeira/cadeira.gltf')
    for (const nome of ['girar', 'comum']) escrever('deploy/' + nome + '.js', ${400 * KB})
    fs.writeFileSync('deploy/a.js', 'import{b}from"./comum.js";addEventListener("scroll",()=>import("./girar.js"))')`)
  expect(await construir(site)).toMatchObject({ ok: true, estouros: [], peso: { js: 400 * KB + 77 } })
  await writeFile(
    join(site, 'build.mjs'),
    `${await readFile(join(site, 'build.mjs'), 'utf8')}
    fs.appendFileSync('deploy/comum.js', 'import"./girar.js"')`,
  )
  expect(await construir(site)).toMatchObject({ ok: false, estouros: ['JS em 800 KB (teto 450 KB)'] })
})

test.each<[string, string | null, string[], string?]>([
  [
    'the script fails, and told why after much else',
    `console.log('x'.repeat(3e6)); console.error('\\u001b[31mfalta a logo\\u001b[0m'); process.exitCode = 2`,
    [],
    'falta a logo\n',
  ],
  ['it leaves nothing', '', ['o build não deixou nenhum arquivo na pasta "deploy"']],
  [
    'it takes the folder away',
    `fs.rmdirSync('deploy')`,
    ['o build não deixou nenhum arquivo na pasta "deploy"'],
  ],
  [
    'there is no script, but one in a folder above',
    null,
    ['o site não tem um script de build. peça um ao agente'],
  ],
])('a build has not passed when %s', async (_, script, estouros, fim = `[${estouros[0]}]\n`) => {
  const site = await criar(script)
  const build = `node -e "fs.writeFileSync('site/deploy/index.html', 'alheio')"`
  await writeFile(join(site, '..', 'package.json'), JSON.stringify({ scripts: { build } }))
  const { log, ...resultado } = await construir(site)
  expect(resultado).toMatchObject({ ok: false, estouros, peso: null })
  expect(log.endsWith(fim)).toBe(true)
  expect(log.length).toBeLessThan(5_000)
})

test('of two builds of a site that never ran the second waits, and its packages are installed once', async () => {
  const site = await criar(
    `fs.appendFileSync('passos', 'de ')
     await import('vitrine')
     setTimeout(() => { escrever('deploy/index.html'); fs.appendFileSync('passos', 'ate ') }, 200)`,
    { dependencies: { vitrine: 'file:vitrine' } },
  )
  await mkdir(join(site, 'vitrine'))
  await writeFile(
    join(site, 'vitrine', 'package.json'),
    '{"name":"vitrine","version":"1.0.0","main":"index.js"}',
  )
  await writeFile(join(site, 'vitrine', 'index.js'), '')
  const [um, outro] = await Promise.all([construir(site), construir(site)])
  expect([um.ok, outro.ok]).toEqual([true, true])
  expect(await readFile(join(site, 'passos'), 'utf8')).toBe('de ate de ate ')
  expect(um.log).toContain('[dependências prontas]')
  expect(outro.log).not.toContain('[dependências prontas]')
})

test('a build that leaves the site elsewhere takes the place of the one before', async () => {
  const site = await criar(`escrever('dist/index.html', 7)`)
  await writeFile(join(site, 'deploy', 'velha.html'), 'antes')
  expect(await construir(site)).toMatchObject({ ok: true, peso: { total: 7 } })
  expect(await readdir(join(site, 'deploy'))).toEqual(['index.html'])
})

test('finished pages go as they are, without what visitors mustn’t see', async () => {
  const site = join(await pastaDoTeste(), 'site')
  const arquivos = {
    'index.html':
      '<link rel="stylesheet" href="css/a.css"><a href="card%C3%A1pio.pdf">Padaria</a><h1>Padaria</h1>',
    ...{ 'cardápio.pdf': '', 'contrato.pdf': '', 'senhas.txt': '', 'robots.txt': '' },
    'css/a.css': '',
    '.htaccess': '',
    LICENSE: '',
    ...{ '.env': '', '.mcp.json': '', 'CLAUDE.md': '', '.claude/a.md': '', 'deploy/velha.html': '' },
    // The page is finished all the same: this build is only its author's.
    'package.json': '{"scripts":{"build":"gulp"}}',
  }
  for (const [rel, texto] of Object.entries(arquivos)) {
    await mkdir(join(site, rel, '..'), { recursive: true })
    await writeFile(join(site, rel), texto)
  }
  expect(await construir(site, 'estatico')).toMatchObject({ ok: true, estouros: [] })
  expect((await readdir(join(site, 'deploy'))).sort()).toEqual(
    ['.htaccess', 'LICENSE', 'cardápio.pdf', 'css', 'index.html', 'robots.txt'].sort(),
  )
})

test('a build sees one state of the site: it is made anew when the site changes meanwhile, and refused if that goes on', async () => {
  // It has copied one page when the site changes, and the other one after that.
  const site = await criar(`
    escrever('deploy/index.html')
    fs.copyFileSync('um.html', 'deploy/um.html')
    fs.writeFileSync('metade', '')
    while (!fs.existsSync('siga')) Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 10)
    fs.copyFileSync('dois.html', 'deploy/dois.html')
    fs.rmSync('metade')`)
  const por = (texto: string) =>
    Promise.all(['um.html', 'dois.html'].map(nome => writeFile(join(site, nome), texto)))
  const sites = sitesDoTeste(() => ({ realRoot: site }))
  const mudarNoMeio = async (texto: string) => {
    await vi.waitUntil(() => existe(join(site, 'metade')), { timeout: 60_000 })
    await sites.mudar('loja', () => por(texto))
    await writeFile(join(site, 'siga'), '')
  }
  const versao = () => sites.versao('loja')

  await por('antes')
  const [build] = await Promise.all([construir(site, undefined, versao), mudarNoMeio('depois')])
  expect(build.ok).toBe(true)
  for (const nome of ['um.html', 'dois.html'])
    expect(await readFile(join(site, 'deploy', nome), 'utf8')).toBe('depois')

  const sempreOutra = vi.fn(async () => sempreOutra.mock.calls.length)
  expect(await construir(site, undefined, sempreOutra)).toMatchObject({
    ok: false,
    estouros: [expect.stringContaining('o site mudou')],
  })
})
