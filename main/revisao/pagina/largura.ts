import type { Alvo, Largura } from '../tipos'
import type { Leitura } from './leitura'

/** What changes with the window's width: whether the page fits, and what a finger can hit. */
export function largura(
  {
    todos,
    presente,
    visivel,
    estilo,
    retangulo,
    areaDoConteudo,
    pai,
    textoProprio,
    pseudos,
    numero,
    seletor,
    raiz,
    corpo,
    rolaDeLado,
    dentroDe,
  }: Leitura,
  tetos: { culpados: number; alvos: number },
): Largura {
  const ALVOS = 'a[href], button, input, select, textarea, [role="button"]'
  const CONFORTAVEL = 44
  const janela = innerWidth

  const scrollWidth = rolaDeLado ? raiz.scrollWidth : Math.min(raiz.scrollWidth, janela)

  const cortado = (elemento: Element) => {
    for (let acima = pai(elemento); acima && acima !== corpo; acima = pai(acima))
      if (estilo(acima).overflowX !== 'visible') return true
    return false
  }

  /** Those that can't fit; when there are none, those that stand too far to the side. */
  const culpados = () => {
    const paraFora = todos('*').filter(
      elemento => retangulo(elemento).right > janela + 1 && presente(elemento) && !cortado(elemento),
    )
    const largos = paraFora.filter(elemento => retangulo(elemento).width > janela + 1)
    return (largos.length ? largos : paraFora)
      .slice(0, tetos.culpados)
      .map(elemento => `${seletor(elemento)} ${Math.round(retangulo(elemento).width)}px`)
  }

  /** A label, a picture inside, or a layer in ::before or ::after make a small control easier to hit. */
  const tamanho = (elemento: Element) => {
    const rotulos = elemento instanceof HTMLInputElement ? [...(elemento.labels ?? [])] : []
    const medidas = [
      ...[elemento, ...rotulos].map(retangulo),
      areaDoConteudo(elemento),
      ...pseudos(elemento)
        .filter(({ position }) => position === 'absolute')
        .map(({ width, height }) => ({ width: numero(width), height: numero(height) })),
    ]
    return {
      largura: Math.round(Math.max(...medidas.map(({ width }) => width))),
      altura: Math.round(Math.max(...medidas.map(({ height }) => height))),
    }
  }

  /** Set in a line of words, a link is as high as the line. */
  const noMeioDoTexto = (elemento: Element) => {
    for (let atual: Element | null = elemento; atual && estilo(atual).display === 'inline'; ) {
      atual = pai(atual)
      if (atual && /[\p{L}\p{N}]/u.test(textoProprio(atual))) return true
    }
    return false
  }

  const alvos: Alvo[] = []
  for (const elemento of todos(ALVOS)) {
    if (alvos.length === tetos.alvos) break
    if (!visivel(elemento) || dentroDe(elemento, '[aria-hidden="true"]')) continue
    const { width, height, right, bottom } = retangulo(elemento)
    if (width <= 1 || height <= 1 || right <= 0 || bottom + scrollY <= 0) continue
    const medida = tamanho(elemento)
    if (medida.altura >= CONFORTAVEL) continue
    alvos.push({ seletor: seletor(elemento), ...medida, noMeioDoTexto: noMeioDoTexto(elemento) })
  }
  return { larguraJanela: janela, scrollWidth, vazamentos: scrollWidth > janela ? culpados() : [], alvos }
}
