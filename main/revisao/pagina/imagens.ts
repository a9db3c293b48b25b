import type { Imagem } from '../tipos'
import { estilo, presente, seletor, todos } from './leitura'
import type { Pintura } from './pinturas'
import { TETO_MIDIAS, TETO_TRECHO } from './tetos'

const COM_ALT = '[alt], [aria-label], [aria-labelledby], [role="presentation"], [role="none"]'

/** Where it comes from and what it's called: the middle of a long address tells the least. */
function trecho(endereco: string): string {
  const [caminho = ''] = endereco.split('?')
  if (caminho.length <= TETO_TRECHO) return caminho
  return `${caminho.slice(0, TETO_TRECHO / 2)}…${caminho.slice(1 - TETO_TRECHO / 2)}`
}

function lerImagem(imagem: HTMLImageElement): Imagem {
  const src = imagem.getAttribute('src') ?? ''
  const deFora = /^https?:/.test(imagem.currentSrc) && !imagem.currentSrc.startsWith(location.origin)
  return {
    seletor: seletor(imagem),
    src: trecho(src),
    temAlt: imagem.matches(COM_ALT) || imagem.closest('[aria-hidden="true"]') !== null,
    // One far down the page waits for the scroll, and one from elsewhere for the network: neither is broken.
    carregou: !imagem.complete || imagem.naturalWidth > 0 || !src || (deFora && !navigator.onLine),
  }
}

/** The site's own file was asked for and answered, and yet there's no picture that could be drawn at once. */
function naoAbriu(endereco: string): boolean {
  if (!endereco.startsWith(location.origin) || !performance.getEntriesByName(endereco).length) return false
  const imagem = new Image()
  imagem.src = endereco
  return !imagem.complete
}

/** Backgrounds only count when they're missing: the page shows nothing in their place, not even a broken picture. */
function fundosQueFaltam(pintadas: readonly Pintura[]): Imagem[] {
  const faltam = new Map<string, Imagem>()
  for (const { elemento } of pintadas.filter(({ imagem }) => imagem))
    for (const [, endereco = ''] of estilo(elemento).backgroundImage.matchAll(/url\("([^"]+)"\)/g))
      if (!faltam.has(endereco) && naoAbriu(endereco))
        faltam.set(endereco, {
          seletor: seletor(elemento),
          src: trecho(endereco.slice(location.origin.length)),
          temAlt: true,
          carregou: false,
        })
  return [...faltam.values()]
}

export function imagens(pintadas: readonly Pintura[]): Imagem[] {
  const lidas = todos('img').filter(presente).slice(0, TETO_MIDIAS) as HTMLImageElement[]
  return [...lidas.map(lerImagem), ...fundosQueFaltam(pintadas)]
}
