/*
 * Tests the requests of the editor's column against real files and a real git history in a
 * temporary folder. A test writes a page, usually has the column read it with `EDITOR_ARVORE`,
 * sends changes by section and path, and then compares the file or the labels of the history. The
 * site must be marked as the one being edited, as the column's reading counts for nothing
 * otherwise. Points may arrive after the answers, so the history is read once the site has been
 * closed.
 */
import { mkdir, readFile, rename, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as pausa } from 'node:timers/promises'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { pastaDoTeste } from '../../test/apoio/pasta'
import { sitesDoTeste } from '../../test/apoio/sitesDoTeste'
import { findGit } from '../aplicativo/maquina/git'
import { initRepo, listCheckpoints, rollback } from '../base/git/checkpoints'
import { OUTRO_CODIGO } from '../site/editor/arquivoDaPagina'
import { esperarVez, passarVez } from '../site/editor/vezDeGravar'
import { marcarProjetoDoPreview, RECUSAS } from '../site/preview/edicao'
import { abrirPagina } from '../site/preview/pagina'
import type { ProjectRecord } from '../site/projetos/projeto'
import type { Sites } from '../site/sites'
import type { HandlerDeps } from './deps'
import { editor } from './editor'

const projectId = 'loja'
/**
 * Looked for once for the whole file. The tests that read the history need a machine with git.
 */
const git = { gitPath: (await findGit())! }
let pasta: string
let site: ProjectRecord
let sites: Sites
let pedir: ReturnType<typeof editor>

beforeEach(async () => {
  pasta = join(await pastaDoTeste(), 'site')
  await mkdir(pasta)
  site = { id: projectId, realRoot: pasta } as ProjectRecord
  sites = sitesDoTeste(() => site, { git })
  pedir = editor({ sites, preview: () => null } as unknown as HandlerDeps)
  // A site counts as being edited as long as the editor's column shows it.
  marcarProjetoDoPreview(projectId)
})
// The marked site and the open page are kept outside of this file, so both are put back. Otherwise
// a test that opened `sobre.html` could leave it to the next one.
afterEach(async () => {
  marcarProjetoDoPreview(null)
  abrirPagina(site, 'index.html')
  await sites.fecharTodos()
})

const por = (texto: string, rel = 'index.html') => writeFile(join(pasta, rel), texto)
const ler = (rel = 'index.html') => readFile(join(pasta, rel), 'utf8')
/**
 * Section 1 is the `<section>` that `pagina` writes, as the `<header>` counts as section 0. The
 * path counts from zero too: `[1]` is the second paragraph.
 */
const escrever = (caminho: number[], texto: string) =>
  pedir.EDITOR_TEXTO_NO({ projectId, secao: 1, caminho, texto })

const pagina = (...textos: string[]) =>
  `<header></header>\n<section>${textos.map(texto => `<p>${texto}</p>`).join('\n')}</section>`

test('an address of the column means what stood there when the column was shown the page', async () => {
  await por(pagina('pão', 'bolo'))
  await pedir.EDITOR_ARVORE({ projectId })
  // By now `[1]` is “pão” in the file, but the column was shown “bolo” there. The change has to
  // follow “bolo” to its new place, `[2]`, and leave the other two alone.
  await por(pagina('novidade', 'pão', 'bolo'))
  expect(await escrever([1], 'torta')).toEqual({ ok: true })
  expect(await ler()).toBe(pagina('novidade', 'pão', 'torta'))
})

test.each([
  [
    'another page is open',
    () => abrirPagina(site, 'sobre.html'),
    'você abriu outra página — escolha nela o que quer mudar',
  ],
  ['the agent has deleted the page', () => rm(join(pasta, 'index.html')), 'não consegui ler index.html'],
  [
    'the page has an older encoding',
    () => writeFile(join(pasta, 'index.html'), pagina('pão'), 'latin1'),
    OUTRO_CODIGO,
  ],
  [
    'the page is made by a build by now',
    () => por('{ "scripts": { "build": "x" } }', 'package.json'),
    RECUSAS.montada,
  ],
])('a request that comes when %s changes nothing, and says why', async (_quando, acontecer, motivo) => {
  await por(pagina('pão'))
  await por(pagina('sobre nós'), 'sobre.html')
  await pedir.EDITOR_ARVORE({ projectId })
  await acontecer()
  // A deleted page reads as null before and after, so a request that brought it back would be
  // noticed too.
  const antes = await Promise.all(['index.html', 'sobre.html'].map(rel => ler(rel).catch(() => null)))
  expect(await escrever([0], 'torta')).toEqual({ ok: false, motivo })
  expect(await Promise.all(['index.html', 'sobre.html'].map(rel => ler(rel).catch(() => null)))).toEqual(
    antes,
  )
})

test('each change has a point of its own, from which the page comes back byte for byte', async () => {
  // Has what a parser would tidy up when writing the page anew: a byte order mark, CRLF, an
  // unquoted attribute in capitals, an entity and a stray tab.
  const original = '\uFEFF<header></header>\r\n<section><p CLASS=a>p&atilde;o</p>\t\r\n</section>'
  await por(original)
  await initRepo(git, pasta)
  // The column sends its changes one after the other, and doesn't wait for their points in the history.
  await escrever([0], 'torta')
  await pedir.EDITOR_ESTILO_NO({ projectId, secao: 1, caminho: [0], props: { color: 'red' } })
  const mudada = await ler()
  // Neither this repeated text nor the path `[7]`, where nothing stands, may touch the file or add
  // a point: four requests leave two points after the first.
  await escrever([0], 'torta')
  await escrever([7], 'nada')
  await sites.fechar(projectId)
  const pontos = await listCheckpoints(git, pasta)
  expect(pontos.map(({ label }) => label)).toEqual([
    'estilo alterado: cor de “torta”',
    'texto alterado: “torta”',
    'projeto criado',
  ])
  expect(await ler()).toBe(mudada)
  // The newest point comes first, so index 2 is the one from `initRepo`, made before any change.
  expect(await rollback(git, pasta, pontos[2]!.sha)).toBe(true)
  expect(await ler()).toBe(original)
})

