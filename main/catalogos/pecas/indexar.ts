// The archive of the public collection, as it comes from its repository, and the list that is made of it.
import { unzipSync } from 'fflate'
import { aoMenos, ou, texto, uteis } from '../../../shared/leitores'
import { espalhar } from '../../../shared/letras'
import type { EstadoDoIndiceDePecas, Peca } from '../../../shared/registros/mercado'
import { livre } from '../../site/editor/atributos'
import { CATEGORIAS } from './categorias'
import { type Descarte, type Lugar, lerCaminho, MAX_ID, MAX_PECA, separarPeca } from './separar'

const TETO_DESCOMPRIMIDO = 256 * 1024 * 1024

export type Contagens = Pick<EstadoDoIndiceDePecas, 'guardadas' | 'descartadas' | 'porTipo'>

function contar<Nome extends string>(nomes: Iterable<Nome>): Partial<Record<Nome, number>> {
  const contagem: Partial<Record<Nome, number>> = {}
  for (const nome of nomes) contagem[nome] = (contagem[nome] ?? 0) + 1
  return contagem
}

/** Fails when it isn't an archive. */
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
    // Two authors may give their pieces the same name. The number has to fit too.
    const id = ids.has(peca.id) ? livre(peca.id.slice(0, MAX_ID - 4), um => ids.has(um)) : peca.id
    ids.add(id)
    pecas.push({ ...peca, id })
  }
  const porTipo = contar(pecas.map(({ tipo }) => tipo))
  return {
    pecas: ordenar(pecas),
    contagens: { guardadas: pecas.length, descartadas: contar(descartes), porTipo },
  }
}

/** Kind by kind. Within one, an author's pieces don't stand side by side, and each keeps its place from one download to the next. */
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

/** What an earlier run has written, or somebody else since. */
export const lerIndice = ou([], uteis(lerPeca))
