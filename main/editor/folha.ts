// The sheet with the looks that the person gives to single elements: one rule for each, found by the element's mark.
import type { EnderecoDoNo, NoComEstilo } from '../../shared/registros/editor'
import type { Resultado } from '../../shared/registros/resultado'
import { type Retrato, recusa } from './arquivo'
import { lerNo } from './nos'

/** Null where the page has no such element. */
export async function noDaPagina(
  _realRoot: string,
  html: string,
  onde: EnderecoDoNo,
): Promise<NoComEstilo | null> {
  const no = lerNo(html, onde)
  return no && { no, estilo: {} }
}

/** To be called as a step of the site's queue. */
export const estiloNoArquivo = async (
  _realRoot: string,
  _retrato: Retrato,
  _onde: EnderecoDoNo,
  _props: Record<string, string>,
): Promise<Resultado> => recusa('ainda não')
