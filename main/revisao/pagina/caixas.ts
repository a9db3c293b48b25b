import type { Caixa } from '../tipos'
import { hex, lerCor } from './cores'
import {
  areaDoConteudo,
  estilo,
  filhos,
  numero,
  pseudos,
  seletor,
  texto,
  textoProprio,
  todos,
} from './leitura'
import type { Pintura } from './pinturas'
import { TETO_SECOES } from './tetos'

const MENOR_AREA = 20_000
/** How many elements in a box are looked at. */
const DESCENDENTES = 60

const CONTROLES = 'label, button, textarea, input, select, option, optgroup, progress, meter, output'
const MIDIAS = 'img, picture, svg, video, audio, canvas, iframe, object, embed'
/** These say something by themselves, however short. */
const DIZERES = 'h1, h2, h3, h4, h5, h6, blockquote, a'
const FAIXAS = 'section, header, footer'

/**
 * What a person would come to this block for. The picture may also be a background, a letter that the style sheet
 * writes, or the work of an element that draws itself, which has a dash in its name.
 */
const temSujeito = (elemento: Element) =>
  elemento.matches(`${CONTROLES}, ${MIDIAS}, [role="img"]`) ||
  (elemento.matches(DIZERES) && texto(elemento) !== '') ||
  elemento.localName.includes('-') ||
  estilo(elemento).backgroundImage !== 'none' ||
  pseudos(elemento).some(
    ({ content, backgroundImage }) => backgroundImage !== 'none' || !/^(["'])\s*\1$/.test(content),
  )

function alturaDasPalavras(elemento: Element): number {
  const { paddingTop, paddingBottom } = estilo(elemento)
  return areaDoConteudo(elemento).height + numero(paddingTop) + numero(paddingBottom)
}

/** Cards of a row are as high as the fullest of them. */
function naMesmaLinha(elemento: Element, { top, height }: DOMRect): Element[] {
  const irmaos = elemento.parentElement ? filhos(elemento.parentElement) : []
  return irmaos.filter(irmao => {
    const area = irmao.getBoundingClientRect()
    return area.top === top && area.height === height && seletor(irmao) === seletor(elemento)
  })
}

/** Painted blocks that hold no larger block: where a picture is missing, the hole is one of these. */
export function caixas(pintadas: readonly Pintura[]): Caixa[] {
  const achadas: Caixa[] = []
  for (const { elemento, area, fundo, imagem, borda } of pintadas) {
    if (achadas.length === TETO_SECOES) break
    const tamanho = area.width * area.height
    if (tamanho < MENOR_AREA || !(fundo[3] > 0.05 || imagem || borda)) continue
    if (elemento.matches(`${CONTROLES}, ${MIDIAS}, td, th, svg *`)) continue
    const caracteres = texto(elemento).length
    // A veil over a photo or a shape behind a title holds nothing on purpose.
    if (caracteres === 0 && /absolute|fixed/.test(estilo(elemento).position)) continue
    const diretos = filhos(elemento)
    const areas = diretos.map(filho => filho.getBoundingClientRect())
    if (areas.some(({ width, height }) => width * height > tamanho / 2)) continue

    const todosDentro = [elemento, ...todos('*', elemento).slice(0, DESCENDENTES)]
    const letras = todosDentro.filter(textoProprio).map(dentro => numero(estilo(dentro).fontSize))
    const desenho =
      caracteres === 0 &&
      todosDentro.slice(1).some(dentro => lerCor(estilo(dentro).backgroundColor)[3] > 0.05)
    achadas.push({
      seletor: seletor(elemento),
      largura: Math.round(area.width),
      altura: Math.round(area.height),
      fundo: fundo[3] > 0.05 ? hex(fundo) : '',
      filhosVisiveis: Math.max(diretos.length, letras.length),
      caracteres,
      temSujeito: desenho || (elemento.matches(FAIXAS) && caracteres > 0) || todosDentro.some(temSujeito),
      maiorTexto: Math.round(Math.max(0, ...letras)),
      alturaOcupada: caracteres
        ? Math.round(Math.max(...naMesmaLinha(elemento, area).map(alturaDasPalavras)))
        : 0,
    })
  }
  return achadas
}
