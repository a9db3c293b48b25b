import { raiz } from '../../../aplicativo/vistas/pagina/leitura'

interface Trecho {
  top: number
  bottom: number
}

const FAIXA_PX = 200

/** Finds what lies at the height of something, without going through all that is on the page. */
export function porAltura<T extends Trecho>(partes: readonly T[]): (onde: Trecho) => Iterable<T> {
  const { top: topo, bottom: fim } = raiz.getBoundingClientRect()
  const faixasDe = ({ top, bottom }: Trecho): T[][] => {
    const faixa = (y: number) => Math.floor((Math.min(Math.max(y, topo), fim) - topo) / FAIXA_PX)
    return faixas.slice(faixa(top), faixa(bottom) + 1)
  }
  const faixas = Array.from({ length: Math.floor((fim - topo) / FAIXA_PX) + 1 }, (): T[] => [])
  for (const parte of partes) for (const faixa of faixasDe(parte)) faixa.push(parte)
  return onde => new Set(faixasDe(onde).flat())
}
