/*
 * Checks the memory text of each site and the shared memory that gathers what all sites tell. Both
 * sets of requests work on the same registry and the same temporary folder, which also plays the
 * home folder. Briefings write a site's memory and, while sharing is on, lead to a rebuild in the
 * background. So the tests wait for results where a request answers before the work is done, and
 * the cleanup lets that work end.
 */
import fs from 'node:fs/promises'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { pastaDoTeste } from '../../test/apoio/pasta'
import { gravar } from '../aplicativo/ajustes/ajustes'
import { usarPastaDeDados } from '../base/disco/dados'
import { terminarGravacoes } from '../base/disco/disco'
import { sincronizarIndiceDeMemoria } from '../claude/acervo/indiceNasMemorias'
import { copiarParaTrabalho } from '../site/projetos/copia'
import { ProjectManifest } from '../site/projetos/listaDeSites'
import type { ProjectRecord } from '../site/projetos/projeto'
import { Sites } from '../site/sites'
import { acervo } from './acervo'
import type { HandlerDeps } from './deps'
import { memoria } from './memoria'

let raiz: string
let manifest: ProjectManifest
let pedir: ReturnType<typeof memoria> & ReturnType<typeof acervo>
beforeEach(async () => {
  raiz = await pastaDoTeste()
  // Node takes the home folder from HOME or, on Windows, from USERPROFILE. Setting both keeps the
  // person's real folder out of the tests and makes the "~" path below come out alike.
  for (const nome of ['HOME', 'USERPROFILE']) vi.stubEnv(nome, raiz)
  usarPastaDeDados(raiz)
  manifest = new ProjectManifest(join(raiz, 'projects.json'), raiz)
  const sites = new Sites(
    manifest,
    async () => null,
    () => false,
  )
  const deps = { manifest, sites, git: async () => null } as Partial<HandlerDeps> as HandlerDeps
  pedir = { ...memoria(deps), ...acervo(deps) }
  await pedir.ACERVO_APAGAR()
})
afterEach(async () => {
  vi.unstubAllEnvs()
  await pedir.ACERVO_APAGAR() // Waits for the rebuild that a briefing may have begun.
  await terminarGravacoes()
})

async function site(name: string): Promise<ProjectRecord> {
  // Gives each site a source folder of its own, even when two are made in one test.
  const origemRoot = await fs.mkdtemp(join(raiz, 'meu-'))
  await fs.writeFile(join(origemRoot, 'index.html'), '<form >')
  return manifest.registrarComCopia({
    origemRoot,
    name,
    copiar: copiarParaTrabalho,
  })
}

const estado = ({ id }: ProjectRecord) => pedir.MEMORIA_ESTADO({ projectId: id })
const briefing = ({ id }: ProjectRecord, sobre: string) => pedir.MEMORIA_BRIEFING({ projectId: id, sobre })
/**
 * Picks the lines that cite other sites. Without such a line match() gives null, not an empty
 * list.
 */
const citados = async (site: ProjectRecord) => (await estado(site)).texto.match(/^- \*\*.*/gm)

test('a briefing makes the memory, and a blank one changes nothing', async () => {
  const loja = await site('Loja')
  expect(await estado(loja)).toEqual({ tem: false, texto: '', compartilhada: false })
  expect(await briefing(loja, 'Vende pão.')).toEqual({ ok: true })
  // A space and a line break count as blank; the next check shows that the earlier text is still
  // there.
  expect(await briefing(loja, ' \n')).toEqual({ ok: false, motivo: 'conte um pouco mais sobre o site' })
  expect(await estado(loja)).toMatchObject({ tem: true, texto: expect.stringContaining('\nVende pão.\n') })
  // With sharing off, even an explicit request builds nothing.
  expect((await pedir.ACERVO_ATUALIZAR()).existe).toBe(false)
})

test('while the shared memory is on, memories tell of the other sites; none is made for that', async () => {
  const [loja, bar, novo] = [await site('Loja'), await site('Bar'), await site('Novo')]
  await briefing(loja, 'Vende pão.')
  // Kept from before sharing goes on, to compare with the text after it is off again.
  const { texto: antes } = await estado(loja)
  await gravar({ memoriaCompartilhada: true })
  await briefing(bar, 'Serve vinho.')
  // Bar's briefing has changed Loja's memory as well. Each site cites the others and not itself,
  // and one without a briefing is cited with a set phrase.
  expect(await citados(loja)).toEqual(['- **Bar** — Serve vinho.', '- **Novo** — sem briefing ainda'])
  expect(await citados(bar)).toEqual(['- **Loja** — Vende pão.', '- **Novo** — sem briefing ainda'])
  // Novo is cited by the others but gets no memory of its own from that.
  expect((await estado(novo)).texto).toBe('')

  // Not awaited on purpose: this run begins while sharing is on and may still be going when it is
  // switched off. Whichever ends last, the citations must be gone and the text equal to the first
  // one, to the letter.
  const ligada = sincronizarIndiceDeMemoria(manifest)
  await gravar({ memoriaCompartilhada: false })
  await Promise.all([ligada, sincronizarIndiceDeMemoria(manifest)])
  expect((await estado(loja)).texto).toBe(antes)
})

