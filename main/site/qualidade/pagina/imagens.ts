import { estilo, presente, seletor, todos } from '../../../aplicativo/vistas/pagina/leitura'
import { TETO_MIDIAS, TETO_TRECHO } from '../tetos'
import type { Imagem } from '../tipos'
import type { Pintura } from './pinturas'

const COM_ALT = '[alt], [aria-label], [aria-labelledby], [role="presentation"], [role="none"]'

/** Where a picture comes from and what it's called: the middle of a long address tells the least. */
function trecho(endereco: string): string {
  const [caminho = ''] = endereco.split('?')
  if (caminho.length <= TETO_TRECHO) return caminho
  return `${caminho.slice(0, TETO_TRECHO / 2)}…${caminho.slice(1 - TETO_TRECHO / 2)}`
}

/** Nothing can be said of what comes from elsewhere: the review doesn't fetch it. */
const deFora = (endereco: string) => /^https?:/.test(endereco) && !endereco.startsWith(`${location.origin}/`)

function lerImagem(imagem: HTMLImageElement): Imagem {
  const src = imagem.getAttribute('src') ?? ''
  return {
    seletor: seletor(imagem),
    src: trecho(src),
    temAlt: imagem.matches(COM_ALT) || imagem.closest('[aria-hidden="true"]') !== null,
    // A picture far down the page waits for the scroll: it isn't broken.
    carregou: !imagem.complete || imagem.naturalWidth > 0 || !src || deFora(imagem.currentSrc),
  }
}

/** A background that the page has is at hand at once; one that was answered with something else isn't. */
function abriu(endereco: string): boolean {
  if (deFora(endereco) || !performance.getEntriesByName(endereco).length) return true
  const imagem = new Image()
  imagem.src = endereco
  return imagem.complete
}

function fundos(pintadas: readonly Pintura[]): Imagem[] {
  const lidos = new Map<string, Imagem>()
  for (const { elemento } of pintadas.filter(({ imagem }) => imagem))
    for (const [, endereco = ''] of estilo(elemento).backgroundImage.matchAll(/url\("(http[^"]+)"\)/g)) {
      if (lidos.has(endereco) || lidos.size === TETO_MIDIAS) continue
      const src = trecho(endereco.replace(location.origin, ''))
      lidos.set(endereco, { seletor: seletor(elemento), src, temAlt: true, carregou: abriu(endereco) })
    }
  return [...lidos.values()]
}

/** The page's pictures, in its text and behind it. */
export function imagens(pintadas: readonly Pintura[]): Imagem[] {
  const lidas = todos('img').filter(presente).slice(0, TETO_MIDIAS) as HTMLImageElement[]
  return [...lidas.map(lerImagem), ...fundos(pintadas)]
}
