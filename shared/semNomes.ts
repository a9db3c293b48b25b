// The names in a page go before the browser's own: with a field called "closest" in it, `form.closest` is that field, and
// with a picture called "body" so is `document.body`. Whoever handles a page that others have made asks through here.

const DO_NAVEGADOR: ProxyHandler<object> = {
  get(coisa, nome) {
    const valor = Reflect.get(Object.getPrototypeOf(coisa), nome, coisa)
    return typeof valor === 'function' ? valor.bind(coisa) : valor
  },
  set: (coisa, nome, valor) => Reflect.set(Object.getPrototypeOf(coisa), nome, valor, coisa),
}

const TEM_NOMES: unknown[] = ['HTMLFormElement', 'HTMLDocument']

/**
 * What an element or a document has from the browser, whatever its page calls so. It's only there to be asked: where the
 * browser wants an element, it wants the element itself.
 */
export const semNomes = <T extends object>(coisa: T): T =>
  TEM_NOMES.includes((coisa as { [Symbol.toStringTag]?: unknown })[Symbol.toStringTag])
    ? (new Proxy(coisa, DO_NAVEGADOR) as T)
    : coisa
