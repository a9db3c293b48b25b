// What lies over a page and isn't of it: consent banners, loaders, offers, chats. Like menus, they keep their place in the
// window when the page scrolls. On some pages everything does.
import { semNomes } from '../../../../shared/semNomes'
import { areaDe, corpo, documento, estilo, filhos, texto, textoProprio, visivel } from './leitura'
import type { Palavra } from './palavras'

/** The outermost elements that keep their place in the window. Some services bring their banner as a web component. */
function fixos(dentroDe: Element): Element[] {
  return [...filhos(dentroDe), ...(semNomes(dentroDe).shadowRoot?.children ?? [])].flatMap(elemento => {
    const { display, position } = estilo(elemento)
    if (display === 'none') return []
    return position === 'fixed' ? [elemento] : fixos(elemento)
  })
}

/** Menus and columns begin at the top. */
const ehMenu = ({ top, width, height }: DOMRect) =>
  top < 0.1 * innerHeight && width * height < 0.4 * innerWidth * innerHeight

/** Low things at the lower edge of the window or beside it. */
function estaNaBorda({ top, left, right, bottom, height }: DOMRect): boolean {
  const encosta = left < 0.05 * innerWidth || right > 0.95 * innerWidth || bottom > 0.95 * innerHeight
  return encosta && top > 0.4 * innerHeight && height < 0.25 * innerHeight
}

const ASSUNTO = /cookie|gdpr|lgpd|rgpd/i
const RESPOSTA = /accept|agree|allow|got it|aceit|concord|permit|entendi|acept|akzept|reject|recus/i

/** A bakery has cookies in its menu too, but doesn't ask for an answer there. */
const pedeConsentimento = (dito: string) => ASSUNTO.test(dito) && RESPOSTA.test(dito)

function pinta(elemento: Element): boolean {
  if (semNomes(elemento).localName === 'iframe' || textoProprio(elemento)) return true
  const { backgroundColor, backgroundImage } = estilo(elemento)
  return backgroundImage !== 'none' || !/^rgba\(.* 0\)$/.test(backgroundColor)
}

/** The elements that are painted over a word, and aren't around it. */
function porCimaDe({ elemento, x, y }: Palavra): Element[] {
  const camadas = documento.elementsFromPoint(x, y)
  const dele = camadas.findIndex(
    camada => semNomes(camada).contains(elemento) || semNomes(elemento).contains(camada),
  )
  return camadas.slice(0, Math.max(dele, 0)).filter(pinta)
}

export function penduricalhos(palavras: readonly Palavra[]): Element[] {
  const cobrem = palavras.flatMap(porCimaDe)
  return fixos(corpo)
    .filter(visivel)
    .filter(fixo => {
      const caixa = areaDe(fixo)
      const dentro = palavras.filter(({ elemento }) => semNomes(fixo).contains(elemento)).length
      // An element that has most of the window's words in it is the page itself.
      if (dentro <= palavras.length / 2 && pedeConsentimento(texto(fixo))) return true
      return !ehMenu(caixa) && (estaNaBorda(caixa) || cobrem.some(camada => semNomes(fixo).contains(camada)))
    })
}
