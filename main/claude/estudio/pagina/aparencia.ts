// What a page looks like: letters, colours and corners, each by how much of the page it takes.
import { hex, lerCor } from '../../../aplicativo/vistas/pagina/cores'
import { casa, corpo, estilo, LETRAS, numero } from '../../../aplicativo/vistas/pagina/leitura'
import { dentroDe, escrito, paiDe } from './arvore'
import { caixa } from './caixa'

const OPACA = 0.5

/** The most used ones first. */
function maisUsados<T>(usos: Iterable<readonly [T, number]>, quantos: number): T[] {
  const soma = new Map<T, number>()
  for (const [qual, peso] of usos) soma.set(qual, (soma.get(qual) ?? 0) + peso)
  return [...soma]
    .sort((a, b) => b[1] - a[1])
    .slice(0, quantos)
    .map(([qual]) => qual)
}

export const tamanho = (elemento: Element) => Math.round(numero(estilo(elemento).fontSize))

/**
 * Whether the element itself has letters to be seen. Texts for screen readers alone don't count, nor the names by which an
 * icon font draws its pictures.
 */
export const temLetras = (elemento: Element) =>
  LETRAS.test(escrito(elemento)) &&
  caixa(elemento).width > 1 &&
  !/^[^,]*(?:icon|symbol)/i.test(estilo(elemento).fontFamily)

/** Frameworks give the files of a font a name of their own: "__Open_Sans_1a2b3c". */
function fonte(elemento: Element): string {
  const primeira = estilo(elemento).fontFamily.split(',')[0]!.replace(/["']/g, '').trim()
  const [, nome] = /^__(.+?)(?:_Fallback)?_[\da-f]{6}$/.exec(primeira) ?? []
  return nome?.replaceAll('_', ' ') ?? primeira
}

export function letras() {
  const usos = dentroDe(corpo)
    .filter(temLetras)
    .map(elemento => ({
      elemento,
      tinta: escrito(elemento).length * tamanho(elemento) ** 2,
    }))
  const mais = <T>(ler: (elemento: Element) => T, quantos: number) =>
    maisUsados(
      usos.map(({ elemento, tinta }) => [ler(elemento), tinta] as const),
      quantos,
    )
  return {
    escala: mais(tamanho, 10).sort((a, b) => b - a),
    fontes: mais(fonte, 4),
    cores: mais(elemento => hex(lerCor(estilo(elemento).color)), 4),
  }
}

const fundo = (elemento: Element) => lerCor(estilo(elemento).backgroundColor)

/** The colour of a band: that of a layer that fills it, its own, or that of what it is in. */
function corDaFaixa(faixa: Element): string {
  const { width, height } = caixa(faixa)
  const cheia = dentroDe(faixa).findLast(
    elemento =>
      caixa(elemento).width > 0.9 * width &&
      caixa(elemento).height > 0.9 * height &&
      fundo(elemento)[3] > OPACA,
  )
  let atual: Element | null = cheia ?? faixa
  while (atual && fundo(atual)[3] <= OPACA) atual = paiDe(atual)
  return atual ? hex(fundo(atual)) : '#ffffff'
}

export const coresDeFundo = (faixas: readonly Element[]): string[] =>
  maisUsados(
    faixas.map(faixa => [corDaFaixa(faixa), caixa(faixa).height] as const),
    4,
  )

/** How round the corners of a card, a button or a picture are, where they can be seen. */
function raio(elemento: Element): number | undefined {
  const { width, height } = caixa(elemento)
  if (width < 40 || height < 20 || width > 0.9 * innerWidth) return undefined
  const { backgroundImage, borderTopWidth, borderTopLeftRadius } = estilo(elemento)
  const vistos =
    fundo(elemento)[3] > 0 ||
    backgroundImage !== 'none' ||
    numero(borderTopWidth) > 0 ||
    casa(elemento, 'img, video')
  if (!vistos) return undefined
  const dito = numero(borderTopLeftRadius) * (borderTopLeftRadius.endsWith('%') ? width / 100 : 1)
  const cabe = Math.min(dito, width / 2, height / 2)
  // The corners of a portrait or a round button say nothing of the others.
  return cabe === width / 2 ? undefined : Math.round(cabe)
}

export function cantos(): number {
  const raios = dentroDe(corpo).map(raio)
  return (
    maisUsados(
      raios.filter(raio => raio !== undefined).map(raio => [raio, 1] as const),
      1,
    )[0] ?? 0
  )
}