test('the history says what was changed, in the site’s own words and on one line', async () => {
  const equipe = '<section><h2>Nossa equipe</h2><img src="a.png"></section>'
  const onde = '<section><h2>Onde</h2><div><img src="b.png"><h3>Centro</h3><p>Rua A</p></div></section>'
  // The soft hyphen in “Padaria” must not reach the label. The sections count through `<main>`:
  // the header is 0, “Nossa equipe” is 1 and “Onde” is 2.
  await por(`<header><p>Pa&shy;daria</p></header>\n<main>${equipe}\n${onde}</main>`)
  await initRepo(git, pasta)
  const foto = { projectId, secao: 1, caminho: [1] }
  const titulo = { projectId, secao: 1, caminho: [0] }
  await pedir.EDITOR_ATRIBUTO_NO({ ...foto, nome: 'src', valor: 'b.png' })
  await pedir.EDITOR_ATRIBUTO_NO({ ...foto, nome: 'alt', valor: 'Ana e “Bento”' })
  // A picture has no words of its own, so the label names its section. The last property,
  // `margin-right`, makes it “alinhamento”.
  await pedir.EDITOR_ESTILO_NO({ ...foto, props: { display: 'block', 'margin-right': 'auto' } })
  await pedir.EDITOR_ESTILO_NO({ projectId, secao: 0, caminho: [0], props: { 'font-size': '20px' } })
  // In the label the zero-width space goes, the line break becomes a space and the long text is
  // cut with an ellipsis.
  await pedir.EDITOR_TEXTO_NO({ ...titulo, texto: 'Quem\u200b faz o pão\nque sai do forno às seis da manhã' })
  await pedir.EDITOR_OP_NO({ ...titulo, op: 'duplicar', delta: 0 })
  // Path `[1]` is the `<div>`, which starts with a picture; its label comes from the first words
  // in it, “Centro”.
  await pedir.EDITOR_OP_NO({ projectId, secao: 2, caminho: [1], op: 'remover', delta: 0 })
  // Section 1 goes behind “Onde”, which thereby becomes section 1 and is the one that the next
  // request removes.
  await pedir.EDITOR_SECAO({ projectId, op: 'mover', de: 1, para: 2 })
  await pedir.EDITOR_SECAO({ projectId, op: 'remover', indice: 1 })
  await sites.fechar(projectId)
  expect((await listCheckpoints(git, pasta)).map(({ label }) => label).reverse()).toEqual([
    'projeto criado',
    'foto trocada em “Nossa equipe”',
    'descrição da imagem alterada: “Ana e "Bento"”',
    'estilo alterado: alinhamento em “Nossa equipe”',
    'estilo alterado: tipografia de “Padaria”',
    'texto alterado: “Quem faz o pão que sai do forno às se…”',
    'elemento duplicado: “Quem faz o pão que sai do forno às se…”',
    'elemento removido: “Centro”',
    'seção movida: Quem faz o pão que sai do forno às seis',
    'seção removida: Onde',
  ])
})

test('what the agent and the person write into one page at the same time is all there in the end', async () => {
  const textos = Array.from({ length: 20 }, (_, i) => `texto ${i}`)
  await por(pagina(...textos))
  let acabou = false
  let doAgente = 0
  // As Claude's program does, it reads the file and puts another one in its place a moment later.
  const agente = async () => {
    for (; !acabou; doAgente++) {
      await pausa(Math.random() * 8)
      // Takes the turn under a name that is new in each round. Until `passarVez` gives it back, a
      // change from the column has to wait, or the rename below would wipe it out.
      await esperarVez(pasta, `chamada ${doAgente}`)
      const nova = (await ler()).replace('</section>', `<i>${doAgente}</i></section>`)
      await pausa(Math.random() * 4)
      await por(nova, 'nova')
      await rename(join(pasta, 'nova'), join(pasta, 'index.html'))
      passarVez(`chamada ${doAgente}`)
    }
  }
  // Not awaited here, so that the agent's rounds and the person's changes overlap.
  const fim = agente()
  for (let vez = 0; vez < 40; vez++) {
    const i = vez % textos.length
    // Reads the page again in rounds 0, 7, 14 and so on. In between, the column's addresses refer
    // to a page that the agent has changed since.
    if (vez % 7 === 0) await pedir.EDITOR_ARVORE({ projectId })
    const feita = await escrever([i], `mudado ${vez}`)
    // A refused change must leave the text as it was, so just the accepted ones are expected. The
    // 40 rounds pass over the 20 texts twice: in round 23 text 3 becomes “mudado 23”.
    if (feita.ok) textos[i] = `mudado ${vez}`
  }
  // Lets the agent finish the round it is in. After that `doAgente` is the number of its finished
  // rounds, and the page must hold one `<i>` for each.
  acabou = true
  await fim
  const html = await ler()
  expect(html.match(/<p>.*?<\/p>/g)).toEqual(textos.map(texto => `<p>${texto}</p>`))
  expect(html.match(/<i>/g)).toHaveLength(doAgente)
  // Were every change refused, the comparisons above would still hold; this makes sure that enough
  // of them went through.
  expect(textos.filter(texto => texto.startsWith('mudado')).length).toBeGreaterThan(10)
})
