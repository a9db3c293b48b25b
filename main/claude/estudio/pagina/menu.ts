import { semNomes } from '../../../../shared/semNomes'
import { casa, corpo, LETRAS, texto, visivel } from '../../../aplicativo/vistas/pagina/leitura'
import { dentroDe } from './arvore'
import { caixa } from './caixa'

/** How far down the links of a menu may be that is called nothing. */
const TOPO = 120

const linksEm = (elemento: Element) =>
  dentroDe(elemento).filter(
    link => semNomes(link).localName === 'a' && LETRAS.test(texto(link)) && visivel(link),
  )

/** The links of the first menu that can be seen: the one for phones often comes before it. */
export function linksDoMenu(): Element[] {
  const menus = ['nav, [role="navigation"]', 'header'].flatMap(seletor =>
    dentroDe(corpo).filter(elemento => casa(elemento, seletor)),
  )
  return (
    menus.map(linksEm).find(({ length }) => length > 1) ??
    linksEm(corpo).filter(link => caixa(link).bottom < TOPO)
  )
}
