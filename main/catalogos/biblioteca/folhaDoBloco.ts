// Makes a block's style sheet, as it goes into a site. It has to stand alone there, so it brings what the blocks
// share: the tokens that it uses, its button and its pictures. A token takes the site's own value where there is one;
// the last value in each `var()` is for a site without.
//
// The first rule in a block's own file is that of its root, and the tokens are written into it. The root's class also
// begins the names of the shared parts: where the markup has a `patamar-botao`, the sheet gets the rules of
// `comum/botao.css` under that name.
const COMUNS = import.meta.glob('./blocos/comum/*.css', { query: '?raw', import: 'default', eager: true })

const TOKENS: readonly [nome: string, valor: string][] = [
  ['--b-marca', 'var(--cor-marca, var(--marca, #cc633a))'],
  ['--b-linha', 'var(--cor-linha, var(--linha, color-mix(in srgb, currentColor 16%, transparent)))'],
  ['--b-papel', 'var(--fundo, var(--papel, #fff))'],
  ['--b-tinta', 'var(--tinta, #201b18)'],
  ['--b-raio', 'var(--raio, 12px)'],
  ['--b-titulo', 'var(--fonte-titulo, inherit)'],
  /* Support text, on any paper and in any ink that can itself be read. */
  ['--b-apoio', 'color-mix(in srgb, currentColor 82%, transparent)'],
  /* The brand as large text: darker on light paper, lighter on dark. */
  ['--b-letra', 'var(--marca-escura, color-mix(in srgb, var(--b-marca) 60%, currentColor))'],
  /* The same in small letters, which take more of the ink to be read. */
  ['--b-destaque', 'var(--marca-escura, color-mix(in srgb, var(--b-marca) 45%, currentColor))'],
  /* Round buttons, unless the site has square corners. */
  ['--b-canto', 'clamp(var(--b-raio), (var(--b-raio) - 8px) * 999, 99px)'],
  ['--b-recuo', 'var(--recuo, clamp(1.25rem, 4vw, 2.5rem))'],
  /* Lines the block up with the site's text, in a section from edge to edge as well as in a column. */
  [
    '--b-margem',
    'max((100% - var(--largura, 1120px)) / 2 + var(--b-recuo), clamp(0px, (100% - 100vw + 18px) * 999, var(--b-recuo)))',
  ],
  /* The space above and below; none where the site gives its sections their own. */
  ['--b-ar', 'clamp(0px, (var(--secao-y, 10000px) - 9999px) * 999, clamp(1.5rem, 4vw, 3rem))'],
  /* The brand as a surface, and what is written on it. */
  ['--b-cheia', 'color-mix(in srgb, var(--b-marca), #000 10%)'],
  ['--b-sobre', '#fff'],
  ['--b-avesso', '#000'],
]

/**
 * The brand is darkened just until white can be read on it; one that is light stays as it is and gets dark
 * letters. y is a colour's luminance. A difference times 999, clamped, works as an "if": it ends at one limit
 * or the other.
 */
const SUPERFICIE = `@supports (color: color(from red xyz-d65 x y z)) {
  RAIZ {
    --b-luz: clamp(min(1, 0.175 / y), (y - 0.23) * 999, 1);
    --b-cheia: color(
      from var(--b-marca) xyz-d65 calc(x * var(--b-luz)) calc(y * var(--b-luz)) calc(z * var(--b-luz))
    );
    --b-claro: clamp(0.01, (0.23 - y) * 999, 1);
    --b-sobre: color(
      from var(--b-marca) xyz-d65 calc(0.95 * var(--b-claro)) var(--b-claro) calc(1.09 * var(--b-claro))
    );
    --b-avesso: color(from var(--b-sobre) xyz-d65 calc(0.95 - x) calc(1 - y) calc(1.09 - z));
  }
}
`

/**
 * Some sites lay out their sections as rows or centred columns: a block that is alone in a section still gets
 * its whole width. Its margins stay inside the section, so two blocks stand twice as far from each other as
 * either from an edge.
 */
const SECAO = `/* A seção em volta dá ao bloco a largura toda. */
section:has(> RAIZ:only-child) {
  display: flow-root;
}
/* Uma cópia do bloco não encosta nele. */
RAIZ + RAIZ {
  margin-top: 1.5rem;
}`

export function folhaDe(id: string, markup: string, propria: string): string {
  const [, raiz = ''] = /^([^{]+?) \{/m.exec(propria) ?? []
  const [, nome] = /\.([a-z\d]+)/.exec(raiz) ?? []
  const comuns = Object.entries(COMUNS).flatMap(([arquivo, css]) => {
    const parte = /(\w+)\.css$/.exec(arquivo)![1]
    return nome && markup.includes(`${nome}-${parte}`) ? [css.replaceAll('.bloco-', `.${nome}-`)] : []
  })
  const inteira = propria.includes('var(--b-margem)') && !propria.includes('section:has(')
  const secao = inteira ? [SECAO.replaceAll('RAIZ', raiz)] : []
  const tudo = [propria.trim(), ...comuns.map(css => css.trim()), ...secao].join('\n')
  const usados = usadosEm(tudo)
  const tokens = TOKENS.filter(([token]) => usados.has(token)).map(
    ([token, valor]) => `  ${token}: ${valor};\n`,
  )
  const comTokens = tudo.replace(/\{\n/, abre => abre + tokens.join(''))
  const superficie = usados.has('--b-cheia') || usados.has('--b-sobre')
  return `/* Mivo: ${id} */\n${
    superficie ? comTokens.replace(/^\}\n/m, fim => fim + SUPERFICIE.replace('RAIZ', raiz)) : comTokens
  }\n`
}

/** The tokens that a sheet uses, and those that their values use. */
function usadosEm(css: string): Set<string> {
  const usados = new Set<string>()
  let procurar = css
  for (const [token, valor] of TOKENS.toReversed())
    if (procurar.includes(`${token})`)) {
      usados.add(token)
      procurar += valor
    }
  return usados
}
