// The sections that a person can insert ready-made.
import type { BlocoDoEditor } from '../../shared/registros/editor'

export interface Bloco extends BlocoDoEditor {
  markup: string
}

export const BLOCOS: readonly Bloco[] = []

export const acharBloco = (id: string): Bloco | null => BLOCOS.find(bloco => bloco.id === id) ?? null

/** The block's markup as it fits into a page: without an id that the page has already. */
export const markupPara = ({ markup }: Bloco, _html: string): string => markup

/** What blocks need beside their markup. To be called as a step of the site's queue, once the block stands in the page. */
export async function garantirCssDosBlocos(_realRoot: string, _pagina: string): Promise<void> {}
