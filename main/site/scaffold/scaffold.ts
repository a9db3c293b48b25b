// The first files of a site: the page, style sheet and form that a site born from nothing grows from, and the rules
// that its agent works by. They are real files in "site/", so that they can be read and served as they are; this
// module only fills in the site's name and puts them in place, never over a file that is already there.
import { mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import { comHifens } from '../../../shared/letras'
import { criarArquivo } from '../../base/disco/disco'
import inicio from './site/conteudo/inicio.md?raw'
import leiaConteudo from './site/conteudo/README.md?raw'
import pagina from './site/index.html?raw'
import favicon from './site/public/favicon.svg?raw'
import robots from './site/public/robots.txt?raw'
import regras from './site/regras.md?raw'
import regrasDoEsqueleto from './site/regras-do-esqueleto.md?raw'
import regrasDoTemplate from './site/regras-do-template.md?raw'
import formulario from './site/src/form.js?raw'
import estilo from './site/src/style.css?raw'
import vite from './site/vite.config.js?raw'

const IGNORADOS = ['node_modules', 'deploy', '.env', '.env.*', '.DS_Store']

const PACOTE = {
  name: '{{slug}}',
  private: true,
  version: '0.0.0',
  type: 'module',
  scripts: { dev: 'vite', build: 'vite build --outDir deploy', preview: 'vite preview' },
  devDependencies: { vite: '7.3.6' },
}

/** What the application needs in any site. */
const nosso = (regrasDaOrigem: string, ignorados: readonly string[]) => ({
  pastas: ['.mivo', 'deploy', '.claude/skills', '.claude/agents'],
  arquivos: {
    'CLAUDE.md': regras.replace('{{regrasDaOrigem}}\n', regrasDaOrigem),
    '.gitignore': `${ignorados.join('\n')}\n`,
  },
})

const DO_SITE = {
  pastas: ['src', 'public', 'conteudo'],
  arquivos: {
    'package.json': `${JSON.stringify(PACOTE, null, 2)}\n`,
    'vite.config.js': vite,
    'index.html': pagina,
    'src/style.css': estilo,
    'src/form.js': formulario,
    'public/robots.txt': robots,
    'public/favicon.svg': favicon,
    'conteudo/README.md': leiaConteudo,
    'conteudo/inicio.md': inicio,
  },
}

export const slugify = (nome: string): string => comHifens(nome).slice(0, 60) || 'site'

export const escapeHtml = (s: string): string =>
  s.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;').replaceAll('"', '&quot;')

/** What a person takes for the first character, accents and joined emoji included. */
function inicial(nome: string): string {
  const [primeira] = new Intl.Segmenter('pt-BR').segment(nome.trim())
  return (primeira?.segment ?? 'M').toUpperCase()
}

/** The name in every form that a file asks for, as {{form}}. */
const formasDoNome = (nome: string): Record<string, string> => ({
  nome: escapeHtml(nome),
  nomeEmTexto: nome.replace(/\s+/g, ' ').trim(),
  // A "</script>" in the name would end the block that holds it.
  nomeEmJson: JSON.stringify(nome).replaceAll('<', '\\u003c'),
  inicial: escapeHtml(inicial(nome)),
  slug: slugify(nome),
})

/** Answers the files that it made; with `soOMivo`, for a site from a template, only those that the application itself needs. */
export async function scaffoldProject(
  root: string,
  nome: string,
  soOMivo = false,
): Promise<{ criados: string[] }> {
  // In a template's "dist" may lie the pages themselves, which belong to the site's history.
  const partes = soOMivo
    ? [nosso(regrasDoTemplate, IGNORADOS)]
    : [nosso(regrasDoEsqueleto, ['dist', ...IGNORADOS]), DO_SITE]
  for (const pasta of partes.flatMap(({ pastas }) => pastas))
    await mkdir(join(root, pasta), { recursive: true })

  const formas = formasDoNome(nome)
  const criados: string[] = []
  for (const [rel, molde] of partes.flatMap(({ arquivos }) => Object.entries(arquivos))) {
    // In one pass: a name that looks like one of these fields stays a name.
    const conteudo = molde.replace(/\{\{(\w+)\}\}/g, (campo, forma: string) => formas[forma] ?? campo)
    if (await criarArquivo(join(root, rel), conteudo)) criados.push(rel)
  }
  return { criados }
}
