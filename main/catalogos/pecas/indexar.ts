// The archive of the public collection, as it comes from its repository, and the list that is made of it.
import { unzipSync } from 'fflate'
import { aoMenos, ou, texto, uteis } from '../../../shared/leitores'
import { espalhar } from '../../../shared/letras'
import type { EstadoDoIndiceDePecas, Peca } from '../../../shared/registros/pecas'
import { livre } from '../../site/editor/atributos'
import { contar } from '../comum/contar'
import { type Descarte, type Lugar, lerCaminho, MAX_ID, MAX_PECA, separarPeca } from './arquivoDaPeca'
import { CATEGORIAS } from './categorias'

const TETO_DESCOMPRIMIDO = 256 * 1024 * 1024

export type Contagens = Pick<EstadoDoIndiceDePecas, 'guardadas' | 'descartadas' | 'porTipo'>

/** Reads the pieces in the collection's archive; fails when it isn't one. */
export function lerPacote(zip: Uint8Array): { pecas: Peca[]; contagens: Contagens } {
  const lugares = new Map<string, Lugar>()
  const descartes: Descarte[] = []
  const descartar = (motivo: Descarte) => {
    descartes.push(motivo)
    return false
  }
  let total = 0
  const arquivos = unzipSync(zip, {
    filter({ name, originalSize }) {
      if (!/\.html?$/i.test(name)) return false
      const lugar = lerCaminho(name)
      if (!lugar) return descartar('caminho')
      // No character takes more than three bytes: these are too big for certain, and needn't be unpacked.
      if (originalSize > 3 * MAX_PECA) return descartar('grande-demais')
      total += originalSize
      if (total > TETO_DESCOMPRIMIDO) throw new Error('pacote grande demais')
      lugares.set(name, lugar)
      return true
    },
  })

  const ids = new Set<string>()
  const pecas: Peca[] = []
  for (const [nome, lugar] of lugares) {
    const peca = separarPeca(lugar, new TextDecoder().decode(arquivos[nome]))
    if (typeof peca === 'string') {
      descartar(peca)
      continue
    }
    // Two authors may give their pieces the same name: the second gets a number, for which there must be
    // room.
    const id = ids.has(peca.id) ? livre(peca.id.slice(0, MAX_ID - 4), um => ids.has(um)) : peca.id
    ids.add(id)
    pecas.push({ ...peca, id })
  }
  return {
    pecas: ordenar(pecas),
    contagens: {
      guardadas: pecas.length,
      descartadas: Object.fromEntries(contar(descartes)),
      porTipo: Object.fromEntries(contar(pecas.map(({ tipo }) => tipo))),
    },
  }
}

/**
 * Kind by kind. Within a kind the order looks random, so that an author's pieces don't stand side by side,
 * but it's the same after each download.
 */
function ordenar(pecas: readonly Peca[]): Peca[] {
  const tipos = CATEGORIAS.map(({ id }) => id)
  const lugar = ({ tipo, id }: Peca) => tipos.indexOf(tipo) * 2 ** 32 + espalhar(id)
  return pecas
    .map(peca => ({ peca, lugar: lugar(peca) }))
    .sort((a, b) => a.lugar - b.lugar)
    .map(({ peca }) => peca)
}

const lerPeca = aoMenos<Peca>({
  id: texto,
  nome: texto,
  tipo: texto,
  tags: ou([], uteis(texto)),
  autor: texto,
  markup: texto,
  css: texto,
})

/** Reads the stored index, leaving out what makes no sense. */
export const lerIndice = ou([], uteis(lerPeca))
