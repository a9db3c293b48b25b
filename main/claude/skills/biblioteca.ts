// This machine's skills. Each is a folder with the text that teaches the agent and a record of where it came from. They are
// switched on or off for all sites at once; `espelharNoSite.ts` carries those that are on into a site.
import { readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { ID_CURTO } from '../../../shared/esquemas/base'
import { aoMenos, distintos, logico, ou, padrao, texto, uteis } from '../../../shared/leitores'
import { DA_CASA, type SkillBaixada } from '../../../shared/registros/skills'
import { existe } from '../../base/disco/caminhos'
import { emDados } from '../../base/disco/dados'
import { Arquivo, apagarTudo, insistir, json, poucaPaciencia, substituir } from '../../base/disco/disco'
import { redact } from '../../base/security/redact'
import { nomeDaSkill, SKILLS } from './embutidas'

/** Where a skill came from, as its folder tells. */
type Origem = Omit<SkillBaixada, 'id' | 'ativa'>

/** How long a skill's text may be, in characters; for a download, in bytes. */
export const TETO_SKILL = 256 * 1024

const ids = uteis(padrao(ID_CURTO))

const ATIVAS = json<readonly string[]>(lido => ids(Object(lido).ativas) ?? [], {
  embrulhar: ativas => ({ ativas }),
})
const SEMEADAS = json<readonly string[]>(ou([], distintos(texto)))

const ativas = () => new Arquivo(emDados('skillsAtivas'), ATIVAS, { copiaAnterior: true })
const semeadas = () => new Arquivo(emDados('skillsSemeadas'), SEMEADAS, { copiaAnterior: true })

/** Each id once, in the order of the alphabet. */
export const juntar = (lista: readonly string[], novos: readonly string[]) =>
  [...new Set([...lista, ...novos])].sort()

function conferir(id: string): void {
  if (!ID_CURTO.test(id)) throw new Error('id de skill inválido')
}

function pastaDe(id: string): string {
  conferir(id)
  return join(emDados('skills'), id)
}

const arquivoDoTexto = (id: string) => join(pastaDe(id), 'SKILL.md')

const lerTexto = (arquivo: string) =>
  insistir(() => readFile(arquivo, 'utf8'), poucaPaciencia()).catch(() => null)

export const estaBaixada = async (id: string): Promise<boolean> =>
  ID_CURTO.test(id) && existe(arquivoDoTexto(id))

/** Null when the machine doesn't have it. */
export const corpoDe = async (id: string): Promise<string | null> =>
  ID_CURTO.test(id) ? lerTexto(arquivoDoTexto(id)) : null

function lerOrigem(id: string): Promise<Origem | undefined> {
  const linha = ou('', texto)
  const ler = aoMenos<Origem>({
    nome: ou(id, texto),
    descricao: linha,
    repo: linha,
    caminho: linha,
    ramo: linha,
    autor: linha,
    licenca: linha,
    livre: ou(false, logico),
    incompleta: ou(false, logico),
    baixadaEm: linha,
  })
  return new Arquivo(join(pastaDe(id), 'origem.json'), json(ler)).ler()
}

/** By name. */
export async function listar(): Promise<SkillBaixada[]> {
  const ligadas = new Set(await ativas().ler())
  const entradas = await readdir(emDados('skills'), { withFileTypes: true }).catch(() => [])
  const pastas = entradas.filter(entrada => entrada.isDirectory() && ID_CURTO.test(entrada.name))
  const skills = await Promise.all(
    pastas.map(async ({ name: id }) => {
      const [origem, inteira] = await Promise.all([lerOrigem(id), estaBaixada(id)])
      if (!origem || !inteira) return null
      const nome = origem.repo === DA_CASA ? nomeDaSkill(id) : origem.nome
      return { ...origem, id, nome, ativa: ligadas.has(id) }
    }),
  )
  return skills.filter(skill => !!skill).sort((a, b) => a.nome.localeCompare(b.nome, 'pt-BR'))
}

export async function guardar(id: string, corpo: string, origem: Omit<Origem, 'baixadaEm'>): Promise<void> {
  if (corpo.length > TETO_SKILL) throw new Error('skill grande demais')
  const completa: Origem = { ...origem, baixadaEm: new Date().toISOString() }
  await substituir(join(pastaDe(id), 'origem.json'), JSON.stringify(completa, null, 2))
  // The text comes last: a skill whose storing was cut off has none, and is stored anew.
  await substituir(arquivoDoTexto(id), corpo)
}

export async function alternar(id: string, ativa: boolean): Promise<void> {
  conferir(id)
  await ativas().mudar(ligadas => (ativa ? juntar(ligadas, [id]) : ligadas.filter(ligada => ligada !== id)))
}

export async function desinstalar(id: string): Promise<void> {
  await alternar(id, false)
  await apagarTudo(pastaDe(id))
}

/**
 * Stores each built-in skill once in the life of a machine, and switches on those that are meant to be. What the person
 * switches off or throws away later stays so. A full disk may keep new ones out; all else goes on without them.
 */
export const semear = (): Promise<void> =>
  plantar().catch(erro => console.error(`[skills] semear falhou: ${redact(erro)}`))

async function plantar(): Promise<void> {
  const ja = await semeadas().ler()
  const novas = SKILLS.filter(({ id }) => !ja.includes(id))
  if (!novas.length) return
  const { textoDe } = await import('./textos')
  for (const { id, nome, resumo } of novas)
    if (!(await estaBaixada(id)))
      await guardar(id, textoDe(id), {
        nome,
        descricao: resumo,
        repo: DA_CASA,
        caminho: id,
        ramo: 'main',
        autor: 'Mivo',
        licenca: 'do próprio Mivo',
        livre: true,
        incompleta: false,
      })
  // A skill with the name of one of ours may have come from somebody else before. That one is the person's to switch on.
  const nossas = (await listar()).filter(({ repo }) => repo === DA_CASA).map(({ id }) => id)
  const aLigar = novas.filter(({ id, padrao }) => padrao && nossas.includes(id)).map(({ id }) => id)
  await ativas().mudar(ligadas => juntar(ligadas, aLigar))
  const todas = SKILLS.map(({ id }) => id)
  await semeadas().mudar(lista => juntar(lista, todas))
}
