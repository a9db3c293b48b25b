// What the site's history calls the changes that the editor's column asks for. It stands apart from `rotulos.ts`, which comes with
// all that reads pages.
import type { Mudanca } from '../../../shared/mudancas'
import type { Alvo, NoMudado } from './rotulos'

/** What the history says of a change, by the attribute that the column sends. */
const ROTULOS = new Map<string, Mudanca>([
  ['src', 'foto trocada'],
  ['alt', 'descrição da imagem alterada'],
  ['title', 'legenda alterada'],
  ['width', 'largura alterada'],
  ['height', 'altura alterada'],
  ['href', 'link alterado'],
  ['target', 'link alterado'],
  ['value', 'texto alterado'],
  ['placeholder', 'texto alterado'],
  ['class', 'classes alteradas'],
])
/** The attributes whose value people read. */
const LIDOS = new Set(['alt', 'title', 'value', 'placeholder'])

/** What the editor's column calls the looks that it offers, by their properties. */
const ASPECTOS = [
  [/^color/, 'cor'],
  [/^background/, 'fundo'],
  [/^(text-align|margin-(left|right))/, 'alinhamento'],
  [/^(font|line|letter|text-(transform|decoration))/, 'tipografia'],
  [/^-webkit-text-stroke/, 'contorno'],
  [/shadow$/, 'sombra'],
  [/^border/, 'borda'],
  [/^(margin|padding|gap)/, 'espaçamento'],
  [/(width|height)$/, 'tamanho'],
  [/^filter/, 'filtros'],
] as const
export const aspectoDe = (prop = '') => ASPECTOS.find(([quais]) => quais.test(prop))?.[1] ?? 'aparência'

export const OPERACOES = {
  mover: 'elemento movido',
  duplicar: 'elemento duplicado',
  remover: 'elemento removido',
} satisfies Record<string, Mudanca>

export const doAtributo = (nome: string, valor: string, onde: NoMudado): [Mudanca, Alvo] => [
  ROTULOS.get(nome) ?? `${nome} alterado`,
  LIDOS.has(nome) ? { ...onde, dito: valor } : onde,
]
