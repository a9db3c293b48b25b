/*
 * Runs the library on real folders: it seeds, switches, deletes and mirrors skills, then reads
 * lists, texts and files back. Every test has its own data folder, and sites are made beside it.
 * Some tests damage a file by hand between two calls, as a crash or another program might leave
 * it.
 */
import { mkdir, readdir, readFile, rm, symlink, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { beforeEach, expect, test } from 'vitest'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { emDados, usarPastaDeDados } from '../../base/disco/dados'
import { atualizarSkillsDoMivo, skillsDoMivo } from './ativas'
import { alternar, corpoDe, desinstalar, guardar, listar, semear } from './biblioteca'
import { SKILLS } from './embutidas'
import { espelharNoProjeto } from './espelharNoSite'

const DE_FORA = {
  nome: 'PDF',
  descricao: '',
  repo: 'a/b',
  caminho: 'pdf',
  ramo: 'main',
  autor: 'Ana',
  licenca: 'MIT',
  livre: true,
  incompleta: false,
}

let pasta: string
beforeEach(async () => {
  pasta = await pastaDoTeste()
  usarPastaDeDados(join(pasta, 'dados'))
})

const lerJson = async (arquivo: string) => JSON.parse(await readFile(arquivo, 'utf8'))
const ligadas = async () => (await listar()).filter(({ ativa }) => ativa).map(({ id }) => id)

test('the built-in skills come once: what the person has switched off or thrown away stays so', async () => {
  await Promise.all([semear(), semear()])
  const daCasa = SKILLS.filter(({ padrao }) => padrao).map(({ id }) => id)
  expect((await ligadas()).sort()).toEqual(daCasa.sort())
  expect(await lerJson(emDados('skillsSemeadas'))).toEqual(SKILLS.map(({ id }) => id).sort())

  // All three change the same state file at once, and none may undo another. Afterwards `semear`
  // finds no id that is new and returns early, so "hero" stays away.
  await Promise.all([alternar('seo', false), alternar('clinica', true), desinstalar('hero')])
  await semear()
  const agora = await listar()
  expect(agora).toHaveLength(18)
  expect(agora.filter(({ ativa }) => ativa)).toHaveLength(14)
  expect(agora.find(({ id }) => id === 'seo')?.ativa).toBe(false)

  // Without the list of those that were stored before, all built-in skills count as new, and the texts that are there stay.
  await writeFile(join(emDados('skills'), 'seo/SKILL.md'), 'meu')
  await rm(emDados('skillsSemeadas'))
  await semear()
  // Seeding adds to the ids that are on and takes none away, so "clinica", switched on by hand,
  // stays beside the defaults.
  expect(await ligadas()).toEqual(expect.arrayContaining([...daCasa, 'clinica']))
  expect(await corpoDe('seo')).toBe('meu')
})

test('a skill whose record another program has saved with its own mark in front stays in the library', async () => {
  await guardar('minha', '---\nname: minha\n---', DE_FORA)
  const origem = join(emDados('skills'), 'minha/origem.json')
  // `JSON.parse` rejects this mark, and `listar` leaves out a skill whose record it can't read.
  await writeFile(origem, `\ufeff${await readFile(origem, 'utf8')}`)
  expect(await listar()).toMatchObject([{ id: 'minha', ...DE_FORA }])
})

test('a first start that was cut off is made up for, and switches on nothing that a stranger wrote', async () => {
  await guardar('seo', 'de fora', DE_FORA)
  // With a record but no text, "hero" looks like a storing that was cut off, and is stored anew as
  // a built-in one. "seo" is complete and names another source, so seeding neither overwrites it
  // nor switches it on.
  await guardar('hero', 'pela metade', DE_FORA)
  await rm(join(emDados('skills'), 'hero/SKILL.md'))
  await semear()
  expect(await corpoDe('hero')).toContain('# Hero')
  expect(await corpoDe('seo')).toBe('de fora')
  expect(await ligadas()).toContain('hero')
  expect(await ligadas()).not.toContain('seo')
})

test('a state that nobody can read is put aside, not overwritten', async () => {
  await semear()
  await writeFile(emDados('skillsAtivas'), '{"ativas": [')
  expect(await ligadas()).toEqual([])
  // The old list can't be read, so the new state starts from an empty one.
  await alternar('seo', true)
  expect(await ligadas()).toEqual(['seo'])
  const nomes = await readdir(emDados('skills'))
  expect(nomes.filter(nome => nome.startsWith('estado.json.ilegivel'))).toHaveLength(1)
})

test.each(['../seo', 'Seo', '', 'a'.repeat(41)])(
  'nothing is stored or deleted under the name "%s"',
  async id => {
    // `conferir` throws inside async functions, so the error arrives as a rejection. `corpoDe`
    // answers null instead.
    for (const pedido of [guardar(id, 'texto', DE_FORA), alternar(id, true), desinstalar(id)])
      await expect(pedido).rejects.toThrow('id de skill inválido')
    expect(await corpoDe(id)).toBeNull()
  },
)

test('a site has exactly the skills that are on, and its own', async () => {
  const site = join(pasta, 'Loja - Copy')
  const naCopia = join(site, '.claude', 'skills')
  await mkdir(join(naCopia, 'da-loja'), { recursive: true })
  await guardar('pdf', 'sobre PDF', DE_FORA)
  await guardar('docx', 'sobre Word', DE_FORA)
  await alternar('pdf', true)
  await writeFile(join(site, '.claude/settings.json'), '{}')

  // "docx" is stored but off, so it isn't copied, while "da-loja", unknown to the library, must
  // stay.
  expect(await espelharNoProjeto(site)).toBe(1)
  expect(await readdir(naCopia)).toEqual(['da-loja', 'pdf'])
  expect(await readFile(join(naCopia, 'pdf/SKILL.md'), 'utf8')).toBe('sobre PDF')
  expect(await readdir(join(site, '.claude'))).toEqual(['skills'])

  await alternar('docx', true)
  await desinstalar('pdf')
  await espelharNoProjeto(site)
  expect(await readdir(naCopia)).toEqual(['da-loja', 'docx'])
  // The set is a cached one and doesn't follow the changes above until it is refreshed.
  await atualizarSkillsDoMivo()
  expect(skillsDoMivo()).toEqual(new Set(['docx']))
})

test('a link in a site leads no skill out of it', async () => {
  const site = join(pasta, 'Loja - Copy')
  const fora = join(pasta, 'fora')
  await mkdir(join(fora, 'pdf'), { recursive: true })
  await writeFile(join(fora, 'pdf/SKILL.md'), 'de outra pessoa')
  await mkdir(join(site, '.claude'), { recursive: true })
  await symlink(fora, join(site, '.claude/skills'), 'junction')
  await guardar('pdf', 'sobre PDF', DE_FORA)

  // With "pdf" off, a mirror that followed the link could delete the folder outside; with it on,
  // it could overwrite the text there. The last check finds the library's text under the site's
  // path, so the link no longer leads outside.
  await espelharNoProjeto(site)
  await alternar('pdf', true)
  await espelharNoProjeto(site)
  expect(await readFile(join(fora, 'pdf/SKILL.md'), 'utf8')).toBe('de outra pessoa')
  expect(await readFile(join(site, '.claude/skills/pdf/SKILL.md'), 'utf8')).toBe('sobre PDF')
})
