// Templates of whole sites to begin with: 38 chosen by hand, and thousands that GitHub has, whose list is brought onto this machine
// when the person asks for it.
import type { Envio } from '../../../shared/contrato'
import { aoMenos, inteiroAparado, ou, texto } from '../../../shared/leitores'
import type {
  EstadoDeModelos,
  EstadoDoIndiceDeModelos,
  ModeloDeSite,
  PaginaDeModelos,
  ProgressoDeModelos,
} from '../../../shared/registros/mercado'
import { type Resultado, recusa } from '../../../shared/registros/resultado'
import { existe } from '../../base/disco/caminhos'
import { emDados, porPasta } from '../../base/disco/dados'
import { Arquivo, json } from '../../base/disco/disco'
import { programa } from '../../base/processos/raiz'
import { Trabalhador } from '../../base/processos/trabalhador'
import { modelosNoDisco, motorDoBaixado } from './baixar'
import { montarCatalogo, resumir } from './catalogo'
import { vistoriar } from './demos'
import type { Indice } from './indice'
import { percorrer, TOTAL_DE_BUSCAS } from './noGithub'

const contagem = ou(0, inteiroAparado(1e9))
const lerEstado = aoMenos<EstadoDoIndiceDeModelos>({
  baixadoEm: texto,
  guardados: contagem,
  livres: contagem,
  estaticos: contagem,
  continuaEm: ou(null, inteiroAparado(TOTAL_DE_BUSCAS)),
})
const arquivoDoEstado = () =>
  new Arquivo(emDados('estadoDoIndiceDeModelos'), json(ou<EstadoDoIndiceDeModelos | null>(null, lerEstado)))

/** Built from `indice.ts`. */
const PROGRAMA = programa('modelos.js')
const indice = porPasta(() => new Trabalhador<Indice>(PROGRAMA, emDados('indiceDeModelos')))

export const acharModelo = (id: string): Promise<ModeloDeSite | null> => indice().chamar('achar', [id])

export async function buscarModelos(pedido: Envio<'MERCADO_MODELOS'>): Promise<PaginaDeModelos> {
  const baixados = await modelosNoDisco()
  const pagina = await indice().chamar('buscar', [pedido, baixados])
  // The catalog only guesses it from what GitHub tells.
  const itens = pagina.itens.map(async modelo =>
    baixados.includes(modelo.id) ? { ...modelo, motor: await motorDoBaixado(modelo.id) } : modelo,
  )
  return { ...pagina, itens: await Promise.all(itens) }
}

/** The first screen asks for it: as long as there are only the hand-picked ones, no thread is needed to count them. */
export async function estadoDeModelos(): Promise<EstadoDeModelos> {
  const [guardado, temIndice, baixados] = await Promise.all([
    arquivoDoEstado().ler(),
    existe(emDados('indiceDeModelos')),
    modelosNoDisco(),
  ])
  const local = temIndice ? guardado : null
  return {
    ...(temIndice ? await indice().chamar('resumir', []) : resumir(montarCatalogo([]))),
    temIndice: local !== null,
    baixadoEm: local?.baixadoEm ?? null,
    incompleto: typeof local?.continuaEm === 'number',
    baixados,
  }
}

type Avisar = (progresso: ProgressoDeModelos) => void
type Sincronizacao = Resultado<{ estado: EstadoDoIndiceDeModelos }>

async function trazer(avisar: Avisar): Promise<Sincronizacao> {
  const anterior = (await arquivoDoEstado().ler())?.continuaEm ?? null
  const inicio = anterior ?? 0
  await indice().chamar('esquecerChegados', [])
  const { achados, falhas, pausa, faltaDesde } = await percorrer(inicio, avisar, pagina => {
    const sozinha = new Uint8Array(pagina)
    return indice().chamar('julgar', [sozinha], [sozinha.buffer])
  })
  if (!achados && pausa) return recusa('o GitHub pediu uma pausa — tente de novo daqui a alguns minutos')
  // The last searches may well find nothing new.
  if (!achados && (falhas || !inicio)) return recusa('não consegui falar com o GitHub — verifique a conexão')
  if (falhas > (TOTAL_DE_BUSCAS - inicio) / 2)
    return recusa('a maior parte do catálogo não baixou — verifique a conexão')

  const guardados = await indice().chamar('guardar', [anterior !== null || faltaDesde !== null])
  const estado = { baixadoEm: new Date().toISOString(), ...guardados, continuaEm: faltaDesde }
  await arquivoDoEstado().mudar(() => estado)
  return { ok: true, estado }
}

let vindo: Promise<Sincronizacao> | undefined

/** Who asks while it is under way waits for the same end. */
export function sincronizarModelos(avisar: Avisar): Promise<Sincronizacao> {
  vindo ??= trazer(avisar).finally(() => (vindo = undefined))
  return vindo
}

type Vistoria = { vistoriados: number; vivos: number }

async function conferirTodos(avisar: Avisar): Promise<Vistoria> {
  const modelos = await indice().chamar('indexados', [])
  const vereditos = await vistoriar(modelos, (feitos, total, achados) =>
    avisar({ topico: 'conferindo os sites', feitos, total, achados }),
  )
  // Without a network there is no verdict, and nothing to hide.
  if (!vereditos) return { vistoriados: 0, vivos: 0 }
  await indice().chamar('guardarVereditos', [vereditos])
  return { vistoriados: vereditos.length, vivos: vereditos.filter(({ vivo }) => vivo).length }
}

let conferindo: Promise<Vistoria> | undefined

/** Hides the templates whose site can't be seen any more. */
export function vistoriarModelos(avisar: Avisar): Promise<Vistoria> {
  conferindo ??= conferirTodos(avisar).finally(() => (conferindo = undefined))
  return conferindo
}
