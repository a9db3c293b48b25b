import type { Imagem, MedidasCruas } from '../tipos'
import type * as Partes from './index'

interface Tetos {
  secoes: number
  midias: number
  textos: number
  paleta: number
  trecho: number
  culpados: number
  alvos: number
}

/**
 * Measures the page at the window's size, and leaves it as it was. It travels as text, so the other functions of this
 * folder come as `partes`.
 */
export function medir(partes: typeof Partes, tetos: Tetos): MedidasCruas {
  const ler = partes.leitura()
  const cores = partes.cores()

  const imagens = (): Imagem[] =>
    (ler.todos('img') as HTMLImageElement[])
      .filter(ler.presente)
      .slice(0, tetos.midias)
      .map(imagem => {
        const src = ler.atributo(imagem, 'src') ?? ''
        const deFora = /^https?:/.test(imagem.currentSrc) && !imagem.currentSrc.startsWith(location.origin)
        return {
          seletor: ler.seletor(imagem),
          src: src.slice(0, tetos.trecho),
          temAlt:
            ler.atributo(imagem, 'alt') !== null ||
            ler.casa(imagem, '[aria-label], [aria-labelledby], [role="presentation"], [role="none"]') ||
            ler.dentroDe(imagem, '[aria-hidden="true"]'),
          // One far down the page waits for the scroll, and one from elsewhere for the network: neither is broken.
          carregou: !imagem.complete || imagem.naturalWidth > 0 || !src || (deFora && !navigator.onLine),
        }
      })

  /** Only pictures in colour: arrows and check marks are letters like any other. */
  const emojisComoIcone = () =>
    ler.todos('span, i, div, li, button, a').filter(elemento => {
      const texto = ler.textoProprio(elemento)
      return (
        texto.length > 0 &&
        texto.length <= 4 &&
        /\p{Emoji_Presentation}|\p{Emoji}\uFE0F/u.test(texto) &&
        ler.presente(elemento)
      )
    }).length

  return partes.emRepouso(() => {
    const { css, autoAjustadas } = partes.folhas(ler, tetos.midias)
    const { pintadas, profundidade, ...usados } = partes.pinturas(ler, cores)
    return {
      url: location.href.slice(0, 300),
      ...partes.largura(ler, tetos),
      estrutura: partes.estrutura(ler),
      grades: partes.grades(ler, cores, autoAjustadas, tetos.secoes),
      caixas: partes.caixas(ler, cores, pintadas, tetos.secoes),
      imagens: imagens(),
      textos: partes.textos(ler, cores, pintadas, tetos.textos),
      css: {
        ...css,
        ...usados,
        cores: usados.cores.slice(0, tetos.paleta),
        fontes: usados.fontes.slice(0, 8),
      },
      emojisComoIcone: emojisComoIcone(),
      profundidade,
    }
  })
}
