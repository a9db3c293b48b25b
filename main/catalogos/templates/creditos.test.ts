/*
 * Checks the credits note, both as text and as a file in a real temporary folder. One test
 * compares the whole file, the others look for single phrases in the text, each varying the same
 * MIT data.
 */
import { readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { type DadosDeCredito, gravarCreditos, textoDeCreditos } from './creditos'

/**
 * The line break and `#` in the name must not start a heading in the note. The late hour shows
 * that the date is cut from the string, with no shift to a local time zone.
 */
const MIT: DadosDeCredito = {
  ...{ nome: 'Padaria\n# Título', repo: 'Ana/Padaria', autor: 'Ana', licenca: 'MIT', livre: true },
  quando: '2027-01-02T23:00:00Z',
}

test('the note names the template, and the licence file that really lies in the folder', async () => {
  const pasta = await pastaDoTeste()
  // An empty file will do, as the note mentions its name and not its text.
  await writeFile(join(pasta, 'LICENSE.txt'), '')
  expect(await gravarCreditos(pasta, MIT)).toBe(true)
  expect(await readFile(join(pasta, 'CREDITOS.md'), 'utf8')).toBe(`# Créditos

Este site começou a partir de um modelo público.

- **Modelo:** Padaria Título
- **Autor:** Ana
- **Origem:** https://github.com/Ana/Padaria
- **Licença:** MIT
- **Trazido em:** 2027-01-02

A licença **MIT** permite usar, modificar e entregar o site, também
comercialmente, com uma condição: o aviso de direitos autorais de quem fez o
modelo acompanha o código. Por isso o arquivo \`LICENSE.txt\` do modelo veio junto
e precisa continuar nesta pasta.

Se o site for publicado, o mais simples é deixar esse arquivo onde está e
creditar o autor no rodapé ou numa página de créditos.

O que foi escrito depois — texto, imagens, alterações — é seu, e esta nota não
muda nada sobre isso.
`)
  // A note that exists is kept, and a folder that doesn't exist gives false instead of an error.
  expect(await gravarCreditos(pasta, { ...MIT, nome: 'Outro' })).toBe(false)
  expect(await gravarCreditos(join(pasta, 'falta'), MIT)).toBe(false)
})

test('who made a template comes before who published it', () => {
  expect(textoDeCreditos({ ...MIT, repo: 'themewagon/klinik', autor: 'ThemeWagon' })).toContain(
    '- **Autor:** HTML Codex, publicado por ThemeWagon\n',
  )
})

test.each<[string, Partial<DadosDeCredito>, RegExp]>([
  ['came without its text', {}, /veio sem um arquivo de licença; o aviso está no repositório de origem/],
  [
    'wants the credit in the footer',
    { licenca: 'CC-BY-4.0', livre: false, curado: true },
    /\n\n.*rodapé.*vendido/,
  ],
  ['asks for nothing', { licenca: 'CC0-1.0' }, /dispensa atribuição/],
  ['is missing', { licenca: 'não declarada', livre: false }, /peça autorização ao autor/],
  ['forbids something', { licenca: 'CC-BY-NC-4.0', livre: false }, /não está entre as que deixam/],
])('a licence that %s', (_, dados, dever) => {
  // The note is wrapped at 80 columns, so a phrase may be broken across lines. Single line breaks
  // become spaces while blank lines stay, which lets `.*` match within one paragraph.
  const emParagrafos = textoDeCreditos({ ...MIT, ...dados }).replace(/(?<!\n)\n(?!\n)/g, ' ')
  expect(emParagrafos).toMatch(dever)
})