test("what lies around a site of an older arrangement is the person's own", async () => {
  await briefing(await site('Loja'), 'Vende pão.')
  await fs.mkdir(join(raiz, 'Documentos/site'), { recursive: true })
  await fs.writeFile(join(raiz, 'Documentos/CLAUDE.md'), 'meu')
  const [loja] = manifest.registros()
  // Drops two fields from a copy of Loja's record and points it at a folder in Documentos, which
  // makes a record without a folder of its own around the site.
  const { pasta: _, origem: __, ...antigo } = { ...loja, id: 'x', realRoot: join(raiz, 'Documentos/site') }
  await fs.writeFile(join(raiz, 'projects.json'), JSON.stringify({ projects: [loja, antigo] }))
  await manifest.load()
  await gravar({ memoriaCompartilhada: true })
  await sincronizarIndiceDeMemoria(manifest)
  // The file lies one level above that site, and the run must leave it as the person wrote it.
  expect(await fs.readFile(join(raiz, 'Documentos/CLAUDE.md'), 'utf8')).toBe('meu')
})

test('the shared memory is rebuilt on request, and by briefings only some time after the last one', async () => {
  await gravar({ memoriaCompartilhada: true })
  const loja = await site('Loja')
  const { realRoot, pasta = '' } = loja
  await fs.mkdir(join(realRoot, '.claude/skills/seo'), { recursive: true })
  // A skill folder without a SKILL.md; the summary below lists only seo.
  await fs.mkdir(join(realRoot, '.claude/skills/vazia'))
  await fs.writeFile(join(realRoot, '.claude/skills/seo/SKILL.md'), '')
  await fs.writeFile(join(realRoot, '.mcp.json'), '{"mcpServers":{"netlify":{}}}')
  // Of these three only the last is usable: the summary names ftp alone, and the null entry must
  // not break the reading.
  const alvos = [{ id: '-x', kind: 'mcp' }, null, { id: 'casa', kind: 'ftp' }]
  await fs.writeFile(join(pasta, 'mivo essentials/deploy.json'), JSON.stringify({ targets: alvos }))

  await briefing(loja, 'Vende pão.')
  const resumo = join(raiz, 'projetos/mivo acervo/sites/Loja.md')
  // The briefing answers before the rebuild has ended, so the state is asked for again and again
  // until it is there.
  await vi.waitFor(async () => expect((await pedir.ACERVO_ESTADO()).existe).toBe(true))
  expect(await fs.readFile(resumo, 'utf8')).toMatch(
    /\n- publica por \*\*ftp\*\*\n- conexões ligadas: netlify\n- skills ativas: seo\n/,
  )
  expect(await pedir.ACERVO_ESTADO()).toEqual({
    existe: true,
    ligado: true,
    sites: 1,
    features: 1,
    onde: join('~', 'projetos/mivo acervo'),
    atualizadoEm: expect.stringMatching(/^\d{4}-.*Z$/),
  })

  await briefing(await site('Bar'), 'Serve vinho.')
  // Bar's briefing comes soon after the first rebuild and starts no new one at once, so the count
  // is still that of Loja alone.
  expect((await pedir.ACERVO_ESTADO()).sites).toBe(1)
  await manifest.remover(loja.id)
  // Two requests at the same time must agree. Loja has been removed and Bar is now counted, which
  // makes one again.
  const estados = await Promise.all([pedir.ACERVO_ATUALIZAR(), pedir.ACERVO_ATUALIZAR()])
  expect(estados.map(({ sites }) => sites)).toEqual([1, 1])
  // The rebuild also clears away the summary of a site that is no longer registered.
  await expect(fs.readFile(resumo)).rejects.toThrow()

  expect(await pedir.ACERVO_APAGAR()).toMatchObject({
    existe: false,
    sites: 0,
    features: 0,
    atualizadoEm: null,
  })
  await briefing(await site('Feira'), 'Vende fruta.')
  // After the deletion a briefing builds the memory again without the long wait, and finds Bar and
  // Feira.
  await vi.waitFor(async () => expect((await pedir.ACERVO_ESTADO()).sites).toBe(2))
})
