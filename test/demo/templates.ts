// The site templates in the pictures of the application: each of them runs somewhere, with colours and a layout of its own.
import { CURADOS } from '../../main/catalogos/templates/curados'
import type { Repo } from '../dubles/github'

/** For each site its ground, its ink and two more colours. */
const CORES = [
  ['#f6efe3', '#1f4a40', '#c3d8c6', '#f0b64c'],
  ['#ffc83d', '#2a1c10', '#f27a3a', '#fff3d6'],
  ['#17120f', '#ff5a2c', '#f3c98b', '#3b2a20'],
  ['#24365c', '#fdf3e4', '#f39a6b', '#5b7fb5'],
  ['#d2f25a', '#15200a', '#ff6f3c', '#7a6bf0'],
  ['#fbfaf7', '#20222b', '#7fb6e8', '#e86a5c'],
  ['#f4d9e2', '#5c1f3d', '#e07a9b', '#fff7f2'],
]

/**
 * Keyed by a template's `nicho`. One that has no phrase here gets its own name as the headline in
 * `pagina`, so a new kind of site works without an entry.
 */
const FRASES: Readonly<Record<string, string>> = {
  saude: 'Cuidar é ouvir primeiro',
  restaurante: 'Pão quente às sete',
  pet: 'Banho bom é sem susto',
  hotel: 'Acorde com o mar',
  loja: 'Feito para durar',
  obra: 'Casa que cabe',
  tech: 'Marca que acende',
}

/**
 * All are drawn for the 380 by 420 viewBox in `pagina`. A shape of class `b` takes the fourth
 * colour of the row, the others inherit the third from the `svg`.
 */
const DESENHOS = [
  '<path d="M0 420V170a170 170 0 0 1 340 0v250z"/><circle class="b" cx="230" cy="150" r="62"/>',
  '<circle cx="190" cy="210" r="190"/><path class="b" d="M40 330a170 120 0 0 1 300 0z"/>',
  '<path d="M0 120h160v300H0z"/><path class="b" d="M180 0h160v420H180z"/>',
]

/**
 * The look follows from the index alone: seven rows of colours, three drawings and two typefaces
 * give 42 combinations before one comes back. With `i` = 8 it's the second row, the third drawing
 * and the serif.
 */
function pagina(nome: string, nicho: string, i: number): string {
  const [chao, tinta, a, b] = CORES[i % CORES.length]!
  const letra = i % 2 ? '800 88px/.95 sans-serif' : '400 92px/1 serif'
  return `<!doctype html><html lang="pt-BR"><meta charset="utf-8"><title>${nome}</title>
<meta name="viewport" content="width=device-width"><style>
body{margin:0;background:${chao};color:${tinta};font:18px sans-serif}
nav{display:flex;gap:32px;padding:28px 64px}nav b{margin-right:auto}
main{display:flex;justify-content:space-between;align-items:end;padding:48px 64px 0}
h1{max-width:7em;margin:0 0 28px;font:${letra};letter-spacing:-.03em}
main a{display:inline-block;margin:12px 0 96px;padding:14px 26px;border-radius:30px;background:${tinta};color:${chao}}
svg{width:400px;flex:none;fill:${a}}.b{fill:${b}}</style>
<nav><b>${nome}</b><span>Serviços</span><span>Equipe</span><span>Contato</span></nav>
<main><div><h1>${FRASES[nicho] ?? nome}</h1><p>No bairro desde 1998, de terça a domingo.</p><a>Falar com a gente</a></div>
<svg viewBox="0 0 380 420">${DESENHOS[i % DESENHOS.length]}</svg></main></html>`
}

/**
 * The position in `CURADOS` goes to `pagina`, so reordering that list changes the pictures. An
 * empty `demo` becomes undefined, as if the template had none.
 */
const escolhidos: Repo[] = CURADOS.map(({ repo, ramo, licenca, demo, nome, nicho }, i) => ({
  ...{ repo, ramo, licenca, demo: demo || undefined },
  arquivos: { 'index.html': pagina(nome, nicho, i), LICENSE: licenca },
}))

/**
 * The entries below pick from this by a literal `% 8`, so a shorter list would put `undefined`
 * into names and a longer one would leave its tail out.
 */
const ASSUNTOS = ['bakery', 'clinic', 'pet-shop', 'hotel', 'portfolio', 'law-office', 'school', 'wedding']

/** Further templates that only a search finds. */
const achados: Repo[] = Array.from({ length: 412 }, (_, i) => ({
  repo: `estudio-${i % 30}/${ASSUNTOS[i % 8]}-${i}`,
  descricao: `Responsive ${ASSUNTOS[i % 8]} website template with gallery and contact form.`,
  topicos: ['website-template'],
  linguagem: ['HTML', 'CSS', 'Astro'][i % 3],
  licenca: i % 9 ? 'MIT' : undefined,
  estrelas: 9_000 - 20 * i,
}))

/**
 * The chosen ones come first. Those after them carry no files, fall from 9,000 stars to 780, and
 * lack a licence wherever their index is a multiple of 9, 0 included.
 */
export const TEMPLATES: readonly Repo[] = [...escolhidos, ...achados]
