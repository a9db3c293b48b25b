// The style sheets of a piece's shadow root. They are made as objects, as the page's policy admits no style
// element.

export function folhaDe(css: string): CSSStyleSheet {
  const folha = new CSSStyleSheet()
  folha.replaceSync(css)
  return folha
}

/** The names under which properties are registered in this page, by the text of their `@property` rule. */
const registradas = new Map<string, string>()

function registrar({ cssText, syntax, inherits, initialValue }: CSSPropertyRule): string {
  const conhecida = registradas.get(cssText)
  if (conhecida) return conhecida
  const nome = `--peca-${registradas.size}`
  CSS.registerProperty({ name: nome, syntax, inherits, initialValue: initialValue ?? undefined })
  registradas.set(cssText, nome)
  return nome
}

/**
 * A piece's own sheet, in which `:root` means its stage. A registered property, such as the angle of a border
 * that turns, works only when the whole document knows it: it's registered there under a name that nothing
 * else has.
 */
export function folhaDaPeca(css: string): CSSStyleSheet {
  let texto = css.replaceAll(/:root(?![\w-])/g, '.palco')
  if (css.includes('@property'))
    for (const regra of folhaDe(css).cssRules)
      if (regra instanceof CSSPropertyRule && /^--[\w-]+$/.test(regra.name))
        texto = texto.replaceAll(new RegExp(`${regra.name}(?![\\w-])`, 'g'), registrar(regra))
  return folhaDe(texto)
}
