/*
 * Checks how a site's name becomes a folder name and how a path is shortened for display, with
 * plain strings and no disk.
 */
import { expect, test } from 'vitest'
import { nomeDePasta, toDisplayPath } from './pastas'

// The last two names meet the cut at 80 units: it leaves 79 letters plus a dot, or plus half an
// emoji, and that remainder is dropped.
test.each([
  ['  Pão   & Cia ', 'Pão & Cia'],
  ['a/b\\c:d;e', 'a-b-c-d-e'],
  ['..', 'site'],
  [' \t\u0007. ', 'site'],
  ['Loja...', 'Loja'],
  ['Lpt3', 'Lpt3-site'],
  ['con.txt', 'con.txt'],
  ['Mivo Essentials', 'Mivo Essentials-site'],
  ['Pa\u0303o', 'P\u00e3o'],
  ['Loja.App', 'Loja.App-site'],
  ['loja.app.br', 'loja.app.br'],
  [`${'a'.repeat(79)}. b`, 'a'.repeat(79)],
  [`${'a'.repeat(79)}😀`, 'a'.repeat(79)],
])('the site %j lies in the folder %j', (nome, pasta) => {
  expect(nomeDePasta(nome)).toBe(pasta)
})

test.each([
  ['/HOME/ANA/projetos/x', '/home/ana', '~/projetos/x'],
  ['/home/anabela/x', '/home/ana', '/home/anabela/x'],
  ['/home/ana', '/home/ana', '~'],
  ['/srv/x', '', '/srv/x'],
])('the path %s is shown to the owner of "%s" as %s', (caminho, home, visto) => {
  expect(toDisplayPath(caminho, home)).toBe(visto)
})
