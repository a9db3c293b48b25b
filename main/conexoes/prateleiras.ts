/*
 * Sorts the connectors of the catalog onto shelves. GRUPOS gives the shelves their titles and
 * order, and the function fills each with the ids of the catalog entries that name its group, in
 * the catalog's order.
 */
import type { Prateleira } from '../../shared/registros/biblioteca'
import type { GrupoDeConexoes } from '../../shared/registros/conexoes'
import { CATALOG } from './catalogo'

/** In the order in which they are shown. */
const GRUPOS: readonly { id: GrupoDeConexoes; nome: string; resumo: string }[] = [
  {
    id: 'publicar',
    nome: 'Hospedagem e deploy',
    resumo: 'Levar o site para o ar: hospedagem, domínio e DNS.',
  },
  {
    id: 'dados',
    nome: 'Banco e conteúdo',
    resumo: 'Quando o site precisa guardar, listar ou publicar conteúdo.',
  },
  { id: 'design', nome: 'Design', resumo: 'Trazer o que já foi desenhado para dentro do site.' },
  { id: 'codigo', nome: 'Código', resumo: 'Onde o código vive quando sai da sua máquina.' },
  {
    id: 'qualidade',
    nome: 'Testes e navegador',
    resumo: 'Testar no navegador de verdade e ver o que quebrou.',
  },
  { id: 'pagamentos', nome: 'Pagamentos e loja', resumo: 'Cobrar, vender e acompanhar o pedido.' },
  {
    id: 'busca',
    nome: 'Busca e conteúdo da web',
    resumo: 'Ler a web e trazer conteúdo de fora para o site.',
  },
  {
    id: 'negocio',
    nome: 'Negócio e produtividade',
    resumo: 'O que roda em volta do site: time, suporte e números.',
  },
]

/**
 * A group without entries is dropped, since a length of 0 counts as false. An entry shows up only
 * through its group, so a new group needs its row in GRUPOS too.
 */
export const prateleirasDeConexoes = (): Prateleira[] =>
  GRUPOS.map(grupo => ({
    ...grupo,
    itens: CATALOG.filter(({ group }) => group === grupo.id).map(({ id }) => id),
  })).filter(({ itens }) => itens.length)
