// What the person types in the site itself, on its way into the page's file. The page stays as it is while they type, and so
// the agent or the editor's column may have changed its file by then, even that very text.
import { reencontrar } from '../../../shared/reencontrar'
import type { EnderecoDoNo } from '../../../shared/registros/editor'
import type { Resultado } from '../../../shared/registros/resultado'
import { editarPagina, MUDOU, type Retrato, retratar } from './arquivoDaPagina'
import { arvoreDaPagina, digitarNo, editarTextoNo, lerNo } from './nos'
import { trocarTexto } from './secoes'

/** What was typed last holds, wherever its element stands by now. `antes` is what the person saw there. */
export async function gravarDigitado(
  realRoot: string,
  retrato: Retrato,
  onde: EnderecoDoNo,
  novo: string,
  antes: string,
): Promise<Resultado> {
  // What stands in a section itself, or beside all of them, belongs to no element that has an address.
  if (!onde.caminho.length) return editarPagina(realRoot, retrato, html => trocarTexto(html, antes, novo))
  const feito = await editarPagina(realRoot, retrato, html => digitarNo(html, onde, novo, antes))
  const agora = feito.ok ? null : await retratar(realRoot, retrato.pagina)
  if (feito.ok || !agora?.ok) return feito

  const la = reencontrar(onde, arvoreDaPagina(retrato.html), arvoreDaPagina(agora.retrato.html))
  if (!la) return feito
  /** Nothing but this text stood in the element, and somebody has written another one. */
  const mudou = feito.motivo === MUDOU && lerNo(retrato.html, onde)?.temFilhos === false
  const denovo = await editarPagina(realRoot, agora.retrato, html => {
    const mesmo = digitarNo(html, la, novo, antes)
    return mesmo.ok || !mudou ? mesmo : editarTextoNo(html, la, novo)
  })
  return denovo.ok ? denovo : feito
}
