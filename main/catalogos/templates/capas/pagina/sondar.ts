// Tells what kind of page it is: the template itself, a shop's page with the template in a frame, or no page
// at all.
import { corpo, documento } from '../../../../aplicativo/vistas/pagina/leitura'
import type { Sonda } from '../serveDeCapa'

/** A frame that fills less of the window is a part of the page, such as a map. */
const PARTE_DA_JANELA = 0.35

const emUmaLinha = (texto: string, maximo: number) => texto.replace(/\s+/g, ' ').trim().slice(0, maximo)

/** Loads a frame that would wait for the visitor to scroll to it. */
function acordar(moldura: HTMLIFrameElement): void {
  moldura.loading = 'eager'
  const guardado = moldura.dataset.src ?? moldura.dataset.lazySrc
  if (guardado && !moldura.getAttribute('src')) moldura.src = guardado
}

export default function sondar(): Sonda {
  const grandes = [...documento.querySelectorAll('iframe')]
    .map(moldura => ({ moldura, caixa: moldura.getBoundingClientRect() }))
    .filter(({ caixa }) => caixa.width * caixa.height > PARTE_DA_JANELA * innerWidth * innerHeight)
    .sort((a, b) => b.caixa.width * b.caixa.height - a.caixa.width * a.caixa.height)
  const maior = grandes[0]
  const dentro = maior?.moldura.getAttribute('src') ? maior.moldura.src : ''
  if (maior && !dentro) acordar(maior.moldura)
  return {
    titulo: emUmaLinha(documento.title, 120),
    // biome-ignore lint/performance/useDomNodeTextContent: only what can be seen
    texto: emUmaLinha(corpo.innerText, 200),
    moldura: maior !== undefined,
    dentro,
    topo: Math.round((maior?.caixa.top ?? 0) + scrollY),
    leiame: documento.querySelector('body > .markdown-body') !== null,
  }
}
