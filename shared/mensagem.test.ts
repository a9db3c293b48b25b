/*
 * Checks how a lead's message comes about: its own text wins, otherwise a variation is picked by
 * position and its variables are filled in. The cases share one lead and one template, and vary
 * them through copies.
 */
import { expect, test } from 'vitest'
import { leadDeTeste } from '../test/apoio/lead'
import { aplicarVariaveis, cabeNaCampanha, falsaVariavel, mensagemDoLead } from './mensagem'

/**
 * As a replacement string, $& would insert the match; the name must come out literally.
 */
const LEAD = leadDeTeste('a', { nome: 'Bar $& Cia', cidade: 'Santos' })

// Dropping the phone line leaves three line breaks in a row, which shrink to two.
test.each([
  ['Oi, {{nome}}!\n{{ Cidade }}, {{NICHO}}', 'Oi, Bar $& Cia!\nSantos, Padaria'],
  ['Oi!\n\nligue: {{telefone}}\n\nAté!', 'Oi!\n\nAté!'],
  ['{{estado}} {nome} {{nome', '{{estado}} {nome} {{nome'],
  ['{{telefone}}', ''],
])('%j for a lead without a phone', (texto, escrito) => {
  expect(aplicarVariaveis(texto, LEAD)).toBe(escrito)
})

test.each([
  ['{{nome}} {{ CIDADE }} {nome}', undefined],
  ['Oi, {{nmoe}} e {{nome}}', '{{nmoe}}'],
])('in %j, what is no variable is %j', (texto, falsa) => {
  expect(falsaVariavel(texto)).toBe(falsa)
})

const variacao = (texto: string, ativa = true) => ({ id: texto, texto, ativa })
/**
 * Only the first and last can be used, so positions 0 to 3 modulo 2 pick 0, 1, 0, 1.
 */
const MOLDE = {
  nome: '',
  variacoes: [variacao('{{nome}}'), variacao('x', false), variacao(' '), variacao('B')],
}

test('the variations in use take turns', () => {
  const textos = [0, 1, 2, 3].map(posicao => mensagemDoLead(LEAD, MOLDE, posicao))
  expect(textos.map(({ texto }) => texto)).toEqual([LEAD.nome, 'B', LEAD.nome, 'B'])
  expect(textos[0]!.origem).toBe('molde')
})

// Trimming comes before measuring: 701 characters become the 700 still allowed. Without a name the
// first variation ends up empty, and B doesn't step in.
test("a lead's own message goes before the template, and whoever has neither gets none", () => {
  const comDela = { ...LEAD, abordagem: ` ${'a'.repeat(700)}` }
  expect(mensagemDoLead(comDela, MOLDE, 0)).toEqual({ texto: 'a'.repeat(700), origem: 'propria' })
  const nenhuma = { texto: '', origem: 'nenhuma' }
  expect(mensagemDoLead(LEAD, { nome: '', variacoes: [] }, 0)).toEqual(nenhuma)
  expect(mensagemDoLead({ ...LEAD, nome: '' }, MOLDE, 0)).toEqual(nenhuma)
})

// One letter over the limit of 700.
test.each([
  ["a lead's own message", { abordagem: 'a'.repeat(701) }, 'a'.repeat(701)],
  ['the template, with a long name in it,', { nome: 'a'.repeat(701) }, 'a'.repeat(701)],
])('%s stays whole when it is too long, and no campaign takes it', (_, dele, texto) => {
  const mensagem = mensagemDoLead({ ...LEAD, ...dele }, MOLDE, 0)
  expect(mensagem).toEqual({ texto, origem: 'longa' })
  expect(cabeNaCampanha(mensagem)).toBe(false)
})
