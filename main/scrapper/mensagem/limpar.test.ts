/*
 * Gives `mensagemDaResposta` answers in the shapes a model may write them, from proper JSON to a
 * refusal, and compares the text that is left, where empty means that there is nothing to send.
 */
import { expect, test } from 'vitest'
import { mensagemDaResposta } from './limpar'

// The last row has 716 characters, so it is cut at 700 and then back to the last full stop before
// a blank. The 900 letters have no such stop and keep the bare cut.
test.each([
  ['what was asked for', '```json\n{"mensagem": "Oi!\\nTudo bem?"}\n```', 'Oi!\nTudo bem?'],
  [
    'bare line breaks and quotes',
    'Aqui está:\n{\n  "mensagem": "Oi!\nO Chrome diz "Não seguro".\\nViu [1]?"\n}',
    'Oi!\nO Chrome diz "Não seguro".\nViu [1]?',
  ],
  [
    'quotes around it, marks, links and blanks',
    '"Oi, **vi** https://a.br/x o   site \n\n\n\n de vocês www.a.br"',
    'Oi, vi o site\n\nde vocês',
  ],
  ['the name of a profile', '_Oi_ @pao_quente', 'Oi @pao_quente'],
  ['dashes', 'O site não abre — nem seg – sex, 18h–19h', 'O site não abre, nem seg – sex, 18h–19h'],
  ['a refusal', 'Desculpe, não posso ajudar com isso.', ''],
  ['another form', '{"mensagem": null}', ''],
  ['only its beginning', '```json\n{"mensagem": "Oi! Abri o si', ''],
  ['nothing', '{"mensagem": " \\n "}', ''],
  ['too much', 'a'.repeat(900), 'a'.repeat(700)],
  ['a sentence too many', `Oi! Vi o site. ${'a'.repeat(700)}?`, 'Oi! Vi o site.'],
])('an answer with %s', (_, resposta, mensagem) => {
  expect(mensagemDaResposta(resposta)).toBe(mensagem)
})
