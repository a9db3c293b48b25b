// The HTML parser, brought to where today's browsers are: they let a `select` hold anything, and nest no deeper than some
// hundred elements. It also keeps two texts apart that stand apart in the file. `leitura.test.ts` compares it with a real
// browser.
import {
  defaultTreeAdapter as arvore,
  type DefaultTreeAdapterMap,
  InsertionMode,
  html as nomes,
  Parser,
  type ParserOptions,
  type Token,
} from 'parse5'

type Arvore = DefaultTreeAdapterMap
type No = Arvore['element']
type Tag = Token.TagToken

const { TAG_ID: TAG } = nomes

/** Browsers put elements beside each other that would be nested deeper than this. */
export const MAX_FUNDURA = 512

/**
 * No person's page has more. Careless markup can stand for millions of elements, as each paragraph repeats all the tags
 * that were never closed.
 */
const MAX_ELEMENTOS = 100_000

/** Tags that end the `select` in which they stand, or an option or a group in it. */
const NO_SELECT = new Set([TAG.SELECT, TAG.INPUT, TAG.OPTION, TAG.OPTGROUP, TAG.HR])

export class Analisador extends Parser<Arvore> {
  private elementos = 0
  private ultimaTag = -1

  constructor(opcoes?: ParserOptions<Arvore>) {
    super(opcoes)
    const abertos = this.openElements
    const topo = abertos.indexOfTopmostOf.bind(abertos)
    // Inside a `select`, tags are read as they are around it.
    abertos.indexOfTopmostOf = tags => topo(tags.filter(tag => tag !== TAG.SELECT))
    // No tag inside a `select` ends anything outside of it.
    for (const alcance of ['hasInScope', 'hasInButtonScope', 'hasInListItemScope'] as const) {
      const alcanca = abertos[alcance].bind(abertos)
      abertos[alcance] = (tag: nomes.TAG_ID, no?: No) =>
        alcanca(tag, no) &&
        (no ? abertos._indexOf(no) : abertos.indexOfTopmost(tag)) >= abertos.indexOfTopmost(TAG.SELECT)
    }
  }

  private emSelect(): boolean {
    return this.openElements.indexOfTopmost(TAG.SELECT) > 0 && this.openElements.hasInScope(TAG.SELECT)
  }

  override _startTagOutsideForeignContent(tag: Tag): void {
    const { openElements: abertos, insertionMode: modo } = this
    if (NO_SELECT.has(tag.tagID) && this.emSelect()) {
      if (tag.tagID === TAG.SELECT || tag.tagID === TAG.INPUT) abertos.popUntilTagNamePopped(TAG.SELECT)
      else if (tag.tagID === TAG.OPTION) abertos.generateImpliedEndTagsWithExclusion(TAG.OPTGROUP)
      else abertos.generateImpliedEndTags()
      if (tag.tagID === TAG.SELECT) return
    }
    super._startTagOutsideForeignContent(tag)
    // The parser's own modes for a `select` would drop all tags but those of options.
    if (this.insertionMode === InsertionMode.IN_SELECT) this.insertionMode = InsertionMode.IN_BODY
    if (this.insertionMode === InsertionMode.IN_SELECT_IN_TABLE) this.insertionMode = modo
  }

  override _endTagOutsideForeignContent(tag: Tag): void {
    if (tag.tagID === TAG.SELECT && this.emSelect()) {
      this.openElements.generateImpliedEndTags()
      this.openElements.popUntilTagNamePopped(TAG.SELECT)
    } else super._endTagOutsideForeignContent(tag)
  }

  override _attachElementToTree(
    no: No,
    tag: Token.LocationWithAttributes | null,
    lugar: ReturnType<Parser<Arvore>['_getInsertionLocation']>,
  ): void {
    if (++this.elementos > MAX_ELEMENTOS) throw new RangeError('the page has too many elements')
    // An element that wasn't closed goes on in new ones, and the parser gives each of them the first one's tag. Only the
    // first one is to have it.
    const propria = tag && tag.startOffset > this.ultimaTag ? tag : null
    this.ultimaTag = propria?.startOffset ?? this.ultimaTag
    const acima =
      this.openElements.depth > MAX_FUNDURA &&
      !lugar.beforeElement &&
      arvore.getParentNode(lugar.parent as No)
    super._attachElementToTree(no, propria, acima ? { parent: acima, beforeElement: null } : lugar)
  }

  /** Texts that a stray tag or a table parts in the file aren't joined, so that each has its own place there. */
  override _insertCharacters({ chars, location }: Token.CharacterToken): void {
    const { parent, beforeElement } = this._getInsertionLocation()
    const irmaos = parent.childNodes
    const antes = irmaos[(beforeElement ? irmaos.lastIndexOf(beforeElement) : irmaos.length) - 1]
    if (antes && arvore.isTextNode(antes) && antes.sourceCodeLocation?.endOffset === location?.startOffset) {
      antes.value += chars
      antes.sourceCodeLocation!.endOffset = location!.endOffset
      return
    }
    const texto = arvore.createTextNode(chars)
    texto.sourceCodeLocation = location
    if (beforeElement) arvore.insertBefore(parent, texto, beforeElement)
    else arvore.appendChild(parent, texto)
  }
}
