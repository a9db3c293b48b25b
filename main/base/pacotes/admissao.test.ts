/*
 * Runs names from an archive's list through decidirEntrada and raizComum, without an archive or a
 * disk. One table holds both outcomes: the expected text is the path below the destination where a
 * name is let out, and the reason where it is refused. The refusals follow the order of the
 * checks, as the first check that objects gives the reason.
 */
import { expect, test } from 'vitest'
import { DE_SITE, decidirEntrada, raizComum } from './admissao'

/**
 * Eleven folders and the file make 12 parts, the most that is let out; funda(12) makes 13.
 */
const funda = (pastas: number) => `${'a/'.repeat(pastas)}a.html`

test.each([
  ['site-main/img/foto.PNG', 'img/foto.PNG'],
  ['site-main/dist/css/site.css', 'dist/css/site.css'],
  ['site-main/pt.php-jovem.min.js', 'pt.php-jovem.min.js'],
  ['site-main/.env.example', '.env.example'],
  ['site-main/LICENSE', 'LICENSE'],
  ['site-main/MIT-LICENSE.txt', 'MIT-LICENSE.txt'],
  ['site-main/LICENSE-APACHE-2.0', 'LICENSE-APACHE-2.0'],
  ['outra/index.html', 'outra/index.html'],
  [funda(11), funda(11)],

  ['', 'nome-vazio'],
  ['site-main/', 'nome-vazio'],
  ['a\\b.html', 'caractere-proibido'],
  ['a\u0000.html', 'caractere-proibido'],
  ['/etc/a.html', 'absoluto'],
  ['C:x.html', 'absoluto'],
  [`${'a'.repeat(196)}.html`, 'nome-longo'],
  [funda(12), 'fundo-demais'],
  ['../a.html', 'travessia'],
  ['site-main/../a.html', 'travessia'],
  ['./a.html', 'travessia'],
  ['a//b.html', 'travessia'],
  ['site-main/js/node_modules/a.js', 'pasta-pulada'],
  ['site-main/.Git/config.txt', 'pasta-pulada'],
  ['site-main/.DS_Store', 'pasta-pulada'],
  ['site-main/.claude/skills/a.md', 'pasta-pulada'],
  ['site-main/docs/Claude.md', 'instrucao-de-agente'],
  ['site-main/CLAUDE.local.md', 'instrucao-de-agente'],
  ['site-main/.clinerules/a.md', 'instrucao-de-agente'],
  ['site-main/.env', 'extensao'],
  ['site-main/Makefile', 'extensao'],
  ['site-main/instalar.exe', 'extensao'],
  ['site-main/LICENSE.exe', 'extensao'],
  ['site-main/img/foto.php8.jpg', 'extensao'],

  // The same name as above, for Windows or for macOS.
  ['site-main/CLAUDE.md .', 'instrucao-de-agente'],
  ['site-main/AGENTS\u200b.md', 'instrucao-de-agente'],
  ['site-main/.claude./a.md', 'pasta-pulada'],
])('%j: %s', (nome, esperado) => {
  // Exactly the cap, which still passes, so no row is refused for its size.
  const decisao = decidirEntrada({ nome, bytes: DE_SITE.arquivo }, 'site-main')
  expect(decisao.ok ? decisao.rel : decisao.motivo).toBe(esperado)
})

test('a file that says to be too big is left out', () => {
  expect(decidirEntrada({ nome: 'a.png', bytes: DE_SITE.arquivo + 1 })).toMatchObject({
    motivo: 'grande-demais',
  })
})

// A name that ends in "/" is a folder and can't spoil the common one, as "vazia/" shows. The slash
// counts in the comparison, so "site/" isn't taken for the beginning of "site-main/a.html".
test.each([
  [['site-main/', 'site-main/a.html', 'site-main/b/c.css', 'vazia/'], 'site-main'],
  [['site-main/a.html', 'a.html'], ''],
  [['site/a.html', 'site-main/a.html'], ''],
  [['/a.html'], ''],
  [['vazia/'], ''],
])('the common folder of %j is "%s"', (nomes, raiz) => {
  expect(raizComum(nomes)).toBe(raiz)
})
