/*
 * Runs real shell commands in a temporary site folder, each behind an approval that the test
 * answers itself. The helper rodar builds a fresh approval queue and ledger per command, while
 * pedidas and linhas collect across the calls of one test what was asked and what was recorded.
 */
import { readdir } from 'node:fs/promises'
import { beforeEach, expect, test } from 'vitest'
import type { Aprovacao, LedgerEntry, RespostaDaAprovacao } from '../../../shared/registros/agente'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { Ledger } from '../../aplicativo/ledger/ledger'
import type { ProjectRecord } from '../../site/projetos/projeto'
import { Aprovacoes } from './permissao/aprovacoes'
import { rodarNoTerminal } from './terminal'

let realRoot: string
let pedidas: Aprovacao[]
let linhas: LedgerEntry[]
beforeEach(async () => {
  realRoot = await pastaDoTeste()
  pedidas = []
  linhas = []
})

async function rodar(comando: string, resposta: RespostaDaAprovacao) {
  const aprovacoes = new Aprovacoes(
    'loja',
    aprovacao => pedidas.push(aprovacao),
    () => {},
  )
  const ledger = new Ledger('', realRoot, linha => linhas.push(linha))
  const saida = rodarNoTerminal({ realRoot } as ProjectRecord, { aprovacoes, ledger }, comando)
  // The command isn't awaited before this: it has already put its request into pedidas and now
  // waits for the answer, so awaiting it first would hang.
  aprovacoes.settle(pedidas.at(-1)!.id, resposta)
  return saida
}

const CRIAR = `node -e "fs.writeFileSync('feito', '')"`

test('a command runs in the site’s folder after a yes, which holds for this one alone', async () => {
  expect(await rodar(CRIAR, { kind: 'deny' })).toEqual({ ok: false, saida: 'cancelado' })
  expect([await readdir(realRoot), linhas]).toEqual([[], []])

  expect(await rodar(CRIAR, { kind: 'allow', scope: 'session' })).toEqual({ ok: true, saida: '' })
  expect(await readdir(realRoot)).toEqual(['feito'])
  expect(pedidas).toMatchObject(Array(2).fill({ kind: 'bash', detail: CRIAR, grantKey: null }))
  expect(linhas).toMatchObject([{ verb: 'rodou', target: CRIAR, severity: 'warn' }])
})

test('accents come through as the shell itself writes them', async () => {
  const { saida } = await rodar('echo ação', { kind: 'allow', scope: 'once' })
  expect(saida.trim()).toBe('ação')
})

test('of a long output the end is kept, where the error is', async () => {
  // Of the 8,000 characters kept, the error with its line break takes 13 and the break before it
  // one, which leaves 7,986 of the three million x's. The colour codes are stripped before the
  // cut.
  const falhar = `node -e "console.log('x'.repeat(3e6)); console.error('\\x1b[31mfalta a logo\\x1b[0m'); process.exitCode = 1"`
  const { ok, saida } = await rodar(falhar, { kind: 'allow', scope: 'once' })
  expect([ok, saida.length]).toEqual([false, 8_000])
  expect(saida.endsWith('x\nfalta a logo\n')).toBe(true)
})
