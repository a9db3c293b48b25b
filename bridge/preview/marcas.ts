// The marks that lie over the site while the person points at something. They stand beside the body, so they never count
// as part of the page, and look the same on any site.
import { semNomes } from '../../shared/semNomes'
import { documento } from './dom'

export const MARCA = '#af609a'
const ROTULO = '#7e4271'
export const ALTURA_DO_ROTULO = 20
export const TAMANHO_DA_ALCA = 26
/** Above everything else; the handle lies over the other marks. */
const TOPO = 2 ** 31 - 1

export const IDS = {
  realce: '__mivo_inspector_realce__',
  caixa: '__mivo_edicao_caixa__',
  rotulo: '__mivo_edicao_rotulo__',
  alvo: '__mivo_edicao_alvo__',
  alca: '__mivo_edicao_alca__',
} as const

export const ehMarca = (elemento: Element): boolean =>
  (Object.values(IDS) as string[]).includes(semNomes(elemento).id)

/** What lies at a point of the site, from the top. */
export const pilhaEm = ({ clientX, clientY }: Pick<MouseEvent, 'clientX' | 'clientY'>): Element[] =>
  documento.elementsFromPoint(clientX, clientY).filter(elemento => !ehMarca(elemento))

/** A style sheet that is there while it is needed, without an element of its own in the site. */
export function folha(css: string): (ligada: boolean) => void {
  let estilo: CSSStyleSheet | undefined
  return ligada => {
    const outras = [...documento.adoptedStyleSheets].filter(outra => outra !== estilo)
    if (ligada && !estilo) {
      estilo = new CSSStyleSheet()
      estilo.replaceSync(css)
    }
    documento.adoptedStyleSheets = ligada && estilo ? [...outras, estilo] : outras
  }
}

const vestir = folha(`
  ${Object.values(IDS).map(id => `#${id}`)} {
    all: initial;
    display: block;
    box-sizing: border-box;
    position: fixed;
    z-index: ${TOPO - 1};
    pointer-events: none;
    user-select: none;
    color: #fff;
    font: 600 11px / ${ALTURA_DO_ROTULO}px system-ui, sans-serif;
    white-space: nowrap;
  }
  /* So that they are seen on a site of their own colour as well. */
  #${IDS.realce}, #${IDS.caixa}, #${IDS.alvo}, #${IDS.alca} {
    box-shadow: 0 0 0 1px rgb(255 255 255 / .6);
  }
  #${IDS.realce}, #${IDS.caixa} {
    border: 2px solid ${MARCA};
  }
  /* Whoever chooses a colour in the column has the pointer there, and sees the colour as it is. */
  :hover > #${IDS.realce}, :hover > #${IDS.caixa} {
    background: color-mix(in srgb, ${MARCA} 12%, transparent);
  }
  #${IDS.realce} {
    z-index: ${TOPO};
  }
  #${IDS.rotulo} {
    padding: 0 6px;
    background: ${ROTULO};
  }
  #${IDS.alvo} {
    height: 3px;
    background: ${MARCA};
  }
  #${IDS.alca} {
    z-index: ${TOPO};
    width: ${TAMANHO_DA_ALCA}px;
    height: ${TAMANHO_DA_ALCA}px;
    border-radius: 6px;
    /* Six dots, which each machine's fonts would draw in another way and place. */
    padding: 5px 8px 6px;
    background: radial-gradient(circle, #fff 1.2px, transparent 1.8px) 0 0 / 5px 5px content-box, ${ROTULO};
    font-size: 0;
    pointer-events: auto;
    cursor: grab !important;
  }
`)

type Retangulo = Partial<Record<'left' | 'top' | 'width' | 'height', number>>

export function retanguloDe(elemento: Element) {
  const { left, top, width, height } = semNomes(elemento).getBoundingClientRect()
  return { left, top, width, height }
}

export function marca(id: string, dica = '') {
  let div: HTMLElement | undefined
  return {
    por(retangulo: Retangulo, texto = ''): void {
      if (!div) {
        div = documento.createElement('div')
        Object.assign(div, { id, title: dica, ariaHidden: 'true' })
      }
      for (const [lado, px] of Object.entries(retangulo)) div.style.setProperty(lado, `${px}px`)
      if (div.textContent !== texto) div.textContent = texto
      if (div.isConnected) return
      vestir(true)
      documento.documentElement.append(div)
    },
    tirar: () => div?.remove(),
  }
}
