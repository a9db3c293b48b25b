import { semNomes } from '../../../../shared/semNomes'
import { hex, lerCor } from '../../../aplicativo/vistas/pagina/cores'
import {
  areaDe,
  areaDoConteudo,
  casa,
  estilo,
  filhos,
  numero,
  pseudos,
  seletor,
  texto,
  textoProprio,
  todos,
} from '../../../aplicativo/vistas/pagina/leitura'
import { TETO_SECOES } from '../tetos'
import type { Caixa } from '../tipos'
import { MIDIAS, type Pintura } from './pinturas'

const MENOR_AREA = 20_000
/** How many elements in a box are looked at. */
const DESCENDENTES = 60

const CONTROLES = 'audio, label, button, textarea, input, select, option, optgroup, progress, meter, output'
/** These say something by themselves, however short. */
const DIZERES = 'h1, h2, h3, h4, h5, h6, blockquote, a'
const FAIXAS = 'section, header, footer'
/** A promise or what a customer said, and not the caption of a picture; three dots still wait for one. */
const FRASE = /[“"«]|\s.*[^.][.!?](?:\s|$)/

/**
 * What a person would come to this block for. The picture may also be a background, a letter that the style sheet
 * writes, or the work of an element that draws itself, which has a dash in its name.
 */
const temSujeito = (elemento: Element) =>
  casa(elemento, `${CONTROLES}, ${MIDIAS}, [role="img"]`) ||
  (casa(elemento, DIZERES) && texto(elemento) !== '') ||
  semNomes(elemento).localName.includes('-') ||
  estilo(elemento).backgroundImage !== 'none' ||
  pseudos(elemento).some(
    ({ content, backgroundImage }) => backgroundImage !== 'none' || !/^(["'])\s*\1$/.test(content),
  )

function lerCaixa({ elemento, area, fundo, imagem, borda }: Pintura): Caixa | undefined {
  const tamanho = area.width * area.height
  if (tamanho < MENOR_AREA || !(fundo[3] > 0.05 || imagem || borda)) return undefined
  if (casa(elemento, `${CONTROLES}, ${MIDIAS}, td, th, svg *`)) return undefined
  const escrito = texto(elemento)
  const caracteres = escrito.length
  // A veil over a photo, a shape behind a title or a glow of colour holds nothing on purpose.
  const { position, filter } = estilo(elemento)
  if (caracteres === 0 && (/absolute|fixed/.test(position) || filter.includes('blur'))) return undefined
  const diretos = filhos(elemento)
  const areas = diretos.map(areaDe)
  if (areas.some(({ width, height }) => width * height > tamanho / 2)) return undefined

  const dentro = todos('*', elemento).slice(0, DESCENDENTES)
  const letras = [elemento, ...dentro].filter(textoProprio).map(um => numero(estilo(um).fontSize))
  const { paddingTop, paddingBottom } = estilo(elemento)
  const desenho = caracteres === 0 && dentro.some(um => lerCor(estilo(um).backgroundColor)[3] > 0.05)
  return {
    seletor: seletor(elemento),
    largura: Math.round(area.width),
    altura: Math.round(area.height),
    fundo: fundo[3] > 0.05 ? hex(fundo) : '',
    filhosVisiveis: Math.max(diretos.length, letras.length),
    caracteres,
    temSujeito:
      desenho ||
      (casa(elemento, FAIXAS) && caracteres > 0) ||
      FRASE.test(escrito) ||
      [elemento, ...dentro].some(temSujeito),
    maiorTexto: Math.round(Math.max(0, ...letras)),
    alturaOcupada: caracteres
      ? Math.round(areaDoConteudo(elemento).height + numero(paddingTop) + numero(paddingBottom))
      : 0,
  }
}

/**
 * Painted blocks that hold no larger block: where a picture is missing, the hole is one of these. Those that could be
 * one come first, so that none is cut for a card further up.
 */
export function caixas(pintadas: readonly Pintura[]): Caixa[] {
  const achadas = pintadas.map(lerCaixa).filter(caixa => caixa !== undefined)
  return achadas.sort((a, b) => Number(a.temSujeito) - Number(b.temSujeito)).slice(0, TETO_SECOES)
}
