import { mkdir, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { expect, test } from 'vitest'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { acharSite } from '../projetos/importacao'
import { examinar, reconhecer } from './exame'

async function escrever(arquivos: Record<string, string>): Promise<string> {
  const pasta = await pastaDoTeste()
  for (const [rel, conteudo] of Object.entries(arquivos)) {
    await mkdir(dirname(join(pasta, rel)), { recursive: true })
    await writeFile(join(pasta, rel), conteudo)
  }
  return pasta
}

const pacote = (scripts: object, devDependencies = {}) => JSON.stringify({ scripts, devDependencies })
const COM_BUILD = pacote({ start: 'gulp watch', build: 'gulp build' })
const COM_VITE = pacote({ dev: 'vite', build: 'vite build' }, { vite: '7' })
const pagina = (...pecas: string[]) => `<!doctype html>${pecas.join('')}<h1>Padaria</h1>`
const folha = (href: string) => `<link rel="stylesheet" href="${href}">`
const PRONTA = pagina(folha('css/a.css'), folha('https://fonts.example/b.css'), '<script src=a.js></script>')

test.each<[string, Record<string, string>, object]>([
  ['pages alone', { 'index.html': pagina() }, { motor: 'estatico', entrada: 'index.html' }],
  ['pages in a folder', { 'html/home.html': pagina() }, { motor: 'estatico', entrada: 'html/home.html' }],
  [
    "pages beside their author's tools",
    { 'package.json': COM_BUILD, 'index.html': PRONTA, 'css/a.css': '', 'a.js': '' },
    { motor: 'estatico', entrada: 'index.html' },
  ],
  [
    'pages that a build has left, and their sources',
    {
      'package.json': COM_BUILD,
      'src/a.pug': '',
      'dist/index.html': PRONTA,
      'dist/css/a.css': '',
      'dist/a.js': '',
    },
    { motor: 'estatico', raiz: 'dist', entrada: 'index.html' },
  ],
  [
    'pages whose style sheet has yet to be made',
    { 'package.json': COM_BUILD, 'index.html': PRONTA, 'scss/a.scss': '', 'a.js': '' },
    { motor: 'node' },
  ],
  [
    'an application, also when its build is there',
    {
      'package.json': COM_BUILD,
      'build/index.html': `${folha('/a.css')}<div id="root"></div>`,
      'build/a.css': '',
    },
    { motor: 'node' },
  ],
  [
    "a bundler's page",
    {
      'package.json': COM_VITE,
      'index.html': pagina('<script type="module" src="/src/a.js"></script>'),
      'src/a.js': '',
    },
    { motor: 'node' },
  ],
  [
    'a page whose own style sheet has to be compiled',
    { 'package.json': COM_BUILD, 'index.html': pagina(folha('https://cdn.example/a.css'), folha('a.scss')) },
    { motor: 'node' },
  ],
  [
    'something to build, with documentation',
    {
      'package.json': COM_BUILD,
      'src/index.njk': '',
      'docs/index.html': PRONTA,
      'docs/css/a.css': '',
      'docs/a.js': '',
    },
    { motor: 'node' },
  ],
  ['Jekyll', { 'index.html': '---\nlayout: default\n---\n<h1>Padaria</h1>' }, { motor: 'outro' }],
  ['Hugo', { 'layouts/index.html': '{{ define "main" }}<h1>{{ .Title }}</h1>{{ end }}' }, { motor: 'outro' }],
  ['nothing to show', { 'README.md': '' }, { motor: 'outro' }],
])('%s', async (_, arquivos, exame) => {
  const pasta = await escrever(arquivos)
  const { raiz = '', ...resto } = exame as { raiz?: string }
  expect(await examinar(pasta)).toEqual({ raiz: join(pasta, raiz), ...resto })
})

test.each<
  [string, Record<string, string>, [tipo: string, raiz: string, pagina: string, profundidade: number]]
>([
  ['pages alone', { 'site/a.html': pagina() }, ['estatico', 'site', 'a.html', 1]],
  [
    "pages beside their author's tools",
    { 'package.json': COM_BUILD, 'index.html': PRONTA, 'css/a.css': '', 'a.js': '' },
    ['estatico', '', 'index.html', 0],
  ],
  [
    'a page with all of its looks in itself, beside a script that builds no site',
    { 'package.json': COM_BUILD, 'index.html': pagina('<style>h1 { color: red }</style>') },
    ['estatico', '', 'index.html', 0],
  ],
  [
    'a page with looks from elsewhere only, beside such a script',
    { 'package.json': COM_BUILD, 'index.html': pagina(folha('https://cdn.example/a.min.css')) },
    ['estatico', '', 'index.html', 0],
  ],
  [
    "the same as a bundler's mould",
    { 'package.json': COM_BUILD, 'src/index.html': pagina(folha('https://cdn.example/a.min.css')) },
    ['vite', '', 'index.html', 0],
  ],
  [
    'a site of Vite, though its page could do without',
    { 'loja/package.json': COM_VITE, 'loja/index.html': pagina(folha('/a.css')), 'loja/a.css': '' },
    ['vite', 'loja', 'index.html', 1],
  ],
  [
    'an application whose page lies below its package',
    { 'package.json': COM_BUILD, 'public/index.html': `${folha('%PUBLIC_URL%/a.css')}<div id="root"></div>` },
    ['vite', '', 'index.html', 0],
  ],
])('brought in from the disk: %s', async (_, arquivos, [tipo, raiz, pagina, profundidade]) => {
  const pasta = await escrever(arquivos)
  expect(await reconhecer((await acharSite(pasta))!)).toEqual({
    tipo,
    raiz: join(pasta, raiz),
    pagina,
    profundidade,
  })
})
