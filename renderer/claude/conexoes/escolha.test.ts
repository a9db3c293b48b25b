/*
 * Runs `escolher` over a small catalogue of four connectors and compares the ids that come out, in
 * their order. A case names just the parts of the choice it is about; the rest falls back to no
 * group, no words and no new ids.
 */
import { expect, test } from 'vitest'
import type { ConexaoNoCatalogo } from '../../../shared/registros/conexoes'
import { type Escolha, escolher } from './escolha'

/**
 * The cast lets an entry go without the catalogue's other fields, such as `grupoNome`, which
 * `escolher` doesn't read.
 */
const conexao = (id: string, grupo: ConexaoNoCatalogo['grupo'], resumo: string) =>
  ({ id, grupo, nome: id.toUpperCase(), resumo }) as ConexaoNoCatalogo

const CONEXOES = [
  conexao('netlify', 'publicar', 'Deploy e domínios.'),
  conexao('sanity', 'dados', 'CMS headless.'),
  conexao('notion', 'dados', 'Páginas e bancos.'),
  conexao('gaveta', 'registro', 'Um CMS pequeno.'),
]
const LIGADAS = ['netlify', 'gaveta']

// ' PAGINAS ' finds notion through its text, "Páginas e bancos.": spaces, case and accents don't
// count. In the last case gaveta has neither the group nor the word, and passes because `novas` is
// looked at first.
test.each<[caso: string, escolha: Partial<Escolha>, ids: string[]]>([
  ['everything', {}, ['netlify', 'sanity', 'notion', 'gaveta']],
  ['a name or a text, however it is typed', { busca: ' PAGINAS ' }, ['notion']],
  ['what is on, by a word', { busca: 'cms', filtro: 'ligadas' }, ['gaveta']],
  ['a group', { filtro: 'dados' }, ['sanity', 'notion']],
  [
    'what has just come, too',
    { busca: 'deploy', filtro: 'publicar', novas: ['gaveta'] },
    ['netlify', 'gaveta'],
  ],
])('shows %s', (_, escolha, ids) => {
  const estaLigada = ({ id }: ConexaoNoCatalogo) => LIGADAS.includes(id)
  const escolhidas = escolher(CONEXOES, estaLigada, { filtro: null, busca: '', novas: [], ...escolha })
  expect(escolhidas.map(({ id }) => id)).toEqual(ids)
})
