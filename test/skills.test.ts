// From the skills that Mivo brings along to one that a stranger has published, with the true agent.
import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import type { Locator } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { SKILLS } from '../main/claude/skills/embutidas'
import { type Aplicacao, abrir, apagar, conectar, criarSite, pastaNova, pedir } from './apoio/aplicacao'
import { Modelo, modeloLocal } from './dubles/modelo'
import { Registro } from './dubles/registroDeSkills'

/**
 * The ids are read from the app's own list, so what a new site is expected to hold follows that
 * list when a default is added or taken out.
 */
const DA_CASA = SKILLS.filter(({ padrao }) => padrao).map(({ id }) => id)

let pasta: string
let modelo: Modelo
let registro: Registro
let app: Aplicacao

beforeAll(async () => {
  pasta = await pastaNova()
  modelo = await Modelo.subir()
  const publicadas = [
    { name: 'seo-audit', repo: 'lowtide/skills', description: 'Finds what hides a page.', stars: 900 },
    {
      name: 'css-layout',
      repo: 'gridworks/skills',
      category: 'design',
      license: 'Proprietary',
      stars: 12_000,
    },
  ]
  // The folder listing shows a scripts directory beside the instructions, and the instructions
  // below name a file in it. That is the ground for the later notice "veio sem os arquivos".
  registro = await Registro.subir(publicadas, {
    '/lowtide/skills/skills/seo-audit': [{ name: 'scripts', type: 'dir' }],
  })
  // The front matter calls the skill "audit" while the catalog calls it "seo-audit". The tests ask
  // for it by the catalog's name throughout, so the name in the text must not win.
  registro.textos['/lowtide/skills/main/skills/seo-audit/SKILL.md'] =
    '---\nname: audit\ndescription: Use to audit\n---\nRead the titles first. Then run scripts/audit.py.'
  app = await abrir({ pasta, env: { ...modeloLocal(modelo), MIVO_HOSTS: registro.arquivo } })
  await conectar(app)
})
afterAll(async () => {
  await app.fechar()
  modelo.fechar()
  await registro.fechar()
  await apagar(pasta)
})

const botao = (name: string | RegExp) => app.pagina.getByRole('button', { name, exact: true })
/**
 * Reads the site's folder on disk, not the screen. A folder that isn't there yet counts as empty,
 * which lets a poll start before the site has been set up.
 */
const skillsDe = (nome: string) =>
  readdir(join(app.dados, 'projetos', nome, `${nome} - Copy`, '.claude/skills')).catch(() => [])

const comFoco = (lugar: Locator) => lugar.evaluate(elemento => elemento === document.activeElement)

/**
 * Numbers the closing answers, "pronto 1", "pronto 2" and so on. With one fixed text, the wait in
 * usarSkill would be met at once by an answer from an earlier turn.
 */
let usos = 0

/** The agent opens a skill as the model says, and answers what the model was then given. */
async function usarSkill(skill: string): Promise<string> {
  const fim = `pronto ${++usos}`
  // Two answers are queued for one request of the person's: first the call of the tool, then the
  // closing text. The agent has to run the tool and send its result back before it can get the
  // second.
  modelo.roteiro.push({ ferramentas: [{ name: 'Skill', input: { skill } }] }, { texto: fim })
  await pedir(app, `use a ${skill}`)
  await app.pagina.getByText(fim, { exact: true }).waitFor()
  // The closing text answers the last request, so the end of that request's messages holds what
  // the Skill tool returned. Cutting to two messages keeps out the results of earlier turns, which
  // would otherwise still match.
  return JSON.stringify(modelo.pedidos.at(-1)!.messages.slice(-2))
}

test('a new site has the skills that Mivo brings along, and a switch in the library holds for all', async () => {
  const { pagina } = app
  for (const nome of ['Padaria', 'Oficina']) {
    await criarSite(app, nome)
    // The expected ids are sorted on a copy, because sort works in place and would reorder DA_CASA
    // itself.
    await expect.poll(() => skillsDe(nome)).toEqual([...DA_CASA].sort())
    await botao('voltar para os sites').click()
  }
  await botao('Skills').click()
  const seo = pagina.getByRole('article', { name: /^seo/ })
  await seo.getByRole('button', { name: /^desligar/ }).click()
  // The folders are read once after this notice, without polling, so the skill must be gone from
  // both sites by the time the notice shows.
  await pagina.getByText('"seo" desligada').waitFor()
  for (const nome of ['Padaria', 'Oficina']) expect(await skillsDe(nome)).not.toContain('seo')
  await botao(/^Ligadas/).click()
  expect(await pagina.getByRole('article').count()).toBe(DA_CASA.length - 1)
  await pagina.getByRole('searchbox').fill('xyz')
  await pagina.getByText('nenhuma skill com esse nome.').waitFor()
  // The next test starts from the list of sites, so this one has to leave the library.
  await botao(/^Meus sites/).click()
})

test('the agent knows a skill from the catalog as soon as the person switches it on, and no longer than that', async () => {
  const { pagina } = app
  await botao(/^Padaria/).click()
  expect(await usarSkill('hero')).toContain('# Hero')

  await botao('skills').click()
  const painel = pagina.getByRole('dialog', { name: 'skills' })
  await painel.getByRole('tab', { name: 'explorar' }).click()
  await painel.getByRole('button', { name: 'baixar o catálogo' }).click()
  // Two skills are published and css-layout carries a Proprietary licence, which leaves one to be
  // counted as free.
  await painel.getByText('2 skills · 1 livres · registro de 28/12/2026').waitFor()
  await painel.getByRole('searchbox').fill('seo')
  await painel.getByText('1 RESULTADOS').waitFor()
  await painel.getByRole('button', { name: 'baixar seo-audit' }).click()
  await pagina.getByText('"seo-audit" está na biblioteca').waitFor()

  const cartoes = painel.getByRole('listitem')
  const nova = cartoes.filter({ hasText: 'seo-audit' })
  // After the download the focus moves to the new card. It is polled because the notice may show
  // before the focus has moved.
  await expect.poll(() => comFoco(nova)).toBe(true)
  await nova.getByText('veio sem os arquivos').waitFor()
  // A downloaded skill still has to be switched on for this site. The button that turns into
  // "desativar" shows that this is done before the agent is asked.
  await nova.getByRole('button', { name: /^ativar/ }).click()
  await nova.getByRole('button', { name: /^desativar/ }).waitFor()
  await pagina.keyboard.press('Escape')
  expect(await usarSkill('seo-audit')).toContain('Read the titles first.')

  await botao('skills').click()
  await nova.getByRole('button', { name: /^desinstalar/ }).click()
  await nova.waitFor({ state: 'detached' })
  // The focused card has just been removed. One match means that the focus went to another card in
  // the list and wasn't lost to the page.
  expect(await cartoes.and(painel.locator(':focus')).count()).toBe(1)
  for (const nome of ['Padaria', 'Oficina']) expect(await skillsDe(nome)).not.toContain('seo-audit')
  await pagina.keyboard.press('Escape')
  // Asked again in the same site, the agent must now be refused, although it could open the skill
  // a moment ago.
  expect(await usarSkill('seo-audit')).toContain('Unknown skill')
})
