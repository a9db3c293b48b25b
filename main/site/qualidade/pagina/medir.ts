// Runs in the reviewed page, as one script with all that it imports. The page is the person's site: it's left as it was.

import { presente, textoProprio, todos } from '../../../aplicativo/vistas/pagina/leitura'
import type { MedidasCruas } from '../tipos'
import { caixas } from './caixas'
import { estrutura } from './estrutura'
import { folhas } from './folhas'
import { grades } from './grades'
import { imagens } from './imagens'
import { largura } from './largura'
import { pinturas } from './pinturas'
import { emRepouso } from './repouso'
import { textos } from './textos'

const MAX_URL = 300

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
    return {
      url: location.href.slice(0, MAX_URL),
      ...largura(),
      estrutura: estrutura(),
      grades: grades(autoAjustadas),
      caixas: caixas(pintadas),
      imagens: imagens(pintadas),
      textos: textos(pintadas),
      css: { ...css, ...aparencia },
      emojisComoIcone: todos('span, i, div, li, button, a').filter(ehEmojiComoIcone).length,
      profundidade,
    }
  })
}
