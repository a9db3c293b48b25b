// The templates to choose from, and how they are searched: the hand-picked ones first, then what was found on GitHub.
import type { Envio } from '../../../shared/contrato'
import { simples } from '../../../shared/letras'
import type {
  Contado,
  EstadoDosTemplates,
  PaginaDeTemplates,
  TemplateDeSite,
} from '../../../shared/registros/templates'
import { contar } from '../comum/contar'
import { paginar } from '../comum/paginar'
import { CURADOS, type TemplateCurado } from './curados'
import { fabricanteDe } from './fabricantes'
import { ehSiteReal } from './indexar'
import { SEM_RODAPE } from './licencas'
import { NICHOS, OUTRO_NICHO } from './nichos'
import { idDoRepo } from './repos'

/** A hand-picked template in the form of the others. Somebody has looked at its demo, so it counts as alive. */
const comoIndexado = (curado: TemplateCurado): TemplateDeSite => ({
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

/** A template with its texts prepared for comparison, so that no search has to do it again. */
export interface Exposto {
  template: TemplateDeSite
  casa: string | null
  palavras: string
}

function expor(template: TemplateDeSite): Exposto {
  const { repo, nome, resumo, tags, linguagem, nicho } = template
  // Most templates describe themselves in English. The words for the trade are Portuguese.
  const oficio = NICHOS.find(({ id }) => id === nicho)
  const casa = fabricanteDe(repo)
  return {
    template: casa ? { ...template, autor: casa } : template,
    casa,
    palavras: simples([nome, repo, resumo, ...tags, linguagem, oficio?.nome, oficio?.resumo].join(' ')),
  }
}

/** `indexados` may come from an earlier version with other rules, so each is judged again. */
export function montarCatalogo(indexados: readonly TemplateDeSite[]): Exposto[] {
  const templates = new Map(CURADOS.map(curado => [idDoRepo(curado.repo), comoIndexado(curado)]))
  for (const template of indexados)
    if (!templates.has(template.id) && ehSiteReal(template)) templates.set(template.id, template)
  const ordem = ({ template, casa }: Exposto) => (template.curado ? 2 : 0) + (casa ? 1 : 0)
  return [...templates.values()]
    .map(expor)
    .sort((a, b) => ordem(b) - ordem(a) || b.template.estrelas - a.template.estrelas)
}

type Pedido = Envio<'MERCADO_MODELOS'>
type Filtros = Pick<Pedido, 'busca' | 'motor' | 'soLivres' | 'soBaixados' | 'soCurados' | 'nicho' | 'casa'>

function filtrarTemplates(catalogo: readonly Exposto[], filtros: Filtros): Exposto[] {
  const { motor, soLivres, soBaixados, soCurados, nicho, casa } = filtros
  const termos = simples(filtros.busca).split(/\s+/)
  return catalogo.filter(
    ({ template, casa: dela, palavras }) =>
      // A downloaded template is of use even when its demo is gone.
      (soBaixados || template.vivo !== false) &&
      (!soCurados || template.curado) &&
      (!soLivres || template.livre) &&
      (!motor || template.motor === motor) &&
      (!nicho || template.nicho === nicho) &&
      (!casa || dela === casa) &&
      termos.every(termo => palavras.includes(termo)),
  )
}

const contados = <Id extends string>(ids: readonly Id[]): Contado<Id>[] =>
  contar(ids).map(([id, quantos]) => ({ id, quantos }))

/** `baixados` are the ids of the templates that have been downloaded. */
export function buscarTemplates(
  catalogo: readonly Exposto[],
  pedido: Pedido,
  baixados: readonly string[],
): PaginaDeTemplates {
  const { soBaixados, soLivres, soCurados } = pedido
  const todos = soBaixados ? catalogo.filter(({ template }) => baixados.includes(template.id)) : catalogo
  const com = (outros: Partial<Filtros>) => filtrarTemplates(todos, { ...pedido, ...outros })
  const achados = com({})

  return {
    ...paginar(
      achados.map(({ template }) => template),
      pedido,
    ),
    nichos: contados(com({ nicho: '' }).map(({ template }) => template.nicho)),
    motores: contados(com({ motor: '' }).map(({ template }) => template.motor)),
    casas: contados(com({ casa: '' }).flatMap(({ casa }) => casa ?? [])),
    semLicenca: soLivres ? com({ soLivres: false }).length - achados.length : 0,
    noCatalogo:
      soCurados && !achados.length ? filtrarTemplates(catalogo, { ...pedido, soCurados: false }).length : 0,
  }
}

/** How many templates the catalog can show, in all and by trade. */
export function resumir(
  catalogo: readonly Exposto[],
): Omit<EstadoDosTemplates, 'temIndice' | 'baixadoEm' | 'incompleto' | 'baixados'> {
  const expostos = catalogo.filter(({ template }) => template.vivo !== false)
  const quantos = (conta: (template: TemplateDeSite) => boolean) =>
    expostos.filter(({ template }) => conta(template)).length
  const outros = { id: OUTRO_NICHO, nome: 'Outros', resumo: 'O que não se encaixou nos demais.' }
  return {
    guardados: expostos.length,
    escondidos: catalogo.length - expostos.length,
    vistoriados: catalogo.filter(({ template }) => !template.curado && template.vivo !== undefined).length,
    livres: quantos(({ livre }) => livre),
    estaticos: quantos(({ motor }) => motor === 'estatico'),
    nichos: [...NICHOS, outros]
      .map(({ id, nome, resumo }) => ({ id, nome, resumo, quantos: quantos(({ nicho }) => nicho === id) }))
      .filter(({ quantos }) => quantos > 0)
      .sort((a, b) => b.quantos - a.quantos),
  }
}
