import type { Contorno } from '../../shared/registros/editor'
import type { ElementoDaPagina } from './leitura'

const MAX_TEXTO = 60

/** What the preview's script gets of the page's file, to know its elements again on the screen. */
export const contornoDe = ({ localName, atributos, textos, children }: ElementoDaPagina): Contorno => ({
  localName,
  id: atributos.id ?? '',
  classes: atributos.class?.split(/\s+/).filter(Boolean) ?? [],
  texto: textos
    .map(({ texto }) => texto)
    .join('')
    .replace(/\s+/g, ' ')
    .trim()
    .slice(0, MAX_TEXTO),
  children: children.map(contornoDe),
})
