/*
 * Edits a page on disk through a snapshot taken earlier, while the file changes in between. A test
 * writes the page, keeps its `Retrato`, lets an agent's version replace the file, and then edits
 * with the old snapshot. The edit must either land in the newer text or be refused with the file
 * left alone.
 */
import fs from 'node:fs/promises'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { editarPagina, MUDOU, OUTRO_CODIGO, type Retrato, retratar } from './arquivoDaPagina'
import { trocar } from './trocas'

let pasta: string
beforeEach(async () => {
  // The site lies one level below the test's folder, so whatever is written beside it doesn't show
  // when `pasta` is listed.
  pasta = join(await pastaDoTeste(), 'site')
  await fs.mkdir(pasta)
})
// Takes the spy off `fs` even after a failed test; the module is shared by all tests here.
afterEach(() => void vi.restoreAllMocks())

const arquivo = () => join(pasta, 'index.html')
const noDisco = () => fs.readFile(arquivo(), 'utf8')

async function mostrar(html: string | Uint8Array): Promise<Retrato> {
  await fs.writeFile(arquivo(), html)
  const mostrada = await retratar(pasta, 'index.html')
  if (!mostrada.ok) throw new Error(mostrada.motivo)
  return mostrada.retrato
}

/** Replaces one text in the page that the person sees. */
const editar = (retrato: Retrato, antigo: string, novo: string) =>
  editarPagina(pasta, retrato, html => {
    // `indexOf` takes the first match and gives -1 for none, so the text to replace must be in the
    // page, and no earlier copy of it.
    const inicio = html.indexOf(antigo)
    return trocar({ inicio, fim: inicio + antigo.length, texto: novo })
  })

/**
 * 180 characters, which keep the surroundings of the `h1` the same when the agent changes
 * something beyond them.
 */
const longe = '<p>outras coisas</p>'.repeat(9)
/**
 * With the same item on both sides, a doubled `<li>Oi</li>` leaves one copy with the old neighbour
 * before it and one with the old neighbour after it.
 */
const item = '<li><a>Item</a></li>'

test.each([
  ['before it', `<nav>Menu</nav>${longe}<h1>Oi</h1>`, ['Menu', 'Um menu maior'], null],
  ['after it', `<h1>Oi</h1>${longe}<footer>Fim</footer>`, ['Fim', ''], null],
  [
    'on both sides',
    `<nav>Menu</nav>${longe}<h1>Oi</h1>${longe}<footer>Fim</footer>`,
    ['Menu', 'M', 'Fim', 'F'],
    null,
  ],
  ['right there', '<h1>Oi</h1>', ['Oi', 'Olá'], MUDOU],
  ['so that it is gone', `${longe}<h1>Oi</h1>`, [`<h1>Oi</h1>`, ''], MUDOU],
  [
    'so that nobody can tell which one it is',
    `<ul>${item}<li>Oi</li>${item}</ul>`,
    ['<li>Oi</li>', '<li>Oi</li><li>Oi</li>'],
    MUDOU,
  ],
])('the agent has changed the page %s', async (_onde, html, [a = '', b = '', c = '', d = ''], motivo) => {
  const retrato = await mostrar(html)
  // Rows with a single change leave `c` and `d` empty, and replacing nothing by nothing changes
  // nothing. `Um menu maior` is 9 characters longer than `Menu`, so the heading's old offsets no
  // longer fit.
  const doAgente = html.replace(a, b).replace(c, d)
  await fs.writeFile(arquivo(), doAgente)
  expect(await editar(retrato, 'Oi', 'Bom dia')).toEqual(motivo ? { ok: false, motivo } : { ok: true })
  expect(await noDisco()).toBe(motivo ? doAgente : doAgente.replace('Oi', 'Bom dia'))
  // The addresses of the page that the person sees still count.
  if (!motivo) expect(await editar(retrato, 'Bom dia', 'Boa tarde')).toEqual({ ok: true })
})

test('what the agent writes while the person’s change is on its way is kept, and half a change is never in the site', async () => {
  const retrato = await mostrar('<h1>Oi</h1><p>a</p>')
  const escrever = fs.writeFile
  let noSite: string[] = []
  // Only the next write is caught, which is the first one of the edit. `escrever` is the real
  // function, so the writes in here pass the spy by. The agent's text lands after that write, and
  // the edit has to notice it.
  vi.spyOn(fs, 'writeFile').mockImplementationOnce(async (...novo) => {
    await escrever(...novo)
    noSite = await fs.readdir(pasta)
    await escrever(arquivo(), '<h1>Oi</h1><p>do agente</p>')
  })
  expect(await editar(retrato, 'Oi', 'Olá')).toEqual({ ok: true })
  expect(await noDisco()).toBe('<h1>Olá</h1><p>do agente</p>')
  expect([noSite, await fs.readdir(pasta)]).toEqual([['index.html'], ['index.html']])
})

test('a page of before UTF-8 keeps its accents, or else isn’t edited', async () => {
  const antiga = '<meta http-equiv="Content-Type" content="text/html; charset=iso-8859-1"><p>P&atilde;o</p>'
  expect(await editar(await mostrar(antiga), 'P&atilde;o', 'Pães 🍞')).toEqual({ ok: true })
  // The file says that it is iso-8859-1 but holds only ASCII, so new letters go in as numbers: `ã`
  // is 227, and the bread is 127838.
  expect(await noDisco()).toBe(antiga.replace('P&atilde;o', 'P&#227;es &#127838;'))

  // In latin1 `ã` is the single byte E3, which can't be followed by `o` in UTF-8.
  await fs.writeFile(arquivo(), Buffer.from('<p>Pão</p>', 'latin1'))
  expect(await retratar(pasta, 'index.html')).toEqual({ ok: false, motivo: OUTRO_CODIGO })
})
