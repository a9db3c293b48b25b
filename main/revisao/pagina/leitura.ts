export type Leitura = ReturnType<typeof leitura>

/**
 * How everything here reads the page. A form's own properties are hidden by its fields (one named `children` is
 * enough), and a document's by its images, so each is taken from the prototype.
 */
export function leitura() {
  const propriedade = <T, K extends keyof T>(tipo: { prototype: T }, nome: K) => {
    const ler = Object.getOwnPropertyDescriptor(tipo.prototype, nome)!.get!
    return (de: T): T[K] => ler.call(de)
  }
  const filhos = propriedade(Element, 'children')
  const nos = propriedade(Node, 'childNodes')
  const pai = propriedade(Node, 'parentElement')
  const conteudo = propriedade(Node, 'textContent')
  const tag = propriedade(Element, 'tagName')
  const { querySelectorAll, getBoundingClientRect, getAttribute, matches, closest, checkVisibility } =
    Element.prototype
  const { contains } = Node.prototype
  const raiz = propriedade(Document, 'documentElement')(document)
  const corpo = propriedade(Document, 'body')(document)

  const atributo = (elemento: Element, nome: string) => getAttribute.call(elemento, nome)
  const limpo = (texto: string | null) => (texto ?? '').replace(/\s+/g, ' ').trim()

  const estilos = new Map<Element, CSSStyleDeclaration>()
  const estilo = (elemento: Element): CSSStyleDeclaration => {
    let lido = estilos.get(elemento)
    if (!lido) estilos.set(elemento, (lido = getComputedStyle(elemento)))
    return lido
  }

  // The body's overflow counts for the window when the root has none of its own.
  const daJanela = [raiz, corpo].map(elemento => estilo(elemento).overflowX)
  const rolaDeLado = !/hidden|clip/.test(daJanela.find(valor => valor !== 'visible') ?? '')

  const comClasse = (elemento: Element) => {
    const classe = atributo(elemento, 'class')?.trim().split(/\s+/)[0]
    return tag(elemento).toLowerCase() + (classe && classe.length < 30 ? `.${classe}` : '')
  }

  return {
    raiz,
    corpo,
    folhasDeEstilo: [
      ...propriedade(Document, 'styleSheets')(document),
      ...propriedade(Document, 'adoptedStyleSheets')(document),
    ],
    /** Whether the person can drag the page to the side when something is too wide for it. */
    rolaDeLado,
    filhos,
    pai,
    atributo,
    estilo,
    tag: (elemento: Element) => tag(elemento).toUpperCase(),
    todos: (seletor: string, dentroDe: Element = raiz): Element[] => [
      ...querySelectorAll.call(dentroDe, seletor),
    ],
    casa: (elemento: Element, seletor: string) => matches.call(elemento, seletor),
    contem: (fora: Element, dentro: Element) => contains.call(fora, dentro),
    dentroDe: (elemento: Element, seletor: string) => closest.call(elemento, seletor) !== null,
    retangulo: (elemento: Element) => getBoundingClientRect.call(elemento),
    /** Where the contents are drawn, which for a text is only its lines and not the whole width of its block. */
    areaDoConteudo: (elemento: Element) => {
      const trecho = new Range()
      trecho.selectNodeContents(elemento)
      return trecho.getBoundingClientRect()
    },
    texto: (elemento: Element) => limpo(conteudo(elemento)),
    /** Without what its elements say: the text that is drawn in this element's own colour and size. */
    textoProprio: (elemento: Element) =>
      limpo(Array.from(nos(elemento), no => (no.nodeType === Node.TEXT_NODE ? no.nodeValue : '')).join(' ')),
    /** Takes room on the page: neither hidden nor in a closed part of it. */
    presente: (elemento: Element) => checkVisibility.call(elemento),
    visivel: (elemento: Element) =>
      checkVisibility.call(elemento, { opacityProperty: true, visibilityProperty: true }),
    /** The ::before and ::after that exist. */
    pseudos: (elemento: Element) =>
      ['::before', '::after']
        .map(qual => getComputedStyle(elemento, qual))
        .filter(({ content }) => content !== 'none' && content !== 'normal'),
    numero: (valor: string) => Number.parseFloat(valor) || 0,
    /** A bare "a" could be any link of the page, so one without a class is told by what it's in. */
    seletor: (elemento: Element) => {
      const dono = closest.call(elemento, '[class]')
      return dono && dono !== elemento ? `${comClasse(dono)} ${comClasse(elemento)}` : comClasse(elemento)
    },
  }
}
