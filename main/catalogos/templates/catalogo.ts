// The templates to choose from, and how they are searched: the hand-picked ones first, then what was found on GitHub.
import type { Envio } from '../../../shared/contrato'
import { simples } from '../../../shared/letras'
import type {
  Contado,
  EstadoDeModelos,
  ModeloDeSite,
  PaginaDeModelos,
} from '../../../shared/registros/mercado'
import { casaDe } from './casas'
import { CURADOS, type ModeloCurado } from './curados'
import { ehSiteReal } from './julgar'
import { NICHOS, OUTRO_NICHO } from './nichos'
import { idDoRepo } from './repos'

/** Under these a site may go without a word on who made its template. */
const SEM_RODAPE = new Set(['MIT', 'Apache-2.0', 'BSD-3-Clause', 'ISC', 'CC0-1.0', 'Unlicense'])

/** Its demo was looked at by hand, so it counts as alive. */
const comoIndexado = (curado: ModeloCurado): ModeloDeSite => ({
  ...curado,
  id: idDoRepo(curado.repo),
  foto: '',
  estrelas: 0,
  linguagem: '',
  livre: SEM_RODAPE.has(curado.licenca),
  kb: 0,
  atualizadoEm: '',
  curado: true,
  vivo: true,
})

/** A template with what every search looks at, so that none has to prepare it again. */
export interface Exposto {
  modelo: ModeloDeSite
  casa: string | null
  palavras: string
}

function expor(modelo: ModeloDeSite): Exposto {
  const { repo, nome, resumo, tags, linguagem, nicho } = modelo
  // Most describe themselves in English. The words for the trade are Portuguese.
  const oficio = NICHOS.find(({ id }) => id === nicho)
  const casa = casaDe(repo)
  return {
    modelo: casa ? { ...modelo, autor: casa } : modelo,
    casa,
    palavras: simples([nome, repo, resumo, ...tags, linguagem, oficio?.nome, oficio?.resumo].join(' ')),
  }
}

/** `indexados` may have been judged by the rules of an earlier version. */
export function montarCatalogo(indexados: readonly ModeloDeSite[]): Exposto[] {
  const modelos = new Map(CURADOS.map(curado => [idDoRepo(curado.repo), comoIndexado(curado)]))
  for (const modelo of indexados)
    if (!modelos.has(modelo.id) && ehSiteReal(modelo)) modelos.set(modelo.id, modelo)
  const ordem = ({ modelo, casa }: Exposto) => (modelo.curado ? 2 : 0) + (casa ? 1 : 0)
  return [...modelos.values()]
    .map(expor)
    .sort((a, b) => ordem(b) - ordem(a) || b.modelo.estrelas - a.modelo.estrelas)
}

type Pedido = Envio<'MERCADO_MODELOS'>
type Filtros = Pick<Pedido, 'busca' | 'motor' | 'soLivres' | 'soBaixados' | 'soCurados' | 'nicho' | 'casa'>

function filtrarModelos(catalogo: readonly Exposto[], filtros: Filtros): Exposto[] {
  const { motor, soLivres, soBaixados, soCurados, nicho, casa } = filtros
  const termos = simples(filtros.busca).split(/\s+/)
  return catalogo.filter(
    ({ modelo, casa: dela, palavras }) =>
      // What is on this machine is there without its site.
      (soBaixados || modelo.vivo !== false) &&
      (!soCurados || modelo.curado) &&
      (!soLivres || modelo.livre) &&
      (!motor || modelo.motor === motor) &&
      (!nicho || modelo.nicho === nicho) &&
      (!casa || dela === casa) &&
      termos.every(termo => palavras.includes(termo)),
  )
}

const { compare: porNome } = new Intl.Collator('pt-BR')

/** From the one of which there are most. */
function contar<Nome extends string>(nomes: Iterable<Nome>): Contado<Nome>[] {
  const contagem = new Map<Nome, number>()
  for (const nome of nomes) contagem.set(nome, (contagem.get(nome) ?? 0) + 1)
  return Array.from(contagem, ([id, quantos]) => ({ id, quantos })).sort(
    (a, b) => b.quantos - a.quantos || porNome(a.id, b.id),
  )
}

/** `baixados` are the ids of those on this machine. A page beyond the last one is the last one. */
export function buscarModelos(
  catalogo: readonly Exposto[],
  pedido: Pedido,
  baixados: readonly string[],
): PaginaDeModelos {
  const { soBaixados, soLivres, soCurados, porPagina } = pedido
  const todos = soBaixados ? catalogo.filter(({ modelo }) => baixados.includes(modelo.id)) : catalogo
  const com = (outros: Partial<Filtros>) => filtrarModelos(todos, { ...pedido, ...outros })
  const achados = com({})

  const paginas = Math.max(1, Math.ceil(achados.length / porPagina))
  const pagina = Math.min(pedido.pagina, paginas - 1)
  return {
    total: achados.length,
    pagina,
    paginas,
    itens: achados.slice(pagina * porPagina, (pagina + 1) * porPagina).map(({ modelo }) => modelo),
    nichos: contar(com({ nicho: '' }).map(({ modelo }) => modelo.nicho)),
    motores: contar(com({ motor: '' }).map(({ modelo }) => modelo.motor)),
    casas: contar(com({ casa: '' }).flatMap(({ casa }) => casa ?? [])),
    semLicenca: soLivres ? com({ soLivres: false }).length - achados.length : 0,
    noCatalogo:
      soCurados && !achados.length ? filtrarModelos(catalogo, { ...pedido, soCurados: false }).length : 0,
  }
}

/** What the catalog can show, counted. */
export function resumir(
  catalogo: readonly Exposto[],
): Omit<EstadoDeModelos, 'temIndice' | 'baixadoEm' | 'incompleto' | 'baixados'> {
  const expostos = catalogo.filter(({ modelo }) => modelo.vivo !== false)
  const quantos = (conta: (modelo: ModeloDeSite) => boolean) =>
    expostos.filter(({ modelo }) => conta(modelo)).length
  const outros = { id: OUTRO_NICHO, nome: 'Outros', resumo: 'O que não se encaixou nos demais.' }
  return {
    guardados: expostos.length,
    escondidos: catalogo.length - expostos.length,
    vistoriados: catalogo.filter(({ modelo }) => !modelo.curado && modelo.vivo !== undefined).length,
    livres: quantos(({ livre }) => livre),
    estaticos: quantos(({ motor }) => motor === 'estatico'),
    nichos: [...NICHOS, outros]
      .map(({ id, nome, resumo }) => ({ id, nome, resumo, quantos: quantos(({ nicho }) => nicho === id) }))
      .filter(({ quantos }) => quantos > 0)
      .sort((a, b) => b.quantos - a.quantos),
  }
}
