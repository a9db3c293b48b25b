/*
 * Counts a list of skills by category, owner, licence and star band. Blank names and undeclared
 * licences are left out, and those three lists are cut to a fixed length, while the five bands are
 * all given, even one with no skills.
 */
import type { Faixa } from '../../../shared/registros/catalogo'
import type { EstadoDoCatalogo } from '../../../shared/registros/skills'
import { contar } from '../comum/contar'
import type { SkillIndexada } from './indexar'
import { donoDoRepo, faixaDeEstrelas, normalizar } from './procurar'

type Contagens = Pick<EstadoDoCatalogo, 'categorias' | 'autores' | 'faixas' | 'licencas'>

/**
 * Compared with what normalizar returns, so a new entry has to be written in that form.
 */
const SEM_LICENCA = ['desconhecida', 'nao declarada', 'noassertion']
const FAIXAS: readonly Faixa[] = [1, 2, 3, 4, 5]

const comoVieram = () => 0

/**
 * Blanks go before the cut, so that they don't use up one of the places.
 */
const maiores = (nomes: readonly string[], quantos: number, empate?: () => number) =>
  contar(nomes.filter(Boolean), empate).slice(0, quantos)

export function contagensDe(skills: readonly SkillIndexada[]): Contagens {
  const categorias = skills.map(({ categoria }) => categoria)
  const donos = skills.map(({ repo }) => donoDoRepo(repo))
  const licencas = skills
    .map(({ licenca }) => licenca.trim())
    .filter(licenca => !SEM_LICENCA.includes(normalizar(licenca)))
  const faixas = skills.map(({ estrelas }) => faixaDeEstrelas(estrelas))
  return {
    categorias: maiores(categorias, 14, comoVieram).map(([categoria, quantas]) => ({ categoria, quantas })),
    autores: maiores(donos, 12).map(([autor, quantas]) => ({ autor, quantas })),
    faixas: FAIXAS.map(faixa => ({ faixa, quantas: faixas.filter(outra => outra === faixa).length })),
    licencas: maiores(licencas, 8).map(([licenca, quantas]) => ({ licenca, quantas })),
  }
}
