// The community's registry, entry by entry: what can be trusted and used of records that anybody may have written.
import { aoMenos, emUmaLinha, inteiroAparado, logico, mapa, ou, texto, uteis } from '../../../shared/leitores'
import type { SkillDoCatalogo } from '../../../shared/registros/skills'
import { ehCaminho, ehRepo } from '../../claude/skills/endereco'

/** A skill in the index on this machine. */
export type SkillIndexada = Pick<
  SkillDoCatalogo,
  | 'nome'
  | 'descricao'
  | 'repo'
  | 'caminho'
  | 'ramo'
  | 'categoria'
  | 'tags'
  | 'estrelas'
  | 'autor'
  | 'licenca'
  | 'livre'
>

const MAX_NOME = 80
const MAX_DESC = 240
const MAX_TAGS = 6
/**
 * A skill that isn't free is kept from 25 stars on: with 24 it is left out, while a free one is
 * kept even with none.
 */
const ESTRELAS_MINIMAS_SEM_LICENCA = 25
export const MAX_INDICE = 40_000
/**
 * Being free counts as 50 stars when the places in the index are given out: a free skill with 10
 * stars gets 60 points and comes before another with 55.
 */
const PONTOS_DE_LIVRE = 50

const LICENCAS_LIVRES = [
  ...['MIT', 'Apache-2.0', 'BSD-2-Clause', 'BSD-3-Clause', 'ISC'],
  ...['CC0-1.0', 'Unlicense', '0BSD'],
]
/**
 * Compared with the name in lower case, so an entry with a capital in it would never match.
 */
const NOMES_VAZIOS = ['unknown', 'skill', 'untitled', 'skill.md']

/**
 * Blank tags go before the cut, so they take none of the six places.
 */
const lerTags = (valor: unknown): string[] =>
  Array.isArray(valor)
    ? valor
        .map(tag => emUmaLinha(tag, 30).toLowerCase())
        .filter(Boolean)
        .slice(0, MAX_TAGS)
    : []

/**
 * Nothing is converted: the text "12", NaN and Infinity give 0, as does -3, and 12.9 gives 12.
 */
const lerEstrelas = (valor: unknown): number =>
  Number.isFinite(valor) ? Math.max(0, Math.trunc(valor as number)) : 0

/**
 * Without a usable name, repo, path and branch the entry is dropped; the other fields have a
 * fallback. Repo and path are tested as they came, not shortened first, as a shortened one would
 * point somewhere else.
 */
export function indexar(entrada: unknown): SkillIndexada | undefined {
  const cru = mapa(entrada)
  if (!cru) return undefined
  const nome = emUmaLinha(cru.name, MAX_NOME)
  if (!nome || NOMES_VAZIOS.includes(nome.toLowerCase())) return undefined
  const { repo, path: caminho } = cru
  const ramo = emUmaLinha(cru.branch, 100)
  if (typeof repo !== 'string' || !ehRepo(repo)) return undefined
  if (typeof caminho !== 'string' || caminho.length > 200 || !ehCaminho(caminho)) return undefined
  if (!ehCaminho(ramo)) return undefined
  const licenca = emUmaLinha(cru.license, 40)
  // `livre` needs both the registry's word and a licence from the list, spelled exactly so: "mit"
  // doesn't count.
  return {
    nome,
    descricao: emUmaLinha(cru.description, MAX_DESC),
    repo,
    caminho,
    ramo,
    categoria: emUmaLinha(cru.category, 30).toLowerCase() || 'outros',
    tags: lerTags(cru.tags),
    estrelas: lerEstrelas(cru.stars),
    autor: emUmaLinha(cru.author, 60) || repo.split('/')[0]!,
    licenca: licenca || 'não declarada',
    livre: emUmaLinha(cru.distribution, 20) === 'compatible' && LICENCAS_LIVRES.includes(licenca),
  }
}

const vale = ({ livre, estrelas }: SkillIndexada) => livre || estrelas >= ESTRELAS_MINIMAS_SEM_LICENCA

const LISTAS = ['skills', 'records', 'items', 'entries']

/** The skills worth keeping of one fragment of the registry, which is a list or a record with one in it. */
export function lerFragmento(lido: unknown): SkillIndexada[] {
  const cru = mapa(lido) ?? {}
  // The first name in LISTAS that holds a list wins, even if that list is empty.
  const entradas = Array.isArray(lido) ? lido : LISTAS.map(nome => cru[nome]).find(Array.isArray)
  const skills = (entradas ?? []).map(indexar)
  return skills.filter(skill => skill !== undefined).filter(vale)
}

const pontuar = ({ livre, estrelas }: SkillIndexada) => estrelas + (livre ? PONTOS_DE_LIVRE : 0)

/**
 * The branch isn't part of the key: the same path on two branches is one skill.
 */
export const chaveDe = ({ repo, caminho }: SkillIndexada): string => `${repo}|${caminho}`

/** Each skill once, the best known first. */
export function ordenar(skills: readonly SkillIndexada[]): SkillIndexada[] {
  const porChave = new Map<string, SkillIndexada>()
  for (const skill of skills) {
    const chave = chaveDe(skill)
    const outra = porChave.get(chave)
    // Between equal points, the one that came first stays.
    if (!outra || pontuar(skill) > pontuar(outra)) porChave.set(chave, skill)
  }
  return [...porChave.values()].sort((a, b) => pontuar(b) - pontuar(a)).slice(0, MAX_INDICE)
}

const lerSkill = aoMenos<SkillIndexada>({
  nome: texto,
  descricao: texto,
  repo: texto,
  caminho: texto,
  ramo: texto,
  categoria: texto,
  tags: uteis(texto),
  estrelas: inteiroAparado(Number.MAX_SAFE_INTEGER),
  autor: texto,
  licenca: texto,
  livre: logico,
})

/** Reads the stored index, leaving out what makes no sense. */
export const lerIndice = ou([], uteis(lerSkill))
