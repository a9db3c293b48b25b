import type { Contorno } from '../../../shared/registros/editor'
import { comecoDoTexto, filhosDe } from '../../../shared/secoes'
import type { ElementoDaPagina } from './leitura'

/**
 * What the preview's script gets of the page's file, to know its elements again on the screen. `shared/secoes.ts` tells
 * which of them count.
 */
export const contornoDe = (elemento: ElementoDaPagina): Contorno => ({
  localName: elemento.localName,
  id: elemento.atributos.id ?? '',
  classes: [...elemento.classes],
  texto: comecoDoTexto(
    elemento.textos.map(({ texto }) => texto),
    elemento.atributos.src,
  ),
  children: filhosDe(elemento).map(contornoDe),
})
