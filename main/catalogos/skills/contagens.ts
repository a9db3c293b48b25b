import type { Faixa } from '../../../shared/registros/catalogo'
import type { EstadoDoCatalogo } from '../../../shared/registros/skills'
import type { SkillIndexada } from './indexar'
import { donoDoRepo, faixaDeEstrelas, normalizar } from './procurar'

type Contagens = Pick<EstadoDoCatalogo, 'categorias' | 'autores' | 'faixas' | 'licencas'>

const SEM_LICENCA = ['desconhecida', 'nao declarada', 'noassertion']
const FAIXAS: readonly Faixa[] = [1, 2, 3, 4, 5]

const { compare: porNome } = new Intl.Collator('pt-BR')
const comoVieram = () => 0

/** The names of which there are most, without the empty one. `empate` orders those of which there are as many. */
function maiores(nomes: readonly string[], quantos: number, empate = porNome): [string, number][] {
  const contagem = new Map<string, number>()
  for (const nome of nomes) contagem.set(nome, (contagem.get(nome) ?? 0) + 1)
  contagem.delete('')
  return [...contagem].sort(([a, n], [b, m]) => m - n || empate(a, b)).slice(0, quantos)
}

export function contar(skills: readonly SkillIndexada[]): Contagens {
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
