// Filters and shadows, as CSS writes them and as the style fields show them.
import { lerMedida } from '../../base/controles/numeros'

/** The shortest way of writing it, without what computers add to sums of fractions. */
const curto = (numero: number) => String(Number(numero.toFixed(4)))

interface Filtro {
  funcao: string
  rotulo: string
  unidade: string
  min: number
  max: number
  passo: number
  /** The value that changes nothing. */
  padrao: number
}

export const FILTROS: readonly Filtro[] = [
  { funcao: 'blur', rotulo: 'desfoque', unidade: 'px', min: 0, max: 20, passo: 0.5, padrao: 0 },
  { funcao: 'brightness', rotulo: 'brilho', unidade: '%', min: 0, max: 200, passo: 1, padrao: 100 },
  { funcao: 'contrast', rotulo: 'contraste', unidade: '%', min: 0, max: 200, passo: 1, padrao: 100 },
  { funcao: 'saturate', rotulo: 'saturação', unidade: '%', min: 0, max: 200, passo: 1, padrao: 100 },
  { funcao: 'hue-rotate', rotulo: 'matiz', unidade: 'deg', min: 0, max: 360, passo: 1, padrao: 0 },
]

const chamada = (funcao: string) => new RegExp(`(?<![\\w-])${funcao}\\(\\s*([^()]*)\\)`, 'i')

export function lerFiltro(valor: string, { funcao, unidade, padrao }: Filtro): number {
  const medido = lerMedida(chamada(funcao).exec(valor)?.[1] ?? '')
  if (!medido) return padrao
  // "brightness(1.2)" and "brightness(120%)" are the same.
  return unidade === '%' && !medido.unidade ? Number(curto(medido.numero * 100)) : medido.numero
}

/** Functions that have no field here stay as they are. */
export function montarFiltro(valor: string, mudado: Filtro, numero: number): string {
  const escritos = FILTROS.map(filtro => {
    const seu = filtro === mudado ? numero : lerFiltro(valor, filtro)
    return seu === filtro.padrao ? '' : `${filtro.funcao}(${curto(seu)}${filtro.unidade})`
  })
  const outros = FILTROS.reduce((resto, { funcao }) => resto.replace(chamada(funcao), ''), valor)
  return [
    ...escritos,
    ...outros
      .replace(/^none$/i, '')
      .trim()
      .split(/\s+/),
  ]
    .filter(Boolean)
    .join(' ')
}

export interface Sombra {
  x: number
  y: number
  desfoque: number
  cor: string
}

const SOMBRA_VAZIA: Sombra = { x: 0, y: 0, desfoque: 0, cor: '' }

/** Three lengths and a colour, which may have brackets, and brackets in these. */
const SOMBRA =
  /^(-?\d+)(?:px)?\s+(-?\d+)(?:px)?\s+(\d+)(?:px)?(?:\s+((?!inset)[#a-z][\w-]*(?:\((?:[^()]|\([^()]*\))*\))?))?$/i

/** What is written in another way, as several shadows or one with a spread, reads as none. */
export function lerSombra(valor: string): Sombra {
  const [, x, y, desfoque, cor = ''] = SOMBRA.exec(valor.trim()) ?? []
  return x === undefined ? SOMBRA_VAZIA : { x: Number(x), y: Number(y), desfoque: Number(desfoque), cor }
}

export function montarSombra({ x, y, desfoque, cor }: Sombra): string {
  if (!x && !y && !desfoque && !cor) return ''
  return `${x}px ${y}px ${desfoque}px ${cor || 'rgba(0,0,0,.25)'}`
}
