// The viewer of 3D models in a page of its own, built as the application's is and under the same policy.
import { extname } from 'node:path'
import { fileURLToPath } from 'node:url'
import type { Browser, Page } from 'playwright-core'
import sharp from 'sharp'
import { build, type Rolldown } from 'vite'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Mivo } from '../bridge/app/api'
import { CSP_APP } from '../main/base/security/windows/politicas'
import type { Resposta } from '../shared/contrato'
import type { ArquivoDe3D } from '../shared/registros/tresd'
import { abrirNavegador } from './apoio/navegador'
import { fazerVaso } from './apoio/vaso'

/**
 * Made while the module loads and not in `beforeAll`, because the table of `test.each` is built
 * from it before any hook runs.
 */
const { gltf, bin, textura } = await fazerVaso({ id: 'vaso', cor: '#b03020' })
const emGltf = (texto: string) => ({ rel: 'vaso.gltf', bytes: new TextEncoder().encode(texto) })
const PRINCIPAL = emGltf(gltf)
const FORMA = { rel: 'vaso.bin', bytes: new Uint8Array(bin) }
const PINTURA = { rel: 'textures/vaso_diff.png', bytes: new Uint8Array(textura) }
const vindos = (...arquivos: ArquivoDe3D[]) => ({ ok: true, arquivos }) as const

const NAO_ABRE = 'este modelo não abre aqui dentro'

const TIPOS: Record<string, string> = { '.html': 'text/html', '.css': 'text/css', '.js': 'text/javascript' }

/** The files of the built page, by their paths. */
let partes: Map<string, string | Buffer>
let navegador: Browser

beforeAll(async () => {
  // The result stays in memory, and the project's own Vite configuration is left out of it.
  const { output } = (await build({
    root: fileURLToPath(new URL('..', import.meta.url)),
    configFile: false,
    logLevel: 'error',
    build: { write: false, rolldownOptions: { input: 'test/girar.html' } },
  })) as Rolldown.RolldownOutput
  // Code and other files keep their content under different names. The keys begin with a slash, to
  // match the path of a request, such as `/test/girar.html`.
  partes = new Map(
    output.map(parte => [
      `/${parte.fileName}`,
      parte.type === 'chunk' ? parte.code : Buffer.from(parte.source),
    ]),
  )
  navegador = await abrirNavegador()
})
afterAll(() => navegador.close())

async function abrir(vindo: Resposta<'TRESD_VER_ABERTO'>, semWebGL = false): Promise<Page> {
  const pagina = await navegador.newPage()
  // Each request is answered from the built files, so the made-up host is never contacted. A path
  // that wasn't built gets an empty body.
  await pagina.route('**/*', rota => {
    const caminho = new URL(rota.request().url()).pathname
    const headers = { 'Content-Type': TIPOS[extname(caminho)] ?? '', 'Content-Security-Policy': CSP_APP }
    return rota.fulfill({ headers, body: partes.get(caminho) })
  })
  // Runs before the page's own scripts, so they find the bridge from the start. Its answer stays
  // pending until `vir` is called after the load; a canvas that gives null is how a browser says
  // that it has no WebGL.
  await pagina.addInitScript(semWebGL => {
    const vindo = new Promise(vir => Object.assign(window, { vir }))
    window.mivo = { tresd: { verAberto: () => vindo, onProgresso: () => () => {} } } as unknown as Mivo
    if (semWebGL) HTMLCanvasElement.prototype.getContext = () => null
  }, semWebGL)
  await pagina.goto('https://mivo.test/test/girar.html')
  await pagina.evaluate(vindo => (window as unknown as { vir: (vindo: object) => void }).vir(vindo), vindo)
  return pagina
}

test('a model turns by itself until the person takes hold of it', async () => {
  const pagina = await abrir(vindos(PRINCIPAL, FORMA, PINTURA))
  const vaso = pagina.getByRole('application', { name: 'Vaso em 3D' })
  const foto = () => vaso.screenshot()
  const primeira = await foto()
  await expect.poll(foto).not.toEqual(primeira)
  await vaso.press('ArrowDown')
  // Two pictures in a row must be alike. The poll leaves time for the movement to come to rest.
  await expect.poll(async () => (await foto()).equals(await foto())).toBe(true)

  // The vase is asked for in `#b03020`, red 176 against green 48. The surroundings in the picture
  // pull the ratio towards 1, so a modest 1.1 is enough to show that the colour is there.
  const [vermelho, verde] = (await sharp(await foto()).stats()).channels
  expect(vermelho!.mean / verde!.mean).toBeGreaterThan(1.1)
})

const EXTENSAO = ['KHR_draco_mesh_compression']
/**
 * Only the declaration changes, the data stays as it was. An extension listed as required obliges
 * a reader that lacks it to give up.
 */
const COMPRIMIDO = JSON.stringify({
  ...JSON.parse(gltf),
  extensionsUsed: EXTENSAO,
  extensionsRequired: EXTENSAO,
})

// A row holds its title, the arguments for `abrir` and the heading to expect. A reason that comes
// with the answer is shown as it is, while a short file, a missing picture and an unknown
// compression share one sentence.
test.each<[string, Parameters<typeof abrir>, motivo: string]>([
  ['what the collection answers', [{ ok: false, motivo: 'sem internet' }], 'sem internet'],
  [
    'a file is cut short',
    [vindos(PRINCIPAL, { ...FORMA, bytes: FORMA.bytes.slice(0, 99) }, PINTURA)],
    NAO_ABRE,
  ],
  ['a picture is missing', [vindos(PRINCIPAL, FORMA)], NAO_ABRE],
  ['a compression that we do not know', [vindos(emGltf(COMPRIMIDO), FORMA, PINTURA)], NAO_ABRE],
  [
    'a computer without 3D',
    [vindos(PRINCIPAL, FORMA, PINTURA), true],
    'este computador não consegue mostrar 3D',
  ],
])('the stage says why there is no model: %s', async (_, como, motivo) => {
  const pagina = await abrir(...como)
  await pagina.getByRole('heading', { name: motivo }).waitFor()
})
