// Runs in the reviewed page, as one script with all that it imports. The page is the person's site: it's left as it was.
import type { Imagem, MedidasCruas } from '../tipos'
import { caixas } from './caixas'
import { estrutura } from './estrutura'
import { folhas } from './folhas'
import { grades } from './grades'
import { largura } from './largura'
import { presente, seletor, textoProprio, todos } from './leitura'
import { pinturas } from './pinturas'
import { emRepouso } from './repouso'
import { TETO_MIDIAS, TETO_TRECHO } from './tetos'
import { textos } from './textos'

const MAX_URL = 300

const COM_ALT = '[alt], [aria-label], [aria-labelledby], [role="presentation"], [role="none"]'

function lerImagem(imagem: HTMLImageElement): Imagem {
  const src = imagem.getAttribute('src') ?? ''
  const deFora = /^https?:/.test(imagem.currentSrc) && !imagem.currentSrc.startsWith(location.origin)
  return {
    seletor: seletor(imagem),
    src: src.slice(0, TETO_TRECHO),
    temAlt: imagem.matches(COM_ALT) || imagem.closest('[aria-hidden="true"]') !== null,
    // One far down the page waits for the scroll, and one from elsewhere for the network: neither is broken.
    carregou: !imagem.complete || imagem.naturalWidth > 0 || !src || (deFora && !navigator.onLine),
  }
}

/** Only pictures in colour: arrows and check marks are letters like any other. */
function ehEmojiComoIcone(elemento: Element): boolean {
  const texto = textoProprio(elemento)
  return texto.length <= 4 && /\p{Emoji_Presentation}|\p{Emoji}\uFE0F/u.test(texto) && presente(elemento)
}

/** Measures the page at the window's present size. */
export default function medir(): MedidasCruas {
  return emRepouso(() => {
    const { css, autoAjustadas } = folhas()
    const { pintadas, profundidade, aparencia } = pinturas()
    const imagens = todos('img').filter(presente).slice(0, TETO_MIDIAS) as HTMLImageElement[]
    return {
      url: location.href.slice(0, MAX_URL),
      ...largura(),
      estrutura: estrutura(),
      grades: grades(autoAjustadas),
      caixas: caixas(pintadas),
      imagens: imagens.map(lerImagem),
      textos: textos(pintadas),
      css: { ...css, ...aparencia },
      emojisComoIcone: todos('span, i, div, li, button, a').filter(ehEmojiComoIcone).length,
      profundidade,
    }
  })
}
