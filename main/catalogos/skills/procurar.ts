// Finds skills in the index: every word of the question has to be in a skill, and where it is decides how far up it comes.
import type { Envio } from '../../../shared/contrato'
import { simples } from '../../../shared/letras'
import { SKILLS_POR_PAGINA } from '../../../shared/limites'
import type { Faixa } from '../../../shared/registros/catalogo'
import { chaveDe, type SkillIndexada } from './indexar'
import type { Prateleira } from './prateleiras'

const PESO_RELEVANCIA = 3
const PESO_LIVRE = 1.5
const PESO_CATEGORIA = 2
const REFORCO_CATEGORIA = 4
const POR_PRATELEIRA = 12
/** The number of stars at which the second band begins, the third and so on. */
const FAIXAS = [100, 1_000, 10_000, 50_000]

/** A skill with its texts prepared for comparison, as each search goes through tens of thousands. */
interface Procuravel {
  skill: SkillIndexada
  /** The position of the first skill that has the same name. */
  xara: number
  nome: string
  tags: string[]
  /** All texts that are searched, in one piece. */
  tudo: string
  popularidade: number
}

interface Achado {
  skill: Procuravel
  pontos: number
  /** How many were found before this one: between equals, the first wins. */
  vez: number
}

export const normalizar = (texto: string): string => simples(texto).trim()

/** The words of a text. "C++" and "next.js" stay whole. */
export const palavras = (texto: string): string[] =>
  normalizar(texto)
    .split(/[^a-z\d+#.]+/)
    .filter(palavra => palavra.length > 1)

const popularidade = (estrelas: number): number => Math.log10(1 + Math.max(0, estrelas))

export const faixaDeEstrelas = (estrelas: number): Faixa =>
  (1 + FAIXAS.filter(minimo => estrelas >= minimo).length) as Faixa

export const donoDoRepo = (repo: string): string =>
  repo
    .trim()
    .replace(/^https?:\/\/github\.com\//i, '')
    .split('/')[0]!
    .trim()

export function procuraveis(skills: readonly SkillIndexada[]): Procuravel[] {
  const xaras = new Map<string, number>()
  return skills.map((skill, posicao) => {
    const nome = normalizar(skill.nome)
    const xara = xaras.get(nome) ?? posicao
    xaras.set(nome, xara)
    const tags = skill.tags.map(normalizar)
    const tudo = [nome, ...tags, normalizar(skill.descricao)].join(' ')
    return { skill, xara, nome, tags, tudo, popularidade: popularidade(skill.estrelas) }
  })
}

function valorDo(termo: string, { nome, tags, tudo }: Procuravel): number {
  // Spaces separate the texts in `tudo`, and no term has one: nothing is found across two texts.
  if (!tudo.includes(termo)) return 0
  if (nome === termo) return 10
  if (nome.startsWith(termo)) return 7
  if (nome.includes(termo)) return 5
  if (tags.includes(termo)) return 4
  return tags.some(tag => tag.includes(termo)) ? 2 : 1
}

/** How well a skill fits the terms: 0 when one of them is missing. Without terms, all skills are equal. */
export function relevancia(skill: Procuravel, termos: readonly string[]): number {
  if (!termos.length) return 1
  let soma = 0
  for (const termo of termos) {
    const valor = valorDo(termo, skill)
    if (!valor) return 0
    soma += valor
  }
  return soma
}

function pontuar(skill: Procuravel, termos: readonly string[], categoria?: string): number {
  const relevante = relevancia(skill, termos)
  if (!relevante) return 0
  const daCategoria = categoria && skill.skill.categoria === categoria
  return (
    PESO_RELEVANCIA * relevante +
    skill.popularidade +
    (skill.skill.livre ? PESO_LIVRE : 0) +
    (daCategoria ? PESO_CATEGORIA : 0)
  )
}

const comparar = (a: Achado, b: Achado) =>
  b.pontos - a.pontos || b.skill.skill.estrelas - a.skill.skill.estrelas || a.vez - b.vez

/** The `ate` best of those that were found, in order. Of several with the same name only the best counts. */
function classificar(achados: Iterable<Achado>, ate: number): { itens: SkillIndexada[]; total: number } {
  const porXara: Achado[] = []
  for (const achado of achados) {
    const outro = porXara[achado.skill.xara]
    if (!outro || comparar(achado, outro) < 0) porXara[achado.skill.xara] = achado
  }
  const melhores = porXara.filter(Boolean)
  // Only the best are sorted: a short word finds so many that sorting them all would take longer than the
  // search.
  const corte =
    Float64Array.from(melhores, ({ pontos }) => pontos)
      .sort()
      .at(-ate) ?? 0
  const itens = melhores.filter(({ pontos }) => pontos >= corte).sort(comparar)
  return { itens: itens.slice(0, ate).map(({ skill }) => skill.skill), total: melhores.length }
}

export type Criterios = Envio<'CATALOGO_SKILLS'>

/** The filters: whether a skill may be among the answers, whatever its texts say. */
function filtroDe({ soLivres, estrelasMin = 1, estrelasMax = 5, ...criterios }: Criterios) {
  const categoria = criterios.categoria?.trim()
  const autor = normalizar(criterios.autor ?? '')
  const licenca = normalizar(criterios.licenca ?? '')
  return ({ skill }: Procuravel): boolean => {
    const faixa = faixaDeEstrelas(skill.estrelas)
    return (
      (!categoria || skill.categoria === categoria) &&
      (!soLivres || skill.livre) &&
      faixa >= estrelasMin &&
      faixa <= estrelasMax &&
      (!autor || normalizar(donoDoRepo(skill.repo)) === autor) &&
      (!licenca || normalizar(skill.licenca) === licenca)
    )
  }
}

export function buscar(
  skills: readonly Procuravel[],
  criterios: Criterios,
): { itens: SkillIndexada[]; total: number } {
  const { texto = '', categoria, pagina = 0 } = criterios
  const termos = palavras(texto)
  const passa = filtroDe(criterios)
  const achados: Achado[] = []
  for (const skill of skills) {
    const pontos = pontuar(skill, termos, categoria?.trim())
    if (pontos && passa(skill)) achados.push({ skill, pontos, vez: achados.length })
  }
  const inicio = pagina * SKILLS_POR_PAGINA
  const { itens, total } = classificar(achados, inicio + SKILLS_POR_PAGINA)
  return { itens: itens.slice(inicio), total }
}

/** Each term of the shelf is searched for by itself, and a skill counts with its best result. */
export function daPrateleira(
  skills: readonly Procuravel[],
  { categoria, termos, excluir = [] }: Prateleira,
  soLivres: boolean,
): SkillIndexada[] {
  const perguntas = termos.map(palavras)
  const melhores = new Map<string, Achado>()
  for (const pergunta of perguntas)
    for (const skill of skills) {
      const pontos = pontuar(skill, pergunta)
      if (!pontos || (soLivres && !skill.skill.livre)) continue
      if (excluir.some(palavra => skill.tudo.includes(palavra))) continue
      const chave = chaveDe(skill.skill)
      const daqui = pontos + (categoria && skill.skill.categoria === categoria ? REFORCO_CATEGORIA : 0)
      const melhor = melhores.get(chave)
      if (!melhor) melhores.set(chave, { skill, pontos: daqui, vez: melhores.size })
      else melhor.pontos = Math.max(melhor.pontos, daqui)
    }
  return classificar(melhores.values(), POR_PRATELEIRA).itens
}
