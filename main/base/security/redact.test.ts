import { afterEach, describe, expect, test } from 'vitest'
import { custoDe } from '../../../test/apoio/custo'
import { redact, redactPaths, secretValues } from './redact'

const AZ = 'abcdefghijklmnopqrstuvwxyz'
const JWT = `eyJhbGciOiJI.${AZ}.${AZ}`

describe('redact', () => {
  afterEach(() => {
    for (const valor of secretValues.ordenados) secretValues.delete(valor)
  })

  test('masks stored values as plain text, the longest whole', () => {
    for (const valor of ['senha.com+sinais', 'senha.com', 'curta-7']) secretValues.add(valor)
    expect(redact('a senha.com+sinais, b senha.com, c senhaXcom, d SENHA.COM, e curta-7')).toBe(
      'a [redigido], b [redigido], c senhaXcom, d SENHA.COM, e curta-7',
    )
  })

  test.each([
    ['an Anthropic key, also inside a word', `xsk-ant-api03-${AZ}_A, fim`, 'x[redigido], fim'],
    ['a generic secret key', `sk-${AZ}; sk-${AZ.slice(0, 19)}`, `[redigido]; sk-${AZ.slice(0, 19)}`],
    ['GitHub tokens', `ghp_${AZ} ghr_${AZ} xghp_${AZ}`, `[redigido] [redigido] xghp_${AZ}`],
    ['a fine-grained GitHub token', `github_pat_11A_${AZ}.`, '[redigido].'],
    [
      'Stripe keys, not public ones',
      `sk_live_${AZ} rk_test_${AZ} pk_live_${AZ}`,
      `[redigido] [redigido] pk_live_${AZ}`,
    ],
    ['a Slack token', `xoxb-12-${AZ}`, '[redigido]'],
    [
      'an AWS key id, only as a whole word',
      'AKIAABCDEFGH12345678 AKIAABCDEFGH123456789',
      '[redigido] AKIAABCDEFGH123456789',
    ],
    ['a JSON Web Token', `t=${JWT}; arquivo.${JWT}`, 't=[redigido]; arquivo.[redigido]'],
    ['a JSON Web Token after a dash', `sessao-${JWT} x${JWT}`, `sessao-[redigido] x${JWT}`],
    [
      'a whole authorization header, but not the next line',
      'h\nAUTHORIZATION : Basic a b\r\nHost: c',
      'h\n[redigido]\r\nHost: c',
    ],
    ['an empty header', 'authorization:\nHost: c', '[redigido]\nHost: c'],
  ])('masks %s', (_, texto, esperado) => {
    expect(redact(texto)).toBe(esperado)
  })

  test('takes anything for text', () => {
    expect([undefined, 12, new Error('x'), Object.create(null)].map(redact)).toEqual([
      'undefined',
      '12',
      'Error: x',
      '[object Object]',
    ])
  })

  test.each(['eyJ-', `eyJ-${AZ}.`, 'sk-ant-', 'authorization ', 'xoxb-', 'aaaaaaaa.', ' '])(
    'is not slowed down by a long run of %j',
    trecho => {
      const texto = trecho.repeat(200_000 / trecho.length)
      expect(custoDe(() => redact(texto))).toBeLessThan(5_000)
    },
  )
})

test('redactPaths masks the project before the home folder around it, in any letter case, taken literally', () => {
  const casa = 'C:\\Users\\Ana (1)'
  const texto = `c:\\users\\ANA (1)\\sites\\Loja\\index.html e ${casa}\\fotos`
  expect(redactPaths(texto, casa, `${casa}\\Sites\\loja`)).toBe('<projeto>\\index.html e ~\\fotos')
  expect(redactPaths('/a/b', '', '')).toBe('/a/b')
})
