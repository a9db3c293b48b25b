// Who made a template, and what its site looks like. Finding out may take seconds, since the site is opened and photographed: it is
// asked only of what the person sees, of a few at a time, and once as long as the page lives.
import type { AutorDoTemplate, TemplateDeSite } from '../../../shared/registros/templates'
import { Observavel } from '../../base/observavel'

const AO_MESMO_TEMPO = 10

const cartoes = new Map<string, Observavel<AutorDoTemplate | null>>()
/**
 * The places on the screen that wait for a card, in the order in which they came into sight. A template may
 * have two.
 */
const esperando = new Set<{ readonly id: string }>()
const aCaminho = new Set<string>()

/** A template's card; null until it's known. */
export function cartaoDe(id: string): Observavel<AutorDoTemplate | null> {
  const cartao = cartoes.get(id) ?? new Observavel<AutorDoTemplate | null>(null)
  cartoes.set(id, cartao)
  return cartao
}

/**
 * What a template is called. The hand-picked ones have a name from us; of the others, their own site knows it
 * best.
 */
export const nomeDe = ({ id, nome, curado }: TemplateDeSite): string =>
  (!curado && cartaoDe(id).valor?.tituloDoSite) || nome

/** Counts how often this machine came back into a network: then what is in sight is worth another try. */
export const voltas = new Observavel(0)

/** A network that has just come back needs a moment. */
const FOLEGO_MS = 5_000

export function acompanharRede(): () => void {
  const voltou = () => setTimeout(() => voltas.mudar(voltas.valor + 1), FOLEGO_MS)
  addEventListener('online', voltou)
  return () => removeEventListener('online', voltou)
}

export const falta = (cartao: AutorDoTemplate | null): boolean => !cartao || cartao.provisorio === true

/** Asks for the card of a place that has come into sight. Answers the function to call when it leaves. */
export function pedirAutor(id: string): () => void {
  const lugar = { id }
  esperando.add(lugar)
  atender()
  return () => {
    esperando.delete(lugar)
  }
}

function atender(): void {
  for (const lugar of esperando) {
    if (!falta(cartaoDe(lugar.id).valor)) esperando.delete(lugar)
    else if (aCaminho.size < AO_MESMO_TEMPO && !aCaminho.has(lugar.id)) void buscar(lugar.id)
  }
}

/** A card that can't be had is asked for again when its place next comes into sight. */
async function buscar(id: string): Promise<void> {
  aCaminho.add(id)
  const lido = await mivo.mercado.autor(id).catch(() => null)
  aCaminho.delete(id)
  for (const lugar of esperando) if (lugar.id === id) esperando.delete(lugar)
  if (lido) cartaoDe(id).mudar(lido)
  atender()
}
