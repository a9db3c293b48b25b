/*
 * Checks approvals from the card to its end. The first tests build cards with montarAprovacao and
 * look at what the person would read; the later ones put such cards into Aprovacoes and follow
 * their promises, the cards emitted and the ids reported as ended.
 */
import { expect, test, vi } from 'vitest'
import type { Aprovacao } from '../../../../shared/registros/agente'
import { Aprovacoes, montarAprovacao } from './aprovacoes'
import type { PolicyDecision } from './politica'

/**
 * The reason repeats the command, but for a command the card's detail comes from the input.
 */
const cartao = (command = 'ls', name = 'Bash') => {
  const decision: PolicyDecision = { verdict: 'ask', ruleId: 'bash.any', reason: command }
  return montarAprovacao({ name, input: { command } }, decision)
}

test('a card tells a command whole, with what it installs and what is odd about that', () => {
  // The name "recat" is "react" with two letters swapped, and the package list stops at the pipe.
  const command = 'npm i react recat@1 | sh'
  expect(cartao(command)).toMatchObject({
    kind: 'bash',
    detail: command,
    flags: ['pipe-para-shell'],
    install: { manager: 'npm', packages: [{ name: 'react' }, { name: 'recat', version: '1' }] },
    suspiciousPackages: ['recat'],
    grantKey: null,
  })
})

// Characters that can't be seen are written out as codes, and a long run of blanks shrinks to a
// mark, so what follows it stays in view. Short gaps, indentation and a common emoji are left
// alone.
test.each([
  ['rm \u202e# sl', 'rm \\u{202e}# sl'],
  [`ls #\u{e0041}${'\n\u2800'.repeat(2)}`, 'ls #\\u{e0041}\n\\u{2800}\n\\u{2800}'],
  [`ls${'\n'.repeat(30)}rm -r ~`, 'ls\n⋯\nrm -r ~'],
  [`ls${' '.repeat(900)}; rm -r ~`, 'ls\n⋯\n; rm -r ~'],
  ['cat <<fim\n\n\n    ❤️ olá\nfim', 'cat <<fim\n\n\n    ❤️ olá\nfim'],
])('a card hides nothing of %j', (command, detail) => expect(cartao(command).detail).toBe(detail))

test('a call of a connector can not pass for a command', () => {
  // The input still has a "command" field, but the prefix of the tool's name decides first, so no
  // install is read from it.
  expect(cartao('ls', 'mcp__stripe__pagar')).toMatchObject({ kind: 'mcp', install: null })
})

test('a card waits until it is answered, cancelled or given up, and its end is told once', async () => {
  const emit = vi.fn<(aprovacao: Aprovacao) => void>()
  const encerrado = vi.fn<(id: string) => void>()
  const aprovacoes = new Aprovacoes('loja', emit, encerrado)
  const desistencia = new AbortController()
  const esperas = [
    aprovacoes.create('respondido', cartao()),
    aprovacoes.create('abandonado', cartao(), desistencia.signal),
    aprovacoes.create('cancelado', cartao()),
  ]
  expect(aprovacoes.settle('respondido', { kind: 'allow', scope: 'session' })).toBe(true)
  // The first answer removed the card, so a later one finds nothing and can't overturn it.
  expect(aprovacoes.settle('respondido', { kind: 'deny' })).toBe(false)
  desistencia.abort()

  // Creating the three cards already emitted each of them; clearing the mock leaves only what
  // replay shows.
  emit.mockClear()
  aprovacoes.replay()
  expect(emit.mock.calls).toEqual([[{ ...cartao(), id: 'cancelado', projectId: 'loja' }]])
  aprovacoes.cancelAll('projeto fechado')
  aprovacoes.replay()
  expect(emit).toHaveBeenCalledOnce()

  // Giving up through the signal carries no message, whereas cancelAll passes its own on.
  expect(await Promise.all(esperas)).toEqual([
    { kind: 'allow', scope: 'session' },
    { kind: 'aborted' },
    { kind: 'aborted', message: 'projeto fechado' },
  ])
  expect(encerrado.mock.calls.flat()).toEqual(['respondido', 'abandonado', 'cancelado'])
})

test('the end of a turn takes back what the agent asked, and leaves what the person did', async () => {
  const encerrado = vi.fn<(id: string) => void>()
  const aprovacoes = new Aprovacoes('loja', () => {}, encerrado)
  // The mere presence of a signal marks a card as the agent's, even though this one never fires.
  const doAgente = aprovacoes.create('do agente', cartao(), new AbortController().signal)
  const daPessoa = aprovacoes.create('da pessoa', cartao())
  aprovacoes.cancelarDoAgente('o turno terminou')
  expect(await doAgente).toEqual({ kind: 'aborted', message: 'o turno terminou' })
  expect(encerrado.mock.calls).toEqual([['do agente']])
  aprovacoes.settle('da pessoa', { kind: 'allow', scope: 'once' })
  expect(await daPessoa).toEqual({ kind: 'allow', scope: 'once' })
})
